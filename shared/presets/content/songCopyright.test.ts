/*
 * Checks how the credit lines are put together, and how the licence number in finished text is
 * replaced.
 */
import { expect, it } from 'vitest';
import { buildSongCopyrightText, type SongCredits, withLicenseNumber } from './songCopyright';

it.each<[SongCredits, string | undefined]>([
  [
    { artist: 'A', copyright: 'C', ccli: '1234', churchCcliLicenseNumber: '5678' },
    'A\nC | CCLI: 1234\nUsed by Permission. CCLI License #5678',
  ],
  [{ copyright: 'C, CCLI 1', ccli: '1234' }, 'C, CCLI 1\nUsed by Permission.'],
  [{ copyright: '', ccli: '1234' }, 'CCLI: 1234\nUsed by Permission.'],
  [{ copyright: 'Public Domain', ccli: '22025' }, 'Public Domain | CCLI: 22025'],
  [{ artist: 'A' }, 'A'],
  [{ churchCcliLicenseNumber: '5678' }, undefined],
])('writes the copyright lines of %j', (credits, expected) => {
  expect(buildSongCopyrightText(credits)).toBe(expected);
});

// The number is added or replaced, but text without a permission line stays unchanged.
it.each([
  ['A\nC\nUsed by Permission.', 'A\nC\nUsed by Permission. CCLI License #5'],
  ['C\nUsed by Permission. CCLI License #5678', 'C\nUsed by Permission. CCLI License #5'],
  ['Public Domain', 'Public Domain'],
])('gives %j the licence number of another church', (text, expected) => {
  expect(withLicenseNumber(text, '5')).toBe(expected);
});
