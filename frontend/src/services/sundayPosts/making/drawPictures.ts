/*
 * Draws the pictures of created posts one after another, uploads each, and then brings its
 * description up to date. Progress is kept in an object that the caller passes in again for the
 * next kind, so feed pictures and stories add up to one count. A picture that fails is counted on
 * the run and the loop goes on; only a change of church ends it.
 */
import { createRendererLogger } from '@/utils/logger';
import type { SundayPost } from '@/utils/sundayPosts/records/sundayPost';
import { mightPass, type PostPicture } from '../api/postsApi';
import { apiErrorFields } from '../loading/loadSundayPosts';
import type { CreatedPost } from './createPlannedPosts';
import { isChurchCurrent, type MakingRun } from './MakingRun';
import {
  isWorthAnotherTry,
  PICTURE_ATTEMPTS,
  PostPictureError,
  postPictureErrorText,
} from './PostPictureError';
import { altTextOf } from './planPosts';
import type { PictureRequest } from './renderPostPicture';

/** How many pictures there are to draw so far, and how many are. */
export interface PictureProgress {
  total: number;
  done: number;
  feed: number;
  stories: number;
}

const logger = createRendererLogger('SundayPostsMaking');

/** Draws the pictures of new posts in their order. False when another church was signed in meanwhile. */
export async function drawCreatedPictures(
  run: MakingRun,
  created: readonly CreatedPost[],
  kind: 'feed' | 'stories',
  progress: PictureProgress,
): Promise<boolean> {
  // Adds to the earlier totals instead of setting them: four feed pictures and then six stories go
  // on from 4/4 to 4/10.
  progress.total += created.length;
  progress[kind] += created.length;
  const report = () => {
    const { total, done, feed, stories } = progress;
    // The feed count is sent along only once there are stories to tell it apart from.
    run.report({ stage: 'pictures', total, done, ...(stories > 0 && { feed }) });
  };

  report();
  for (const { postId, picture } of created) {
    if (!isChurchCurrent(run)) return false;
    await drawAndUploadPicture(run, postId, picture);
    progress.done += 1;
    report();
  }
  // Asked once more, since the church may have changed during the last picture.
  return isChurchCurrent(run);
}

/** A post whose picture cannot be had stays without one. */
async function drawAndUploadPicture(run: MakingRun, postId: string, request: PictureRequest): Promise<void> {
  const { deps, teamId, churchName, counts } = run;
  const withName = { ...request, ...(request.design.churchNameLine && churchName && { churchName }) };
  let picture: PostPicture | undefined;
  let problem: string | undefined;

  for (let attempt = 1; attempt <= PICTURE_ATTEMPTS; attempt++) {
    try {
      // A drawn picture is kept between attempts, so a failed upload is tried again without
      // drawing anew.
      picture ??= await deps.renderPicture(withName);
      const post = await deps.uploadPicture(teamId, postId, picture);
      if (isChurchCurrent(run)) deps.upsertPost(post);
      return await refreshAltText(run, post, request);
    } catch (error) {
      const isPictureError = error instanceof PostPictureError;
      const fields = isPictureError ? { code: error.code } : apiErrorFields(error);
      logger.warn('Post picture not saved', { ...fields, attempt });
      // Kept through later attempts: if drawing fails first and uploading afterwards, the drawing
      // problem is still the one noted.
      if (isPictureError) problem = postPictureErrorText(error.code);
      if (!isWorthAnotherTry(error)) break;
    }
  }
  counts.picturesNotSaved += 1;
  if (problem) counts.pictureProblems.push(problem);
}

/** Somebody may have changed the words since the post was made. */
async function refreshAltText(
  run: MakingRun,
  post: SundayPost,
  { design, words }: PictureRequest,
): Promise<void> {
  const { deps, teamId } = run;
  const altText = altTextOf({ words, reference: design.reference, points: design.points });
  // Compares with the post as the upload returned it, and saves nothing when the description
  // already fits.
  if (post.altText === altText || !isChurchCurrent(run)) return;

  const update = () => deps.updateAltText(teamId, post, altText);
  try {
    const saved = await update().catch((error: unknown) => {
      if (!mightPass(error)) throw error;
      // One more try, and only for an error that might pass. If that fails too, the picture stays
      // saved and just the description is left as it was.
      return update();
    });
    if (isChurchCurrent(run)) deps.upsertPost(saved);
  } catch (error) {
    logger.warn('Post picture description not saved', apiErrorFields(error));
  }
}
