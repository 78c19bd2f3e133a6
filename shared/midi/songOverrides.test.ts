/*
 * Checks that copy marks, even two in a row, leave a song's key alone, while "Grace (Live)" gets
 * its own.
 */
import { expect, it } from 'vitest';
import { titleOfCopy } from '../timeline/copyMark';
import { songKeyOf } from './songOverrides';

it('gives a song without a CCLI number and its copies in the service the same settings', () => {
  const [song, copy, other] = ['Grace', titleOfCopy(titleOfCopy('Grace')), 'Grace (Live)'].map((title) =>
    songKeyOf({ title }),
  );
  expect(copy).toBe(song);
  expect(other).not.toBe(song);
});
