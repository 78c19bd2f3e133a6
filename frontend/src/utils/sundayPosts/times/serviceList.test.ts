/*
 * Checks which service is suggested next and how a week's posting days are put into words.
 */
import { expect, test } from 'vitest';
import { nextServiceSuggestion, postingSummary } from './serviceList';
import type { ServiceTime } from './serviceTimes';

const sunday: ServiceTime = { day: 'sun', part: 'morning' };
const wednesday: ServiceTime = { day: 'wed', part: 'morning' };

test('a service is suggested on a day that is free', () => {
  expect(nextServiceSuggestion([sunday])).toEqual({ day: 'wed', part: 'evening' });
  expect(nextServiceSuggestion([sunday, wednesday])).toEqual({ day: 'mon', part: 'evening' });
});

test('the week says when its posts go out', () => {
  // The weekday is left open, since its choice belongs to `shareWeek`; the singular "post" and the
  // closing full stop are what matter here.
  expect(postingSummary([sunday], 1, null)).toMatch(/^1 post a week: \w+day after Sunday morning\.$/);
  expect(postingSummary([sunday], 2, { days: ['mon', 'fri'], time: '12:00' })).toBe(
    '2 posts a week, on the days set in More options.',
  );
});
