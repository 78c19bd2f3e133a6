import { isStoryPost } from '@/utils/sundayPosts/records/postIds';
import type { SundayPost } from '@/utils/sundayPosts/records/sundayPost';
import type { MakeOutcome } from '@/utils/sundayPosts/wording/makeOutcome';
import type { CreatedPost } from './createPlannedPosts';
import { drawCreatedPictures } from './drawPictures';
import type { MakingRun } from './MakingRun';

/** As long as making a whole week may take. */
const STILL_BEING_MADE_MS = 20 * 60_000;

/**
 * The posts of a service that were made before, here or on another computer. One whose computer was closed in the middle
 * has left some without a picture; those are drawn now, unless another computer may still be at it.
 */
export async function finishMissingPictures(
  run: MakingRun,
  posts: readonly SundayPost[],
  { isOwnWeek }: { isOwnWeek: boolean },
): Promise<MakeOutcome> {
  const bare = posts.filter(
    ({ status, pictureUrl }) => !pictureUrl && (status === 'draft' || status === 'needs_check'),
  );
  const newest = Math.max(...posts.map(({ createdAt }) => Date.parse(createdAt)));
  if (bare.length > 0 && !isOwnWeek && run.deps.now() - newest < STILL_BEING_MADE_MS) return 'waiting';

  const created = bare.flatMap(({ id, type, design, pictureText }): CreatedPost[] =>
    design ? [{ postId: id, picture: { type, design, words: pictureText } }] : [],
  );
  if (created.length === 0) return 'already_made';

  // Only these count as being made.
  const ids = created.map(({ postId }) => postId);
  run.keptIds.push(...posts.map(({ id }) => id).filter((id) => !ids.includes(id)));

  const progress = { total: 0, done: 0, feed: 0, stories: 0 };
  const stories = created.filter(({ postId }) => isStoryPost({ id: postId }));
  const feed = created.filter((post) => !stories.includes(post));
  const areDrawn =
    (await drawCreatedPictures(run, feed, 'feed', progress)) &&
    (await drawCreatedPictures(run, stories, 'stories', progress));
  return areDrawn ? 'already_made' : 'waiting';
}
