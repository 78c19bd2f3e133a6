/*
 * Checks both directions of the scale on unevenly valued stops, including input beyond the ends.
 */
import { expect, test } from 'vitest';
import { positionOfValue, valueAtPosition } from './snapScale';

const stops = [0, 100, 1000].map((value) => ({ value, label: String(value) }));

test.each([
  [-5, 0],
  [50, 0.25],
  [100, 0.5],
  [550, 0.75],
  [2000, 1],
])('the value %d lies at %d of the track', (value, position) => {
  expect(positionOfValue(stops, value)).toBe(position);
});

// The default threshold is 30 here: 0.51 gives 118 and snaps to 100, while 0.7507 gives 551 and
// stays.
test.each([
  [-1, 0],
  [0.25, 50],
  [0.51, 100],
  [0.7507, 551],
  [0.99, 1000],
])('the pointer at %d gives %d', (position, value) => {
  expect(valueAtPosition(stops, position, { step: 1 })).toBe(value);
});
