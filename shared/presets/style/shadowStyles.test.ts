/*
 * Checks how closely a shadow must resemble a style to be recognised, and that offsets survive the
 * change to polar form and back.
 */
import { expect, it } from 'vitest';
import { shadowOffsetFromPolar, shadowOffsetToPolar, shadowStyleOf, shadowStyleValue } from './shadowStyles';

// A radius of 0.4 is within half a pixel of the hard style's 0, and 1 is not.
it.each([
  ['hard', { radius: 0.4 }, 'hard'],
  ['hard', { radius: 1 }, undefined],
  ['glow', { color: '#ffffff' }, 'glow'],
  ['glow', { color: '#FF0000' }, undefined],
  ['halo', { color: '#FFFFFF' }, 'halo'],
] as const)('takes the %s style with %o for %s', (key, changes, expected) => {
  expect(shadowStyleOf({ ...shadowStyleValue(key), ...changes })).toBe(expected);
});

// At 45 degrees, 4.2 gives 2.97 on each axis, rounded to 3; the way back gives 4.24, rounded to
// 4.2.
it.each([
  [10, 90, { x: 0, y: 10 }],
  [4, 270, { x: 0, y: -4 }],
  [4.2, 45, { x: 3, y: 3 }],
])('turns %d px at %d° into an offset and back', (distance, angle, offset) => {
  expect(shadowOffsetFromPolar(distance, angle)).toEqual(offset);
  expect(shadowOffsetToPolar(offset)).toEqual({ distance, angle });
});
