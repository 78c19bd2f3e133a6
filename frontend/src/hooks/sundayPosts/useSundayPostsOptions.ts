import { useRef, useState } from 'react';
import { useTeamPermission } from '@/hooks/account/useTeamPermission';
import { reportOptionsFailure } from '@/services/sundayPosts/saving/reportOptionsFailure';
import { type OptionsChange, saveSundayPostsOptions } from '@/services/sundayPosts/saving/savePostsSettings';
import { useSundayPostsStore } from '@/stores/sundayPosts/sundayPostsStore';
import {
  DEFAULT_SUNDAY_POSTS_OPTIONS,
  type SundayPostsOptions,
} from '@/utils/sundayPosts/records/postOptions';

const withChange = (options: SundayPostsOptions, { more, ...change }: OptionsChange): SundayPostsOptions => ({
  ...options,
  ...change,
  more: { ...options.more, ...more },
});

/**
 * The church's options, with every change shown at once and saved in its turn. When one cannot be saved, those that were
 * waiting behind it are dropped too.
 */
export function useSundayPostsOptions() {
  const canChange = useTeamPermission('team.identity');
  const stored = useSundayPostsStore((state) => state.settings?.options) ?? DEFAULT_SUNDAY_POSTS_OPTIONS;
  const [shown, setShown] = useState<SundayPostsOptions | null>(null);
  const saving = useRef({ queue: Promise.resolve(), waiting: 0, failures: 0 });

  function change(changed: OptionsChange): void {
    if (!canChange) return;
    setShown((current) => withChange(current ?? stored, changed));

    const { current } = saving;
    const { failures } = current;
    current.waiting += 1;
    current.queue = current.queue.then(async () => {
      try {
        if (current.failures === failures) await saveSundayPostsOptions(changed);
      } catch (error) {
        current.failures += 1;
        reportOptionsFailure(error);
        setShown(null);
      }
      current.waiting -= 1;
      if (current.waiting === 0) setShown(null);
    });
  }

  return { options: shown ?? stored, change, canChange };
}

export type PostsOptionsEditing = ReturnType<typeof useSundayPostsOptions>;
