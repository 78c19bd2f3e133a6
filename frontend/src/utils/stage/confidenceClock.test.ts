/*
 * Checks that the day period can be left out wherever a locale puts it, before or after the time.
 */
import { expect, test, vi } from 'vitest';
import { formatConfidenceClock } from './confidenceClock';

test.each([
  ['en-US', '9:05', '9:05 AM'],
  ['es-MX', '9:05', '9:05 a.m.'],
  ['ko-KR', '9:05', '오전 9:05'],
])('a clock in %s leaves out the half of the day when asked to', (locale, without, whole) => {
  // Taken before the spy is set, since the mock would otherwise call itself.
  const { DateTimeFormat } = Intl;
  vi.spyOn(Intl, 'DateTimeFormat').mockImplementation(function inLocale(_, options) {
    return new DateTimeFormat(locale, options);
  });
  // Some locale data puts a no-break space beside the day period, so all whitespace is made plain
  // before comparing.
  const show = (showAmPm: boolean) =>
    formatConfidenceClock(new Date(2026, 0, 4, 9, 5), {
      format: '12h',
      showSeconds: false,
      showAmPm,
      showDate: false,
    }).replaceAll(/\s/g, ' ');

  expect([show(false), show(true)]).toEqual([without, whole]);
});
