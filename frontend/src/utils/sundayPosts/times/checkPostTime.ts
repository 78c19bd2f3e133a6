/*
 * Turns a time on the church's clock into a UTC instant, or gives the first reason against it.
 * `checkPostTime` converts the time and reads it back through `wallTimeOf`, because a time that
 * the clock skips comes back different.
 */
import { zonedParts, zonedWallTimeToUtc } from '@shared/utils/zonedTime';
import { dateOfDay, dayAt, isCalendarDay } from './calendarDay';

export interface WallTime {
  /** "YYYY-MM-DD" */
  date: string;
  /** "HH:MM" */
  time: string;
}

export type TimeRefusal = 'missing' | 'gap' | 'tooSoon' | 'tooFar';

export const MOST_DAYS_AHEAD = 400;
const CLOCK_TIME = /^([01]\d|2[0-3]):([0-5]\d)$/;

export function wallTimeOf(instant: string, timeZone: string | null): WallTime {
  const ms = Date.parse(instant);
  const { hour, minute } = zonedParts(ms, timeZone);
  return {
    date: dayAt(ms, timeZone),
    time: `${String(hour).padStart(2, '0')}:${String(minute).padStart(2, '0')}`,
  };
}

/** The instant of a time on the church's clock, or why a post cannot go out then. */
export function checkPostTime(
  { date, time }: WallTime,
  { timeZone, nowMs, minLeadMinutes }: { timeZone: string | null; nowMs: number; minLeadMinutes: number },
): { dueAt: string } | { refusal: TimeRefusal } {
  // Both parts stay texts until they are converted, so "00" is truthy and midnight is not taken
  // for missing.
  const [, hour, minute] = CLOCK_TIME.exec(time) ?? [];
  if (!isCalendarDay(date) || !hour || !minute) return { refusal: 'missing' };

  const ms = zonedWallTimeToUtc(dateOfDay(date), Number(hour), Number(minute), timeZone);
  const dueAt = new Date(ms).toISOString();
  const shown = wallTimeOf(dueAt, timeZone);
  // The clock goes forward over it.
  if (shown.date !== date || shown.time !== time) return { refusal: 'gap' };

  // Both limits are inclusive. The later one counts days of 24 hours, so across a clock change it
  // falls at another hour on the church's clock.
  if (ms < nowMs + minLeadMinutes * 60_000) return { refusal: 'tooSoon' };
  return ms > nowMs + MOST_DAYS_AHEAD * 86_400_000 ? { refusal: 'tooFar' } : { dueAt };
}
