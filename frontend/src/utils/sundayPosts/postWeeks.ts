import type { CalendarDay } from './calendarDay';
import { dayOfServiceId } from './postIds';
import type { SundayPost } from './sundayPost';

/** The posts that were made from one service, in the order in which they go out. */
export interface PostWeek {
  serviceId: string;
  /** Null for posts that name no service. */
  day: CalendarDay | null;
  posts: readonly SundayPost[];
}

const WEEK_MS = 7 * 86_400_000;

/** The weeks, the latest first. */
export function postWeeksOf(posts: readonly SundayPost[]): PostWeek[] {
  const byService = Map.groupBy(posts, ({ serviceId }) => serviceId ?? '');
  const weeks = [...byService].map(([serviceId, found]) => ({
    serviceId,
    day: dayOfServiceId(serviceId),
    posts: found.toSorted((a, b) => Date.parse(a.dueAt) - Date.parse(b.dueAt)),
  }));
  return weeks.toSorted((a, b) => lastDueMs(b) - lastDueMs(a));
}

const lastDueMs = ({ posts }: PostWeek) => Math.max(...posts.map(({ dueAt }) => Date.parse(dueAt)));

/** A week is over when its last post was due a week ago. */
export const isPastWeek = (week: PostWeek, nowMs: number) => lastDueMs(week) < nowMs - WEEK_MS;
