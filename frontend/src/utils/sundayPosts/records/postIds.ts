import { type CalendarDay, isCalendarDay } from '../times/calendarDay';

// Ids follow from the day of a service and a post's place in it, so that two computers of one church never make the
// same post twice: the web API refuses the second.

const MAX_FEED_POSTS = 7;
const MAX_STORY_POSTS = 6;

const SERVICE_ID = /^service-(\d{4}-\d{2}-\d{2})$/;
const POST_ID = /^service-\d{4}-\d{2}-\d{2}-(post|story)-(\d)$/;

export function serviceIdOfDay(day: CalendarDay): string {
  return `service-${day}`;
}

export function dayOfServiceId(serviceId: string): CalendarDay | null {
  const day = SERVICE_ID.exec(serviceId)?.[1];
  return day && isCalendarDay(day) ? day : null;
}

/** Slots count from 1. */
export const churchPostId = (serviceId: string, slot: number) => `${serviceId}-post-${slot}`;
export const churchStoryPostId = (serviceId: string, slot: number) => `${serviceId}-story-${slot}`;

export function isStoryPost({ id }: { id: string }): boolean {
  return POST_ID.exec(id)?.[1] === 'story';
}

interface MakingRun {
  serviceId: string;
  feedCount: number;
  /** The posts that a remake leaves alone. */
  keptIds: readonly string[];
}

/** The ids that a service still has for new posts of one kind, in their order. */
export function freePostIds(
  kind: 'feed' | 'story',
  { serviceId, keptIds }: Pick<MakingRun, 'serviceId' | 'keptIds'>,
): string[] {
  const [most, idOf] =
    kind === 'feed' ? [MAX_FEED_POSTS, churchPostId] : [MAX_STORY_POSTS, churchStoryPostId];
  return Array.from({ length: most }, (_, index) => idOf(serviceId, index + 1)).filter(
    (id) => !keptIds.includes(id),
  );
}

/** The ids of one run in its order, feed posts first. */
function runPostIds(run: MakingRun): string[] {
  return [...freePostIds('feed', run).slice(0, run.feedCount), ...freePostIds('story', run)];
}

/** Places in a run count from 1, too. */
export function runPostIdOf(run: MakingRun, place: number): string | null {
  return runPostIds(run)[place - 1] ?? null;
}

export function runSlotOf(run: MakingRun, postId: string): number | null {
  return runPostIds(run).indexOf(postId) + 1 || null;
}
