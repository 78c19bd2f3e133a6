/*
 * Pins down that version parts compare as numbers, that absent parts count as zero, and that an
 * empty or all-zero version on either side gives false.
 */
import { expect, it } from 'vitest';
import { isBelowMinVersion } from './isBelowMinVersion';

it.each([
  ['1.2.3', '1.3.0', true],
  ['1.9.0', '1.10', true],
  ['1.1.0-beta', '1.2.0', true],
  ['1.2.3', '1.2.3', false],
  ['1.2.3', '1.2.2', false],
  ['1.2', '1.2.0', false],
  ['0.1.0', '0.0.0', false],
  ['0.1.0', '', false],
  ['0.1.0', 'x.y', false],
  ['', '2.0.0', false],
  ['1.2.0-beta', '1.2.5', false],
])('version %j with a floor of %j: %j', (current, min, isBelow) => {
  expect(isBelowMinVersion(current, min)).toBe(isBelow);
});
