/*
 * Plans the posts of a draft, creates them and has their pictures drawn, the feed first and the
 * stories after it. The feed is planned in full before old posts are removed, so a remake with
 * nothing to offer takes nothing away. Stories and a recap come from a promise that is awaited
 * late, which lets the feed go ahead without them. A step that answers with an outcome ends the
 * run, while null lets it go on. Otherwise `run.counts.made` decides between 'made' and
 * 'nothing_to_post'.
 */
import { createRendererLogger } from '@/utils/logger';
import { freePostIds, isStoryPost } from '@/utils/sundayPosts/records/postIds';
import type { SundayPost } from '@/utils/sundayPosts/records/sundayPost';
import { plannedPostTimes } from '@/utils/sundayPosts/times/postingTimes';
import type { MakeOutcome } from '@/utils/sundayPosts/wording/makeOutcome';
import type { DraftItem } from '../writing/draftItem';
import type { WrappedResult } from '../writing/sundayWrapped';
import { BackgroundPicker } from './BackgroundPicker';
import { createPlannedPosts } from './createPlannedPosts';
import { drawCreatedPictures, type PictureProgress } from './drawPictures';
import { isChurchCurrent, type MakingRun } from './MakingRun';
import { chooseFeedItems, hasRoomForAltText, type PlannedPost, planFeedPost, planStories } from './planPosts';

export interface AcceptedDraft {
  accepted: readonly DraftItem[];
  /** Stories and a recap, which may still be on their way. */
  wrapped: Promise<WrappedResult> | null;
  /** The recap comes with them. */
  recapFromWrapped: boolean;
}

const logger = createRendererLogger('SundayPostsMaking');

/** Turns a draft into posts with pictures: first those of the feed, then whatever Sunday wrapped brings. */
export async function makeWeekPosts(run: MakingRun, draft: AcceptedDraft): Promise<MakeOutcome> {
  const { wrapped } = draft;
  const backgrounds = new BackgroundPicker(run.deps.listBackgrounds(), run.pastPictures, run.timeZone);
  const { feed, recapTime } = planFeed(run, draft, backgrounds);
  if (feed.length === 0 && !wrapped) return 'nothing_to_post';

  if (run.replace) {
    // With an empty feed the new posts can only come from Sunday wrapped, so its result is awaited
    // before anything is removed. With a filled feed there is no need to wait.
    const rest = feed.length === 0 ? await wrapped : null;
    if (rest && !rest.recap && rest.stories.length === 0) return 'nothing_to_post';
    const stopped = await run.replace();
    if (stopped) return stopped;
  }

  await run.deps.noteWeekBegun(run.teamId, run.serviceId, true);
  // One object for feed, recap and stories, so that the numbers run on from one call of
  // `makePosts` to the next.
  const progress: PictureProgress = { total: 0, done: 0, feed: 0, stories: 0 };
  const feedIds = freePostIds('feed', run);
  const stopped = await makePosts(run, feed, feedIds, 'feed', progress);
  if (stopped) return stopped;
  // A function, because `made` still rises between here and the moment it is called.
  const outcome = () => (run.counts.made > 0 ? 'made' : 'nothing_to_post');
  if (!wrapped) return outcome();

  // A total of 0, as after an empty feed, gives way to the planned number of posts.
  run.report({ stage: 'stories', total: progress.total || run.postCount, done: progress.done });
  const { recap, stories, report } = await wrapped;
  const { status, code, sentencesSent, dropped } = report;
  const summary = { status, code, sentencesSent, stories: stories.length, recap: recap !== null, dropped };
  if (status === 'failed') logger.warn('Sunday wrapped drafted', summary);
  else logger.debug('Sunday wrapped drafted', summary);
  // The church may have been changed during the wait for the stories.
  if (!isChurchCurrent(run)) return 'failed';

  if (recap && recapTime && hasRoomForAltText(recap)) {
    // The recap follows the feed in place, time and ids: after three feed posts it has place 4 and
    // the ids from index 3 on.
    const planned = planFeedPost(run, backgrounds, recap, { place: feed.length + 1, dueAt: recapTime });
    const stopped = await makePosts(run, [planned], feedIds.slice(feed.length), 'feed', progress);
    if (stopped) return stopped;
  }
  const planned = planStories(run, backgrounds, fittingStories(run, stories));
  const storiesStopped = await makePosts(run, planned, freePostIds('story', run), 'stories', progress);
  return storiesStopped ?? outcome();
}

/** The recap of Sunday wrapped has the last of the feed's times, once there is more than one. */
function planFeed(
  run: MakingRun,
  { accepted, wrapped, recapFromWrapped }: AcceptedDraft,
  backgrounds: BackgroundPicker,
): { feed: PlannedPost[]; recapTime: string | undefined } {
  const fitting = accepted.filter(hasRoomForAltText);
  if (fitting.length < accepted.length) {
    logger.debug('Alt text too long', { dropped: accepted.length - fitting.length });
  }

  // The recap's place is set aside before items are chosen. With a `postCount` of 3, at most two
  // items are chosen and times are asked for one more; after two items the recap gets `times[2]`.
  const recapSlots = wrapped && recapFromWrapped ? 1 : 0;
  const chosen = chooseFeedItems(fitting.filter(isNoneOf(run.madeBefore)), run.postCount - recapSlots);
  const others = run.pastPictures.filter((post) => !post.isStory && post.serviceId !== run.serviceId);
  // Both sources are brought to milliseconds, since a set would not see a date string and a number
  // as the same moment. Stories are left out of `others`, so their times do not block the feed.
  const taken = new Set([
    ...run.madeBefore.map(({ dueAt }) => Date.parse(dueAt)),
    ...others.map(({ dueAtMs }) => dueAtMs),
  ]);
  const times = plannedPostTimes(chosen.length + recapSlots, run.week, taken);

  const feed = chosen.flatMap((item, index) => {
    // There can be fewer times than items; an item without one is dropped.
    const dueAt = times[index];
    return dueAt ? [planFeedPost(run, backgrounds, item, { place: index + 1, dueAt })] : [];
  });
  return { feed, recapTime: recapSlots > 0 ? times[chosen.length] : undefined };
}

/**
 * Compares the whole text exactly, so a single changed character makes an item count as new.
 */
const isNoneOf =
  (posts: readonly SundayPost[]) =>
  ({ source }: DraftItem) =>
    !posts.some(({ pictureText }) => pictureText === source.words);

function fittingStories(run: MakingRun, drafted: WrappedResult['stories']): WrappedResult['stories'] {
  // A story may well say what a post of the feed says.
  const isNew = isNoneOf(run.madeBefore.filter(isStoryPost));
  const stories = drafted.filter(({ item }) => isNew(item));
  const fitting = stories.filter(({ item }) => hasRoomForAltText(item));
  // Just for the log. With seven fitting stories and five times this is 2, yet all seven are
  // returned and `planStories` uses the first five.
  const withoutADay = Math.max(0, fitting.length - run.storyTimes.length);
  const altTextTooLong = stories.length - fitting.length;
  if (withoutADay + altTextTooLong > 0) {
    logger.debug('Sunday wrapped stories left out', { withoutADay, altTextTooLong });
  }
  return fitting;
}

/** Posts that were created get their pictures, also when creating had to stop. */
async function makePosts(
  run: MakingRun,
  planned: readonly PlannedPost[],
  ids: readonly string[],
  kind: 'feed' | 'stories',
  progress: PictureProgress,
): Promise<MakeOutcome | null> {
  const { created, stopped } = await createPlannedPosts(run, planned, ids);
  // A failure in drawing takes precedence over the reason why creating stopped.
  if (created.length > 0 && !(await drawCreatedPictures(run, created, kind, progress))) return 'failed';
  return stopped;
}
