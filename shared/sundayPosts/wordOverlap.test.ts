/*
 * Checks that shared runs of five words are found across spellings and scripts, and that shorter
 * or broken runs are not. Most cases index a source and then test a text against it; the last
 * group covers the hashed keys that can stand in for the source.
 */
import { describe, expect, it, test } from 'vitest';
import { buildOverlapIndex, findOverlap, overlapRunKey, overlapRunKeys, overlapsIndex } from './wordOverlap';

/**
 * Indexed in two readings: `well known` and `3 000` as separate words, then `wellknown` and `3000`
 * as single ones.
 */
const SOURCE = "The river don't run dry,\nwell-known to 3,000 pilgrims and Noé";

it.each([
  ['its lines on one line, with commas', 'see: the RIVER, dont run dry!'],
  ['a straight apostrophe', "river don't run dry well"],
  ['a curly apostrophe', 'river don’t run dry well'],
  ['a prime', 'river don′t run dry well'],
  ['an acute accent', 'river don´t run dry well'],
  ['a hyphen dropped', 'dry wellknown to 3000 pilgrims'],
  ['a hyphen split', 'dry well known to 3,000'],
  ['digit groups with a full stop', 'to 3.000 pilgrims and noe'],
  ['digit groups with a space', 'to 3 000 pilgrims and NOE'],
  ['invisible characters', 'ri\u00ADver don\u200Bt run dry well'],
])('five words in a row are found, whatever their spelling: %s', (_case, text) => {
  expect(overlapsIndex(text, buildOverlapIndex([SOURCE]))).toBe(true);
});

// In `3,0001` four digits follow the comma, so it is read as `3` and `0001` and matches neither
// reading of the source.
it.each([
  ['four words', 'the river dont run'],
  ['five words over two sources', 'pilgrims and Noé went home'],
  ['digits that are no thousands', 'well known to 3,0001 pilgrims'],
])('%s are no overlap', (_case, text) => {
  expect(overlapsIndex(text, buildOverlapIndex([SOURCE, 'went home again']))).toBe(false);
});

// Without `spaceWords` the lines in unspaced scripts would be too few words to form a run.
test.each([
  ['Ибо так возлюбил Бог мир', '«ибо так возлюбил бог мир»'],
  ['奇異恩典何等甘甜\n我罪已得赦免', '這週我們唱:奇異恩典何等甘甜,我罪已得赦免'],
  ['驚くばかりの恵みなりき', '今週は「驚くばかりの恵みなりき」を歌いました'],
  ['พระคุณพระเจ้านั้นแสนชื่นใจ', 'เราร้องว่า พระคุณพระเจ้านั้นแสนชื่นใจ'],
])('words of any script overlap: %s', (source, text) => {
  expect(overlapsIndex(text, buildOverlapIndex([source]))).toBe(true);
});

describe('run keys', () => {
  it('never change, since they are stored with each service', () => {
    expect(overlapRunKey('')).toBe('811c9dc55ad1e806');
    expect(overlapRunKey('one two three four five')).toBe('1a1384a528fdd67c');
  });

  it('are as good as the text they were made from', () => {
    // `addKey` turns each stored key back into its two hashes and compacts them as `add` does, so
    // both indexes hold the same numbers.
    const verses = buildOverlapIndex([], overlapRunKeys(SOURCE));
    const lyrics = buildOverlapIndex([SOURCE]);
    const none = buildOverlapIndex([]);

    // The text is in both indexes; verses are asked first, so they give the reason.
    expect(findOverlap(SOURCE, { verses, lyrics })).toBe('verse_overlap');
    expect(findOverlap(SOURCE, { verses: none, lyrics })).toBe('lyric_overlap');
    expect(findOverlap(SOURCE, { verses: none, lyrics: none })).toBeNull();
  });
});
