import { SUNDAY_POST_CAPTION_MAX } from '@cloud/sundayPosts';
import { EDIT_POST_TEXTS } from './postEditTexts';

/** From here on, the editor says how much room is left. */
const NEAR_THE_END = 100;

/** What there is to say of a caption's length, counted as the web API counts it. */
export function captionNote(caption: string): { text: string; isTooLong: boolean } | null {
  const left = SUNDAY_POST_CAPTION_MAX - caption.length;
  if (left < 0) return { text: EDIT_POST_TEXTS.captionOver(-left), isTooLong: true };
  return left <= NEAR_THE_END ? { text: EDIT_POST_TEXTS.captionLeft(left), isTooLong: false } : null;
}
