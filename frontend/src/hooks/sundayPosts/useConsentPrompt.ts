/*
 * Picks one prompt from the stored settings and the user's permission, or null when the settings
 * have not loaded or nothing has to be asked.
 */
import { useTeamPermission } from '@/hooks/account/useTeamPermission';
import { useSundayPostsStore } from '@/stores/sundayPosts/sundayPostsStore';
import { needsAgreeAgain } from '@/utils/sundayPosts/records/needsAgreeAgain';

export type ConsentPrompt = 'turn-on' | 'agree-again' | 'ask-owner';

/** What the church must be asked before its posts are shown. */
export function useConsentPrompt(): ConsentPrompt | null {
  const mayAgree = useTeamPermission('team.identity');
  const settings = useSundayPostsStore((state) => state.settings);
  if (!settings) return null;
  if (!settings.enabled) return mayAgree ? 'turn-on' : 'ask-owner';

  // Without the permission this ends in null, not 'ask-owner': posts are already on.
  return mayAgree && needsAgreeAgain(settings) ? 'agree-again' : null;
}
