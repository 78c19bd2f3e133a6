/*
 * Formats the stage clock in the runtime's locale, with the date on a line above the time if the
 * config asks for it.
 */
import type { ClockConfig } from './confidenceNode';

const DATE_FORMATS: Record<NonNullable<ClockConfig['dateFormat']>, Intl.DateTimeFormatOptions> = {
  weekday: { weekday: 'long', month: 'short', day: 'numeric' },
  long: { month: 'long', day: 'numeric', year: 'numeric' },
  numeric: { month: 'numeric', day: 'numeric', year: 'numeric' },
};

/**
 * With h23 midnight is hour 0, not 24; with h12 it is 12.
 */
const HOUR_CYCLES = { '12h': 'h12', '24h': 'h23' } as const;

export function formatConfidenceClock(now: Date, config: ClockConfig): string {
  // Without a configured format, hourCycle is undefined and the locale decides.
  const format = new Intl.DateTimeFormat(undefined, {
    timeStyle: config.showSeconds ? 'medium' : 'short',
    hourCycle: config.format && HOUR_CYCLES[config.format],
  });
  // Spanish writes "a. m.", and Korean puts its word in front.
  const parts = format.formatToParts(now).filter(({ type }) => config.showAmPm || type !== 'dayPeriod');
  // Dropping the day period leaves its space behind, as in "9:05 ", hence the trim.
  const time = parts
    .map(({ value }) => value)
    .join('')
    .trim();
  if (!config.showDate) return time;

  return `${now.toLocaleDateString(undefined, DATE_FORMATS[config.dateFormat ?? 'numeric'])}\n${time}`;
}
