/*
 * Checks the score with key distance and without: "Jhon" costs two substitutions of 0.4 with it,
 * one swap of 1 without.
 */
import { expect, it } from 'vitest';
import { keyboardAwareSimilarity } from './textSimilarity';

it.each([
  ['Jhon', 'John', 0.8, 0.75],
  ['a', 's', 0.9, 0],
  ['mark', 'makr', 0.75, 0.75],
  ['MARK', 'mark', 1, 1],
  ['mark', '', 0, 0],
])('scores %s against %s with and without the keyboard', (a, b, withKeyboard, without) => {
  expect(keyboardAwareSimilarity(a, b)).toBeCloseTo(withKeyboard);
  expect(keyboardAwareSimilarity(a, b, { useKeyboardProximity: false })).toBeCloseTo(without);
});
