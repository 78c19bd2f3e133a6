/*
 * Checks that a fetch time, turned into a date string and back, gives the right age in days.
 */
import { expect, it } from 'vitest';
import { DAY_MS } from '../utils/durations';
import { REFRESH_SOURCE_MAX_AGE_MS, scriptureAgeDays, toFetchedAtIso } from './fetchDate';

const NOW = Date.UTC(2026, 2, 8);

it.each([
  ['half a day ago', NOW - DAY_MS / 2, 0.5],
  ['as long ago as a refresh accepts', NOW - REFRESH_SOURCE_MAX_AGE_MS, 7],
  ['by a clock that runs ahead', NOW + DAY_MS, 0],
  ['at time zero', 0, Number.POSITIVE_INFINITY],
  ['beyond any date', Number.POSITIVE_INFINITY, Number.POSITIVE_INFINITY],
  ['at a time that is no number', String(NOW), Number.POSITIVE_INFINITY],
])('knows the age of text fetched %s', (_when, fetchedMs, days) => {
  // Zero, infinity and a string all become undefined on the way, which counts as infinitely old; a
  // future time is held at 0.
  expect(scriptureAgeDays(toFetchedAtIso(fetchedMs), NOW)).toBe(days);
});

it('takes text with a damaged date for expired', () => {
  expect(scriptureAgeDays('last Sunday', NOW)).toBe(Number.POSITIVE_INFINITY);
});
