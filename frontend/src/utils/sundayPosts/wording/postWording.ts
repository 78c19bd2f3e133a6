import { zonedParts } from '@shared/utils/zonedTime';
import { type CalendarDay, dayAt } from '../times/calendarDay';
import type { ServiceTime } from '../times/serviceTimes';

// Days and times as the posts' screens write them: in English, and in the church's time zone.

type Fields = Intl.DateTimeFormatOptions;

const LOCALE = 'en-US';
const DAY: Fields = { weekday: 'short', month: 'short', day: 'numeric' };
const TIME: Fields = { hour: 'numeric', minute: '2-digit' };
const HOUR: Fields = { hour: 'numeric' };

export const WEEKDAY_NAMES = {
  sun: 'Sunday',
  mon: 'Monday',
  tue: 'Tuesday',
  wed: 'Wednesday',
  thu: 'Thursday',
  fri: 'Friday',
  sat: 'Saturday',
} as const;

export const PART_OF_DAY_LABELS = { morning: 'Morning', evening: 'Evening' } as const;

/** An unknown zone counts as this computer's own. */
function formatterOf(fields: Fields, timeZone: string | null): Intl.DateTimeFormat {
  try {
    return new Intl.DateTimeFormat(LOCALE, { ...fields, timeZone: timeZone ?? undefined });
  } catch {
    return new Intl.DateTimeFormat(LOCALE, fields);
  }
}

function format(instant: string, fields: Fields, timeZone: string | null): string {
  const ms = Date.parse(instant);
  return Number.isNaN(ms) ? '' : formatterOf(fields, timeZone).format(ms);
}

const joined = (...parts: string[]) => parts.filter(Boolean).join(', ');

/** An instant that cannot be read has no text in any of these. */
export const formatPostDay = (instant: string, timeZone: string | null) => format(instant, DAY, timeZone);
export const formatPostTime = (instant: string, timeZone: string | null) => format(instant, TIME, timeZone);

export function formatPostDayTime(instant: string, timeZone: string | null): string {
  return joined(formatPostDay(instant, timeZone), formatPostTime(instant, timeZone));
}

/** Minutes only when it is not on the hour. */
function formatPostHour(instant: string, timeZone: string | null): string {
  const ms = Date.parse(instant);
  const isOnTheHour = !Number.isNaN(ms) && zonedParts(ms, timeZone).minute === 0;
  return format(instant, isOnTheHour ? HOUR : TIME, timeZone);
}

export function formatPostDayHour(instant: string, timeZone: string | null): string {
  return joined(formatPostDay(instant, timeZone), formatPostHour(instant, timeZone));
}

export const postDayKey = (instant: string, timeZone: string | null): CalendarDay =>
  dayAt(Date.parse(instant), timeZone);

export function formatDayKeyLong(day: CalendarDay): string {
  return format(`${day}T12:00:00Z`, { ...DAY, weekday: 'long' }, 'UTC');
}

export function joinWithAnd(words: readonly string[]): string {
  return words.length < 2 ? words.join('') : `${words.slice(0, -1).join(', ')} and ${words.at(-1)}`;
}

export const serviceLabel = ({ day, part }: ServiceTime) => `${WEEKDAY_NAMES[day]} ${part}`;
export const serviceListText = (services: readonly ServiceTime[]) => joinWithAnd(services.map(serviceLabel));

/** "13:30" as "1:30 pm". Any other text stays as it is. */
export function formatClockTime(time: string): string {
  const [, hours, minutes] = /^([01]\d|2[0-3]):([0-5]\d)$/.exec(time) ?? [];
  if (!hours) return time;

  const hour = Number(hours);
  return `${hour % 12 || 12}:${minutes} ${hour < 12 ? 'am' : 'pm'}`;
}

/** One an hour, from six in the morning to nine at night. */
export const POSTING_TIME_OPTIONS = Array.from({ length: 16 }, (_, index) => {
  const value = `${String(index + 6).padStart(2, '0')}:00`;
  return { value, label: formatClockTime(value) };
});
