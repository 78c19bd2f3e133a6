import { expect, it } from 'vitest';
import { ensurePronunciations, pronunciationOf } from './pronunciation';
import { scoreRhyme } from './rhyme';
import { countSyllables } from './syllables';

it('counts syllables once the dictionary is loaded, and says so before', async () => {
  expect(countSyllables('...')).toBe(0);
  expect(() => countSyllables('grace')).toThrow('Pronunciation dictionary is not loaded');

  await ensurePronunciations();
  const lines = [
    'Amazing grace, how sweet the sound',
    'O’er ev’ry foe',
    'constructor',
    'glorbates',
    '주 하나님',
  ];
  expect(lines.map(countSyllables)).toEqual([8, 4, 3, 2, 4]);
}, 60_000);

it('finds whole words only, from the first line of the dictionary to the last', async () => {
  await ensurePronunciations();
  const words = ["'bout", 'a', 'amaz', 'zywicki', 'zzz', ''];

  expect(words.map((word) => pronunciationOf(word)?.join(' '))).toEqual([
    'B AW1 T',
    'AH0',
    undefined,
    'Z IH0 W IH1 K IY0',
    undefined,
    undefined,
  ]);
});

it.each([
  ['the sound', 'am found,', 1],
  ['in time', 'is mine', 0.8],
  ['my friend', 'again', 0.7],
  ['the day', 'His grace', 0.5],
  ['His love', 'to move', 0],
  ['Thy name', 'His Name!', 0],
  ['zorbath', 'zurbeth', 0.4],
])('scores "%s" against "%s"', async (first, second, score) => {
  await ensurePronunciations();
  expect(scoreRhyme(first, second).score).toBe(score);
});
