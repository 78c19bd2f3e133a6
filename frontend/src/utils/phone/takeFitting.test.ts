/*
 * Checks that the limit itself still fits: with their quotes, two names take 5 + 8 = 13 bytes.
 */
import { expect, it } from 'vitest';
import { takeFitting } from './takeFitting';

it('takes the first items that fit, by their bytes', () => {
  const songs = ['God', 'Бог', 'Grace'];
  expect(takeFitting(songs, 100)).toEqual(songs);
  expect(takeFitting(songs, 13)).toEqual(['God', 'Бог']);
  expect(takeFitting(songs, 12)).toEqual(['God']);
});
