/*
 * Words a moment relative to now, by calendar day and local time of day. Both formats count the
 * days first, and fall back to a date when neither "today" nor "yesterday" fits.
 */
import { DAY_MS } from '@shared/utils/durations';

const timeOf = (moment: Date) => moment.toLocaleTimeString(undefined, { hour: 'numeric', minute: '2-digit' });

/** Calendar days, whatever the hour. */
function daysBetween(moment: Date, now: Date): number {
  // Local dates are placed on UTC midnights, where each day has the same length, so a clock change
  // can't leave a fraction that would miss the lookup by index. From 23:50 to 0:10 counts as 1.
  const midnight = (date: Date) => Date.UTC(date.getFullYear(), date.getMonth(), date.getDate());
  return (midnight(now) - midnight(moment)) / DAY_MS;
}

/** As in "Last synced today at 9:41". Null before the first sync. */
export function formatLastSynced(iso: string | null, now = new Date()): string | null {
  const moment = new Date(iso ?? '');
  if (Number.isNaN(moment.getTime())) return null;

  const days = daysBetween(moment, now);
  const year = moment.getFullYear() === now.getFullYear() ? undefined : 'numeric';
  const day =
    ['today', 'yesterday'][days] ??
    moment.toLocaleDateString(undefined, { month: 'short', day: 'numeric', year });
  return `Last synced ${day} at ${timeOf(moment)}`;
}

/** As in "yesterday at 9:41" and "Sunday at 9:41". */
export function formatDayAndTime(iso: string, now = new Date()): string {
  const moment = new Date(iso);
  const days = daysBetween(moment, now);
  // From 2 to 6 days back the weekday is clear; at 7 it would be today's own name. A future moment
  // gives a negative count and gets a date.
  const day =
    ['today', 'yesterday'][days] ??
    moment.toLocaleDateString(
      undefined,
      days > 1 && days < 7 ? { weekday: 'long' } : { month: 'short', day: 'numeric' },
    );
  return `${day} at ${timeOf(moment)}`;
}
