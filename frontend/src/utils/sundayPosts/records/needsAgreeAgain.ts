import { POSTS_TERMS_VERSION } from '@cloud/sundayPosts';
import type { SundayPostsSettings } from './postSettings';

/** Whether the church has agreed to older terms than those of now. Versions are dates, which compare as texts. */
export function needsAgreeAgain({
  enabled,
  promptVersion,
}: Pick<SundayPostsSettings, 'enabled' | 'promptVersion'>): boolean {
  return enabled && Boolean(promptVersion) && (promptVersion ?? '') < POSTS_TERMS_VERSION;
}
