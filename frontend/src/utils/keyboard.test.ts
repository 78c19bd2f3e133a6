/*
 * Checks that only a non-Latin letter on a letter key takes the key's Latin name; "х" on a bracket
 * key stays.
 */
import { expect, test } from 'vitest';
import { keyNameOf } from './keyboard';

test.each([
  ['z', 'KeyW', 'z'],
  ['Я', 'KeyZ', 'z'],
  ['ㅋ', 'KeyZ', 'z'],
  ['é', 'Digit2', 'é'],
  ['х', 'BracketLeft', 'х'],
  ['?', 'KeyM', '?'],
  ['ArrowLeft', 'ArrowLeft', 'arrowleft'],
])('the key "%s" at %s is called "%s"', (key, code, name) => {
  expect(keyNameOf({ key, code })).toBe(name);
});
