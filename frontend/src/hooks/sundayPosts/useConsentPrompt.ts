import { POSTS_TERMS_VERSION } from '@cloud/sundayPosts';
import { useTeamPermission } from '@/hooks/account/useTeamPermission';
import { useSundayPostsStore } from '@/stores/sundayPosts/sundayPostsStore';

export type ConsentPrompt = 'turn-on' | 'agree-again' | 'ask-owner';

/** What the church must be asked before its posts are shown. */
export function useConsentPrompt(): ConsentPrompt | null {
  const mayAgree = useTeamPermission('team.identity');
  const settings = useSundayPostsStore((state) => state.settings);
  if (!settings) return null;
  if (!settings.enabled) return mayAgree ? 'turn-on' : 'ask-owner';

  // Versions are dates, which compare as texts.
  const isOutdated = Boolean(settings.promptVersion) && (settings.promptVersion ?? '') < POSTS_TERMS_VERSION;
  return mayAgree && isOutdated ? 'agree-again' : null;
}
