import {
  addDays,
  type LocalDate,
  WEEKDAYS,
  type Weekday,
  zonedParts,
  zonedWallTimeToUtc,
} from '@shared/utils/zonedTime';
import { dayAt, dayOfDate } from './calendarDay';
import { type ServiceTime, serviceTimesInUse } from './serviceTimes';

/** The days on which a schedule may have posts go out, in the order in which they are chosen. */
export const SCHEDULE_DAYS = ['mon', 'tue', 'wed', 'thu', 'fri', 'sat', 'sun'] as const;

/** A church's own days and time; null leaves them to the program. */
export type PostingSchedule = { days: readonly Weekday[]; time: string } | null;

const DEFAULT_POSTING_TIME = '12:00';
/** A post that is approved late goes out at once, unless another of its kind is due this near. */
const NOW_SLOT_WINDOW_MS = 3 * 3_600_000;
const DUE_SOON_MS = 300_000;

const isOnSchedule = (schedule: PostingSchedule, day: Weekday) =>
  !schedule || schedule.days.length === 0 || schedule.days.includes(day);

function postingInstant(date: LocalDate, schedule: PostingSchedule, timeZone: string | null): string {
  const [hour = 0, minute = 0] = (schedule?.time ?? DEFAULT_POSTING_TIME).split(':').map(Number);
  return new Date(zonedWallTimeToUtc(date, hour, minute, timeZone)).toISOString();
}

/** The next free posting time after today. */
export function nextOpenPostingTime(
  nowMs: number,
  timeZone: string | null,
  schedule: PostingSchedule,
  takenDueAts: readonly string[],
): string {
  const taken = new Set(takenDueAts.map((dueAt) => Date.parse(dueAt)));
  const today = zonedParts(nowMs, timeZone);

  for (let offset = 1; offset <= 7 * (takenDueAts.length + 2); offset++) {
    const date = addDays(today, offset);
    const dueAt = postingInstant(date, schedule, timeZone);
    if (isOnSchedule(schedule, date.weekday) && !taken.has(Date.parse(dueAt))) return dueAt;
  }
  throw new Error('No open posting time found');
}

/** What becomes of a post whose time has come when it is approved. */
export function missedPostTime(post: {
  dueAt: string;
  nowMs: number;
  /** Approved posts go out by themselves. */
  canPostOnItsOwn: boolean;
  sameKindGoingOutDueAts: readonly string[];
  otherDueAts: readonly string[];
  timeZone: string | null;
  schedule: PostingSchedule;
}): { answer: 'keep' | 'now' } | { answer: 'move'; dueAt: string } {
  const { nowMs } = post;
  const dueMs = Date.parse(post.dueAt);
  if (Number.isNaN(dueMs) || dueMs > nowMs + DUE_SOON_MS) return { answer: 'keep' };

  const isCrowded = post.sameKindGoingOutDueAts.some(
    (dueAt) => Math.abs(Date.parse(dueAt) - nowMs) <= NOW_SLOT_WINDOW_MS,
  );
  if (post.canPostOnItsOwn && !isCrowded) return { answer: 'now' };
  return {
    answer: 'move',
    dueAt: nextOpenPostingTime(nowMs, post.timeZone, post.schedule, post.otherDueAts),
  };
}

/** The days between a service and the next one, on which its posts go out. */
export interface PostingWeek {
  serviceMs: number;
  /** How many days there are. */
  span: number;
  /** Posts are placed after this moment. */
  nowMs: number;
  timeZone: string | null;
  schedule: PostingSchedule;
}

/** Whether the next service has come before the posts. */
export function isWeekOver({ serviceMs, span, nowMs, timeZone }: PostingWeek): boolean {
  return dayAt(nowMs, timeZone) > dayOfDate(addDays(zonedParts(serviceMs, timeZone), span));
}

function daysLeft({ serviceMs, span, nowMs, timeZone }: PostingWeek) {
  const serviceDay = zonedParts(serviceMs, timeZone);
  const today = dayAt(nowMs, timeZone);
  return Array.from({ length: span }, (_, index) => addDays(serviceDay, index + 1)).filter(
    (date) => dayOfDate(date) > today,
  );
}

/** Spreads posts evenly over days, which they share when there are more posts. */
function spreadPosts(count: number, days: number): number[] {
  return Array.from({ length: count }, (_, index) => Math.floor((index * days) / count));
}

/**
 * Posts go out on the days that are left before the next service: on the church's own days, or else on any, or else
 * still today. Those that share a day are spread from the posting time to midnight.
 */
function spreadTimes(count: number, week: PostingWeek): number[] {
  const left = daysLeft(week);
  const ownDays = left.filter(({ weekday }) => isOnSchedule(week.schedule, weekday));
  const days =
    week.schedule && ownDays.length > 0
      ? ownDays.slice(0, count)
      : left.length > 0
        ? left
        : [zonedParts(week.nowMs, week.timeZone)];

  const spread = spreadPosts(count, days.length);
  return days.flatMap((day, index) => timesOn(day, spread.filter((place) => place === index).length, week));
}

/** The times of a service's posts, none of which is taken by another post. */
export function plannedPostTimes(
  count: number,
  week: PostingWeek,
  taken: ReadonlySet<number> = new Set(),
): string[] {
  for (let places = count; ; places++) {
    const free = spreadTimes(places, week).filter((time) => !taken.has(time));
    if (free.length >= count) {
      return free.slice(free.length - count).map((time) => new Date(time).toISOString());
    }
  }
}

function timesOn(day: LocalDate, count: number, { nowMs, timeZone, schedule }: PostingWeek): number[] {
  const postingTime = Date.parse(postingInstant(day, schedule, timeZone));
  const midnight = zonedWallTimeToUtc(addDays(day, 1), 0, 0, timeZone);
  const first = postingTime > nowMs ? postingTime : nowMs + (midnight - nowMs) / (count + 1);
  return Array.from({ length: count }, (_, index) =>
    Math.floor(first + (index * (midnight - first)) / count),
  );
}

/** A story for every day that is left until Saturday, also when the church meets in between. */
export function plannedStoryTimes({ serviceMs, nowMs, timeZone, schedule }: PostingWeek): string[] {
  const serviceDay = zonedParts(serviceMs, timeZone);
  const today = dayAt(nowMs, timeZone);
  const week = Array.from({ length: 7 }, (_, index) => addDays(serviceDay, index + 1));

  return week
    .slice(0, week.findIndex(({ weekday }) => weekday === 'sat') + 1)
    .filter((date) => date.weekday !== 'sun' && dayOfDate(date) > today)
    .map((date) => postingInstant(date, schedule, timeZone));
}

interface SharedDay {
  day: Weekday;
  services: ServiceTime[];
  /** The days until the next service. */
  span: number;
  count: number;
  postingDays: Weekday[];
}

/** Shares the posts of a week among the days on which the church meets. */
export function shareWeek(
  serviceTimes: readonly ServiceTime[] | null,
  postsPerWeek: number,
  schedule: PostingSchedule,
): { days: SharedDay[]; placed: number; wanted: number } {
  const times = serviceTimesInUse(serviceTimes);
  const serviceDays = WEEKDAYS.filter((day) => times.some((time) => time.day === day));
  const whole = { placed: postsPerWeek, wanted: postsPerWeek };
  const shared = (day: Weekday, span: number, count: number): SharedDay => ({
    day,
    services: times.filter((time) => time.day === day),
    span,
    count,
    postingDays: postingDaysAfter(day, count, span, schedule),
  });

  const [onlyDay] = serviceDays;
  if (onlyDay && serviceDays.length === 1) {
    return { days: [shared(onlyDay, wholeWeekAfter(onlyDay, schedule), postsPerWeek)], ...whole };
  }

  const spans = serviceDays.map((day, index) =>
    daysBetween(day, serviceDays[index + 1] ?? serviceDays[0] ?? day),
  );
  const capacities = serviceDays.map((day, index) => openDaysAfter(day, spans[index] ?? 0, schedule).length);
  const counts = shareOut(postsPerWeek, capacities);
  const placed = counts.reduce((sum, count) => sum + count, 0);

  if (schedule && placed === 0) {
    const days = serviceDays.map((day, index) =>
      index === 0
        ? shared(day, wholeWeekAfter(day, schedule), postsPerWeek)
        : shared(day, spans[index] ?? 0, 0),
    );
    return { days, ...whole };
  }
  return {
    days: serviceDays.map((day, index) => shared(day, spans[index] ?? 0, counts[index] ?? 0)),
    placed,
    wanted: postsPerWeek,
  };
}

/** A day without a service has no share. */
export function shareForDay(weekday: Weekday, ...week: Parameters<typeof shareWeek>) {
  const share = shareWeek(...week).days.find(({ day }) => day === weekday);
  return { count: share?.count ?? 0, span: share?.span ?? 0 };
}

/** Every day gets one post first, and then as many more as it has room for. */
function shareOut(total: number, capacities: readonly number[]): number[] {
  let left = total;
  const take = (most: number) => {
    const taken = Math.min(most, left);
    left -= taken;
    return taken;
  };
  const first = capacities.map((capacity) => take(Math.min(capacity, 1)));
  return first.map((count, index) => count + take((capacities[index] ?? 0) - count));
}

/** The days strictly between two weekdays. */
function daysBetween(from: Weekday, to: Weekday): number {
  return ((WEEKDAYS.indexOf(to) - WEEKDAYS.indexOf(from) + 7) % 7 || 7) - 1;
}

/** The days up to the same weekday; that one, too, for a church that posts on no other. */
function wholeWeekAfter(day: Weekday, schedule: PostingSchedule): number {
  const between = daysBetween(day, day);
  return openDaysAfter(day, between, schedule).length > 0 ? between : between + 1;
}

function openDaysAfter(day: Weekday, span: number, schedule: PostingSchedule): Weekday[] {
  return Array.from({ length: span }, (_, index) => weekdayAfter(day, index + 1)).filter((weekday) =>
    isOnSchedule(schedule, weekday),
  );
}

function postingDaysAfter(day: Weekday, count: number, span: number, schedule: PostingSchedule): Weekday[] {
  return schedule
    ? openDaysAfter(day, span, schedule).slice(0, count)
    : [...new Set(spreadPosts(count, span))].map((index) => weekdayAfter(day, index + 1));
}

function weekdayAfter(day: Weekday, days: number): Weekday {
  return WEEKDAYS[(WEEKDAYS.indexOf(day) + days) % 7] ?? day;
}
