import {
  addDays,
  type LocalDate,
  WEEKDAYS,
  type Weekday,
  zonedParts,
  zonedWallTimeToUtc,
} from '@shared/utils/zonedTime';
import { type ServiceTime, serviceTimesInUse } from './serviceTimes';

/** The days on which a schedule may have posts go out, in the order in which they are chosen. */
export const SCHEDULE_DAYS = ['mon', 'tue', 'wed', 'thu', 'fri', 'sat', 'sun'] as const;

/** A church's own days and time; null leaves them to the program. */
export type PostingSchedule = { days: readonly Weekday[]; time: string } | null;

const DEFAULT_POSTING_TIME = '12:00';
/** A post that is approved late goes out at once, unless another of its kind is due this near. */
const NOW_SLOT_WINDOW_MS = 3 * 3_600_000;
const DUE_SOON_MS = 300_000;
/** From one weekly service to the next. */
const SINGLE_DAY_SPAN = 7;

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

interface PlannedService {
  startMs: number;
  /** Posts are placed after this moment. */
  nowMs: number;
  timeZone: string | null;
  schedule: PostingSchedule;
}

/** The day of the service, or today when it was made into posts later. */
function baseDateOf({ startMs, nowMs, timeZone }: PlannedService): LocalDate {
  return zonedParts(Math.max(startMs, nowMs), timeZone);
}

/** Spreads posts evenly over the days that follow a service. */
function spreadOffsets(count: number, spanDays: number): number[] {
  return Array.from({ length: count }, (_, index) => 1 + Math.floor((index * spanDays) / count));
}

export function plannedPostTimes(count: number, spreadDays: number, service: PlannedService): string[] {
  const { schedule, timeZone } = service;
  const base = baseDateOf(service);
  const offsets = schedule
    ? Array.from({ length: 7 * count }, (_, index) => index + 1)
    : spreadOffsets(count, spreadDays);

  return offsets
    .map((offset) => addDays(base, offset))
    .filter(({ weekday }) => isOnSchedule(schedule, weekday))
    .slice(0, count)
    .map((date) => postingInstant(date, schedule, timeZone));
}

/** A story for every day up to Saturday. */
export function plannedStoryTimes(service: PlannedService): string[] {
  const base = baseDateOf(service);
  const week = Array.from({ length: 7 }, (_, index) => addDays(base, index + 1));
  const untilSaturday = week.slice(0, week.findIndex(({ weekday }) => weekday === 'sat') + 1);

  return untilSaturday
    .filter(({ weekday }) => weekday !== 'sun')
    .map((date) => postingInstant(date, service.schedule, service.timeZone));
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
  const shared = (day: Weekday, span: number, count: number, daysToUse = span): SharedDay => ({
    day,
    services: times.filter((time) => time.day === day),
    span,
    count,
    postingDays: postingDaysAfter(day, count, daysToUse, schedule),
  });

  const [onlyDay] = serviceDays;
  if (onlyDay && serviceDays.length === 1) {
    return { days: [shared(onlyDay, SINGLE_DAY_SPAN, postsPerWeek)], ...whole };
  }

  const spans = serviceDays.map((day, index) =>
    daysBetween(day, serviceDays[index + 1] ?? serviceDays[0] ?? day),
  );
  const capacities = serviceDays.map((day, index) => openDaysAfter(day, spans[index] ?? 0, schedule).length);
  const counts = shareOut(postsPerWeek, capacities);
  const placed = counts.reduce((sum, count) => sum + count, 0);

  if (schedule && placed === 0) {
    const days = serviceDays.map((day, index) =>
      shared(day, spans[index] ?? 0, index === 0 ? postsPerWeek : 0, SINGLE_DAY_SPAN),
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

function openDaysAfter(day: Weekday, span: number, schedule: PostingSchedule): Weekday[] {
  return Array.from({ length: span }, (_, index) => weekdayAfter(day, index + 1)).filter((weekday) =>
    isOnSchedule(schedule, weekday),
  );
}

function postingDaysAfter(day: Weekday, count: number, span: number, schedule: PostingSchedule): Weekday[] {
  return schedule
    ? openDaysAfter(day, span, schedule).slice(0, count)
    : spreadOffsets(count, span).map((offset) => weekdayAfter(day, offset));
}

function weekdayAfter(day: Weekday, days: number): Weekday {
  return WEEKDAYS[(WEEKDAYS.indexOf(day) + days) % 7] ?? day;
}
