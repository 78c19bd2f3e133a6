/*
 * Tries times around a clock change and at the edges of what may be scheduled.
 */
import { expect, test } from 'vitest';
import { checkPostTime } from './checkPostTime';

/**
 * Now is 12:00 in New York, the day before its clocks skip from 02:00 to 03:00. With five minutes'
 * lead, 12:05 is the first time allowed.
 */
const church = { timeZone: 'America/New_York', minLeadMinutes: 5, nowMs: Date.parse('2026-03-07T17:00:00Z') };

test.each([
  ['2026-03-08', '03:30', { dueAt: '2026-03-08T07:30:00.000Z' }],
  ['2026-03-08', '02:30', { refusal: 'gap' }],
  ['2026-03-07', '12:04', { refusal: 'tooSoon' }],
  ['2026-03-07', '12:05', { dueAt: '2026-03-07T17:05:00.000Z' }],
  ['2027-04-12', '12:00', { refusal: 'tooFar' }],
  ['2026-02-30', '12:00', { refusal: 'missing' }],
  ['2026-03-09', '', { refusal: 'missing' }],
])('a post due on %s at %s', (date, time, expected) =>
  expect(checkPostTime({ date, time }, church)).toEqual(expected),
);
