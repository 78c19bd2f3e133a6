import { isStoryPost } from '@/utils/sundayPosts/records/postIds';
import type { SundayPost } from '@/utils/sundayPosts/records/sundayPost';
import { isWeekOver } from '@/utils/sundayPosts/times/postingTimes';
import type { MakingRun } from './MakingRun';

/** Has a run make what an interrupted one has left out. False when nothing is missing, or it is too late for it. */
export function takeUpWeek(run: MakingRun, posts: readonly SundayPost[]): boolean {
  if (isWeekOver(run.week)) return false;
  // The recap is the last of the feed, and the stories come after it.
  const stories = posts.filter(isStoryPost);
  const hasFeed = stories.length > 0 || posts.some(({ type }) => type === 'recap');
  const storyTimes = new Set(stories.map(({ dueAt }) => Date.parse(dueAt)));

  run.madeBefore = posts;
  run.keptIds.splice(0, run.keptIds.length, ...posts.map(({ id }) => id));
  run.storyTimes = run.storyTimes.filter((time) => !storyTimes.has(Date.parse(time)));
  run.wantsRecap &&= !hasFeed;
  run.postCount = hasFeed ? 0 : Math.max(run.postCount - posts.length, run.wantsRecap ? 1 : 0);
  return run.postCount > 0 || run.storyTimes.length > 0;
}
