/*
 * Two tables drive the colour functions: one replaces alpha, the other sends each text through
 * three readers at once, so a row shows where they differ.
 */
import { expect, test } from 'vitest';
import { colorToHex, colorWithOpacity, normalizeColor, parseColorRgba } from './color';

// An opacity of 2 is clamped to 1, and 0.12345 is rounded to three decimals.
test.each([
  ['#fff', 0.5, 'rgba(255,255,255,0.5)'],
  ['#10203080', 2, 'rgba(16,32,48,1)'],
  [' RGB(1 2 3 / 40%) ', 0.12345, 'rgba(1,2,3,0.123)'],
  ['#12345', 0.5, '#12345'],
  ['tomato', 0.5, 'tomato'],
  ['red) url(https://example.com/a', 0.5, 'transparent'],
])('%s at opacity %d is %s', (color, opacity, expected) => {
  expect(colorWithOpacity(color, opacity)).toBe(expected);
});

// `constructor` must stay unknown: names are looked up in a Map, which has no inherited keys.
test.each([
  ['#abc', '#AABBCC', '#AABBCC', { r: 170, g: 187, b: 204, a: 1 }],
  ['rgba(255, 0, 0, 0.5)', '#FF0000', '#FF0000', { r: 255, g: 0, b: 0, a: 0.5 }],
  ['Navy', '#000080', null, { r: 0, g: 0, b: 128, a: 1 }],
  ['transparent', 'TRANSPARENT', null, { r: 0, g: 0, b: 0, a: 0 }],
  ['constructor', 'CONSTRUCTOR', null, null],
])('reads %s', (text, key, hex, channels) => {
  expect([normalizeColor(text), colorToHex(text), parseColorRgba(text)]).toEqual([key, hex, channels]);
});
