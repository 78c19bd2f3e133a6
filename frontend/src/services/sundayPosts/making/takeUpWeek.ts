import { isStoryPost } from '@/utils/sundayPosts/records/postIds';
import type { SundayPost } from '@/utils/sundayPosts/records/sundayPost';
import { isWeekOver } from '@/utils/sundayPosts/times/postingTimes';
import type { MakingRun } from './MakingRun';

/** Has a run make what an interrupted one has left out. False when nothing is missing, or it is too late for it. */
export function takeUpWeek(run: MakingRun, posts: readonly SundayPost[]): boolean {
  // The stories come last, and the recap is the last of the feed.
  if (posts.some(isStoryPost) || isWeekOver(run.week)) return false;
  const hasRecap = posts.some(({ type }) => type === 'recap');

  run.madeBefore = posts;
  run.keptIds.splice(0, run.keptIds.length, ...posts.map(({ id }) => id));
  run.wantsRecap &&= !hasRecap;
  run.postCount = hasRecap ? 0 : Math.max(run.postCount - posts.length, run.wantsRecap ? 1 : 0);
  return run.postCount > 0 || run.storyTimes.length > 0;
}
