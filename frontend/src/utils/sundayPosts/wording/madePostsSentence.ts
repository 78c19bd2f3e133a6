/*
 * Builds the message and tone shown after an attempt to make the posts of a service. An outcome
 * other than made takes its sentence from NO_POSTS_SENTENCES, apart from a remake that had already
 * removed posts.
 */
import { countOf } from '@shared/utils/countOf';
import { EDIT_POST_TEXTS } from '../editor/postEditTexts';
import { type MakeOutcome, NO_POSTS_SENTENCES } from './makeOutcome';

interface MadePosts {
  outcome: MakeOutcome;
  made: number;
  picturesNotSaved: number;
  removed?: number;
}

/** What to tell the operator who picked an earlier service. */
export function madePostsSentence(
  { outcome, made, picturesNotSaved, removed }: MadePosts,
  { isRemake = false } = {},
): { text: string; tone: 'success' | 'info' | 'warning' } {
  if (outcome !== 'made') {
    // With removed undefined or 0 nothing was lost, so the usual sentence fits. other_computer
    // keeps its own, which says that the posts are being made elsewhere.
    if (isRemake && removed && outcome !== 'other_computer')
      return {
        text: 'The old posts are gone, but no new ones were made. You can try again.',
        tone: 'warning',
      };
    return { text: NO_POSTS_SENTENCES[outcome], tone: outcome === 'nothing_to_post' ? 'info' : 'warning' };
  }

  const text = isRemake
    ? `Made ${countOf(made, 'new post')}.`
    : `Made ${countOf(made, 'post')} from that service.`;
  const unsaved =
    picturesNotSaved > 0
      ? ` Some pictures were not saved. Open a post and choose ${EDIT_POST_TEXTS.remake} to draw them again.`
      : '';
  return { text: text + unsaved, tone: 'success' };
}
