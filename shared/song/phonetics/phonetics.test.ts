/*
 * Checks pronunciations, syllable counts and rhyme scores against the real dictionary, which is
 * loaded once before the tests because the lookups throw without it.
 */
import { expect, it, vi } from 'vitest';
import { ensurePronunciations, pronunciationOf } from './pronunciation';
import { scoreRhyme } from './rhyme';
import { countSyllables } from './syllables';

// Several megabytes, which would take too much of a test's time on a busy machine.
await ensurePronunciations();

it('says so while the dictionary is not loaded', async () => {
  // Empties the module cache, so the import below gets its own pronunciation module with no
  // dictionary. The functions imported at the top keep theirs.
  vi.resetModules();
  const unprepared = await import('./syllables');
  // A line without words never reaches the dictionary, so it doesn't throw.
  expect(unprepared.countSyllables('...')).toBe(0);
  expect(() => unprepared.countSyllables('grace')).toThrow('Pronunciation dictionary is not loaded');
});

it('counts syllables', () => {
  const lines = [
    'Amazing grace, how sweet the sound',
    'O’er ev’ry foe',
    'constructor',
    'glorbates',
    '주 하나님',
  ];
  // "glorbates" is counted by its spelling: "tes" is cut off, and "glorba" has two vowel groups.
  // The Korean line counts one for each character.
  expect(lines.map(countSyllables)).toEqual([8, 4, 3, 2, 4]);
});

it('finds whole words only, from the first line of the dictionary to the last', () => {
  // "amaz" begins longer words but is no entry itself, and "zzz" sorts near the end.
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
])('scores "%s" against "%s"', (first, second, score) => {
  expect(scoreRhyme(first, second).score).toBe(score);
});
