/*
 * Translates a failure from saving an edited post into the sentence shown to the operator. The
 * error's class picks the branch, and its code the text within that branch; whatever is not
 * recognised ends in the caller's fallback. The log gets codes and statuses, not the post's
 * content.
 */
import { createRendererLogger } from '@/utils/logger';
import { EDIT_POST_TEXTS } from '@/utils/sundayPosts/editor/postEditTexts';
import { SundayPostSaveError } from '@/utils/sundayPosts/records/SundayPostSaveError';
import { isPostGone, SundayPostsApiError } from '@/utils/sundayPosts/records/SundayPostsApiError';
import type { SundayPost } from '@/utils/sundayPosts/records/sundayPost';
import { checkKindOf } from '@/utils/sundayPosts/wording/postLooks';
import { refreshSundayPosts } from '../loading/loadSundayPosts';
import { PostPictureError, postPictureErrorText } from '../making/PostPictureError';
import { WordsNotSavedError } from './saveEditedPost';

/**
 * Null is allowed as a key type so that a failure without a code can be looked up directly; it
 * finds nothing and gives the fallback.
 */
const REFUSAL_TEXTS = new Map<string | null, string>([
  ['DUE_TIME_PASSED', EDIT_POST_TEXTS.duePassed],
  ['DUE_TIME_TOO_FAR', EDIT_POST_TEXTS.dueTooFar],
  ['PICTURE_REQUIRED', EDIT_POST_TEXTS.pictureRequired],
  ['NOT_SURE_POSTED', EDIT_POST_TEXTS.notSurePosted],
]);

const logger = createRendererLogger('PostEditor');

/** What the editor says of a failure. After a refusal, the posts are up to date. */
export async function editErrorMessage(
  failure: unknown,
  fallback: string,
  post: SundayPost,
): Promise<string> {
  if (failure instanceof WordsNotSavedError) {
    logger.warn('Edit words not saved after the picture');
    // The wrapped reason is explained instead, with a new fallback. A reason with
    // "DUE_TIME_PASSED" gives the text about the time, an unknown one says that the words were not
    // saved.
    return editErrorMessage(failure.reason, EDIT_POST_TEXTS.wordsNotSaved, post);
  }
  if (failure instanceof PostPictureError) {
    logger.warn('Edit picture failed', { code: failure.code });
    return postPictureErrorText(failure.code);
  }
  if (failure instanceof SundayPostSaveError) {
    logger.warn('Edit change refused', { code: failure.code });
    await refreshSundayPosts();
    if (failure.code === 'STALE_POST') return EDIT_POST_TEXTS.stalePost;
    if (failure.code === 'POST_LOCKED') return EDIT_POST_TEXTS.lockedGoingOut;
    // Remaining codes are all told as a post that still needs a look. The kind comes from the post
    // passed in, not from the refreshed store.
    return checkKindOf(post) === 'verse'
      ? EDIT_POST_TEXTS.stillNeedsVerseLook
      : EDIT_POST_TEXTS.stillNeedsLook;
  }
  if (failure instanceof SundayPostsApiError) {
    logger.warn('Edit request failed', { status: failure.status, code: failure.code });
    // It stays open, so that its words can still be copied.
    if (isPostGone(failure)) return EDIT_POST_TEXTS.missingPost;
    return REFUSAL_TEXTS.get(failure.code) ?? fallback;
  }
  logger.warn('Edit failed');
  return fallback;
}
