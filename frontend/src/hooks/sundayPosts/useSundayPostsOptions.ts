/*
 * Lays the pending changes over the stored options in order, so a later change wins and the screen
 * shows an edit before it is saved.
 */
import { useTeamPermission } from '@/hooks/account/useTeamPermission';
import { changeSundayPostsOptions } from '@/services/sundayPosts/saving/changeOptions';
import { useSundayPostsStore } from '@/stores/sundayPosts/sundayPostsStore';
import {
  DEFAULT_SUNDAY_POSTS_OPTIONS,
  type OptionsChange,
  withOptionsChange,
} from '@/utils/sundayPosts/records/postOptions';

/** The church's options, with the changes that are still being saved. */
export function useSundayPostsOptions() {
  const canChange = useTeamPermission('team.identity');
  // Until the settings have loaded, the defaults are shown as if they were stored.
  const stored = useSundayPostsStore((state) => state.settings?.options) ?? DEFAULT_SUNDAY_POSTS_OPTIONS;
  const changes = useSundayPostsStore((state) => state.optionChanges);

  return {
    options: changes.reduce(withOptionsChange, stored),
    change(changed: OptionsChange): void {
      // Without the permission a change is dropped silently, so callers should check canChange
      // first.
      if (canChange) changeSundayPostsOptions(changed);
    },
    canChange,
  };
}

export type PostsOptionsEditing = ReturnType<typeof useSundayPostsOptions>;
