/*
 * Saves the church's settings, its options and the pause through one path that finds the signed-in
 * church, sends the change and puts the answer in the store. Failures are thrown, so telling the
 * operator is left to the callers.
 */
import type { PostsSettingsChange } from '@cloud/sundayPosts';
import { currentTeamId } from '@/stores/account/accountStore';
import { useSundayPostsStore } from '@/stores/sundayPosts/sundayPostsStore';
import type { OptionsChange } from '@/utils/sundayPosts/records/postOptions';
import type { SundayPostsSettings } from '@/utils/sundayPosts/records/postSettings';
import { SundayPostsApiError } from '@/utils/sundayPosts/records/SundayPostsApiError';
import { pauseSundayPosts, updateSundayPostsOptions, updateSundayPostsSettings } from '../api/postsApi';
import { noteSettingsSaved } from '../loading/loadSundayPosts';

/** Saves the on/off switch, or an agreement. */
export function saveSundayPostsSettings(change: PostsSettingsChange): Promise<void> {
  return saveForChurch((teamId) => updateSundayPostsSettings(teamId, change));
}

export function saveSundayPostsOptions(change: OptionsChange): Promise<void> {
  return saveForChurch((teamId) => updateSundayPostsOptions(teamId, change));
}

export function setSundayPostsPaused(paused: boolean): Promise<void> {
  return saveForChurch((teamId) => pauseSundayPosts(teamId, paused));
}

async function saveForChurch(save: (teamId: string) => Promise<SundayPostsSettings>): Promise<void> {
  const teamId = currentTeamId();
  // Uses the API's error type with status 0, as no request was sent, so callers can read its code
  // like a server's.
  if (!teamId) throw new SundayPostsApiError({ status: 0, code: 'NOT_SIGNED_IN' });

  const settings = await save(teamId);
  noteSettingsSaved();
  // The church may have changed while the request ran. The answer for the former one must not
  // replace the settings now in the store.
  if (teamId === currentTeamId()) useSundayPostsStore.getState().setSettings(settings);
}
