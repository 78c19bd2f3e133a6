const MONTH_NAMES = [
  'January',
  'February',
  'March',
  'April',
  'May',
  'June',
  'July',
  'August',
  'September',
  'October',
  'November',
  'December',
];

const twoDigits = (value: number) => String(value).padStart(2, '0');

/** The day on which a service is held, by this computer's clock, as in 2026-09-06. Never the UTC date. */
export function localServiceDate(moment: Date): string {
  return [moment.getFullYear(), twoDigits(moment.getMonth() + 1), twoDigits(moment.getDate())].join('-');
}

/** The name of a saved service, alike on every computer, as in September 6, 2026. */
export function deriveTimelineTitle(moment: Date): string {
  return `${MONTH_NAMES[moment.getMonth()]} ${moment.getDate()}, ${moment.getFullYear()}`;
}
