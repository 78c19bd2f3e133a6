/*
 * Turns the state of a post into what its card shows: a kind, a note, one main button, and whether
 * its time can be changed or the post skipped. The first matching case wins, and finished states
 * come first, so a posted or skipped post shows no check even with a flag still set. The list of
 * weeks also reads the button to tell whether a post waits for somebody.
 */
import type { SundayPost } from '../records/sundayPost';
import { hasNotSureReason } from './postActions';
import { checkKindOf, FAIL_SENTENCES, HELD_NOTES, POST_CARD_TEXTS } from './postLooks';

export type CardButton = 'view' | 'undo' | 'edit' | 'tryAgain' | 'checkIt' | 'approve';

export interface CardLook {
  kind: 'locked' | 'skipped' | 'failed' | 'check' | 'held' | 'approved' | 'review';
  note: string | null;
  /** The one thing that the post needs next. */
  button: CardButton | null;
  canChangeWhen: boolean;
  canSkip: boolean;
}

/** What the card of a post offers. */
export function cardLookOf(post: SundayPost, arePostsPaused: boolean): CardLook {
  const fixed = { note: null, canChangeWhen: false, canSkip: false };
  const open = { note: null, canChangeWhen: true, canSkip: true };

  if (post.status === 'posted' || post.status === 'publishing')
    return { ...fixed, kind: 'locked', button: 'view' };
  if (post.status === 'skipped') return { ...fixed, kind: 'skipped', button: 'undo' };
  if (post.status === 'failed') {
    // No retry is offered while posts are paused, so the button is then null unless the post may
    // be out already.
    const retry = arePostsPaused ? null : 'tryAgain';
    return {
      kind: 'failed',
      note: FAIL_SENTENCES[post.publish?.reason ?? 'other'],
      button: hasNotSureReason(post) ? 'edit' : retry,
      canChangeWhen: false,
      canSkip: true,
    };
  }

  const check = checkKindOf(post);
  if (check || post.status === 'needs_check')
    return {
      ...open,
      kind: 'check',
      note: check === 'verse' ? POST_CARD_TEXTS.checkVerse : POST_CARD_TEXTS.needsLook,
      button: 'checkIt',
    };
  // Held is tested before scheduled, so a held post offers approve and not undo. A reason without
  // an entry in HELD_NOTES gives no note.
  if (post.held)
    return { ...open, kind: 'held', note: HELD_NOTES[post.held.reason ?? ''] ?? null, button: 'approve' };
  return post.status === 'scheduled'
    ? { ...open, kind: 'approved', button: 'undo' }
    : { ...open, kind: 'review', button: 'approve' };
}
