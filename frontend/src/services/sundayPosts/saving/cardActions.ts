/*
 * Carries out what the operator does on a post's card: approve, try again, undo, skip or move.
 * Each action becomes a change that is saved with the timed save, which may give an approved post
 * a new time. Failures do not reach the caller as errors: one shared reporter picks the message,
 * and reloads the posts when the change was refused.
 */
import type { SundayPostChange } from '@cloud/sundayPosts';
import { notifyError, notifyInfo, notifyWarning } from '@/stores/notifications/notify';
import { useSundayPostsStore } from '@/stores/sundayPosts/sundayPostsStore';
import { createRendererLogger } from '@/utils/logger';
import { EDIT_POST_TEXTS } from '@/utils/sundayPosts/editor/postEditTexts';
import { SundayPostSaveError } from '@/utils/sundayPosts/records/SundayPostSaveError';
import { isPostGone, SundayPostsApiError } from '@/utils/sundayPosts/records/SundayPostsApiError';
import type { SundayPost } from '@/utils/sundayPosts/records/sundayPost';
import { cardLookOf } from '@/utils/sundayPosts/wording/cardLook';
import { POST_CARD_TEXTS as TEXTS } from '@/utils/sundayPosts/wording/postLooks';
import { formatPostDayHour } from '@/utils/sundayPosts/wording/postWording';
import { mightPass } from '../api/postsApi';
import { refreshSundayPosts } from '../loading/loadSundayPosts';
import { saveSundayPostTimed } from './saveSundayPost';

export type CardAction = 'approve' | 'tryAgain' | 'undo' | 'skip';

/**
 * Approving sends the status alone, which lets the timed save deal with a due time that has
 * passed. Trying again asks for posting now, so that step is skipped.
 */
const CHANGES: Record<CardAction, SundayPostChange> = {
  approve: { status: 'scheduled' },
  tryAgain: { status: 'scheduled', postNow: true },
  undo: { status: 'draft' },
  skip: { status: 'skipped' },
};

/**
 * Shown when the failure might pass by itself, so that the text names the action that did not go
 * through.
 */
const CONNECTION_TEXTS: Record<CardAction | 'move', string> = {
  approve: TEXTS.approveFailed,
  tryAgain: TEXTS.tryAgainFailed,
  undo: TEXTS.undoFailed,
  skip: TEXTS.skipFailed,
  move: TEXTS.moveFailed,
};

/**
 * Refusals by error code. A code that is not listed here falls through to the general messages,
 * unless the post is gone.
 */
const REFUSAL_TEXTS: Record<string, string> = {
  STALE_POST: TEXTS.stalePost,
  POST_LOCKED: TEXTS.postLocked,
  CHECK_A_WORD: TEXTS.needsLook,
  PICTURE_REQUIRED: TEXTS.pictureRequired,
  DUE_TIME_PASSED: TEXTS.duePassed,
  NOT_SURE_POSTED: TEXTS.notSurePosted,
};

const logger = createRendererLogger('SundayPostCards');

/** Tells the operator why a change was not made. The posts are up to date after a refusal. */
async function reportCardFailure(
  failure: unknown,
  connectionText: string,
  ownRefusals: Record<string, string> = {},
): Promise<void> {
  const isAnswer = failure instanceof SundayPostSaveError || failure instanceof SundayPostsApiError;
  const code = (isAnswer && failure.code) || '';
  logger.warn('A card change failed', { code });

  const gone = isPostGone(failure) ? EDIT_POST_TEXTS.missingPost : undefined;
  // The caller's own texts come first, so one code can mean something else for a single action.
  const refusal = ownRefusals[code] ?? REFUSAL_TEXTS[code] ?? gone;
  if (refusal) {
    notifyWarning(refusal);
    await refreshSundayPosts();
  } else notifyError(mightPass(failure) ? connectionText : TEXTS.wentWrong);
}

/** False when it failed, which the operator has then been told. */
export async function runCardAction(post: SundayPost, action: CardAction): Promise<boolean> {
  try {
    const { saved, timeSet } = await saveSundayPostTimed(post.id, CHANGES[action]);
    // This comes first because a retry never gets a set time back from the save, and would
    // otherwise end without a message.
    if (action === 'tryAgain') notifyInfo(TEXTS.tryingAgain);
    else if (timeSet === 'now') notifyInfo(TEXTS.goesOutNow);
    else if (timeSet === 'moved') {
      // The day and hour come from the saved post, as the one passed in still holds the old time.
      const timeZone = useSundayPostsStore.getState().settings?.timeZone ?? null;
      notifyInfo(`It goes out ${formatPostDayHour(saved.dueAt, timeZone)}.`);
    }
    return true;
  } catch (failure) {
    await reportCardFailure(failure, CONNECTION_TEXTS[action]);
    return false;
  }
}

/** A post that was approved, or held back, stays approved for its new time. */
export async function movePost(post: SundayPost, dueAt: string): Promise<void> {
  const { kind } = cardLookOf(post, false);
  // The status goes along with the new time. Since a due time is given, the timed save keeps it
  // and does not look for another.
  const isApproved = kind === 'approved' || kind === 'held';
  try {
    await saveSundayPostTimed(post.id, { dueAt, ...(isApproved && { status: 'scheduled' }) });
  } catch (failure) {
    // For a move, this refusal concerns the time just picked, so it gets its own text in place of
    // the shared one.
    await reportCardFailure(failure, CONNECTION_TEXTS.move, { DUE_TIME_PASSED: TEXTS.clockWrong });
  }
}
