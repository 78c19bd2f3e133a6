/*
 * Removes the posts that a remake will replace, one after the other, and stops at the first
 * problem it cannot pass over. Null tells the caller that new posts may be created.
 */
import { createRendererLogger } from '@/utils/logger';
import { SundayPostsApiError } from '@/utils/sundayPosts/records/SundayPostsApiError';
import type { SundayPost } from '@/utils/sundayPosts/records/sundayPost';
import type { MakeOutcome } from '@/utils/sundayPosts/wording/makeOutcome';
import { apiErrorFields } from '../loading/loadSundayPosts';
import type { MakingDependencies } from './MakingDependencies';
import type { MakePostsOutcome } from './makingTypes';

const logger = createRendererLogger('SundayPostsMaking');

/** Takes away what a remake makes again. A post that is going out meanwhile joins the kept ones. Answers why it stopped. */
export async function replacePosts(
  deps: Pick<MakingDependencies, 'teamId' | 'removePost' | 'dropPost'>,
  teamId: string,
  posts: readonly SundayPost[],
  keptIds: string[],
  result: MakePostsOutcome,
): Promise<MakeOutcome | null> {
  let removed = 0;
  const stop = (outcome: MakeOutcome, fields: object = {}) => {
    logger.warn('Remake stopped removing', { ...fields, removed });
    return outcome;
  };

  try {
    for (const { id, createdAt } of posts) {
      // Asked anew before each removal, since the church can change during the one before.
      if (deps.teamId() !== teamId) return stop('failed');
      const problem = await deps.removePost(teamId, id, createdAt).then(
        () => null,
        (error: unknown) => error,
      );
      // Success and errors of other kinds both get status 0 and no code; `problem` itself tells
      // them apart below.
      const { status, code } = problem instanceof SundayPostsApiError ? problem : { status: 0, code: null };
      if (code === 'POST_LOCKED') keptIds.push(id);
      else if (problem && status !== 404) {
        return stop(code === 'STALE_POST' ? 'other_computer' : 'failed', apiErrorFields(problem));
      } else {
        // A 404 means the post was already gone: it is dropped from the list but not counted as
        // removed.
        if (!problem) removed += 1;
        if (deps.teamId() === teamId) deps.dropPost(id);
      }
    }
    logger.debug('Remake removed posts', { removed, kept: keptIds.length });
    return null;
  } finally {
    // Runs after a stop as well, so posts that were already taken away are still reported.
    if (removed > 0) result.removed = removed;
  }
}
