/*
 * Checks the small rules beneath the layout: spots, faces, starting sizes, titles within words,
 * numbering and capacity. The expected numbers are worked out from the size tables, so changing a
 * base size, a scale or a margin of the measuring model moves them.
 */
import { expect, it, test } from 'vitest';
import { WORDS_SPOT_IDS } from './postPicture';
import {
  maxReadableWordsChars,
  numberedPoints,
  startingWordsPx,
  titleSpanIn,
  wordsFaceFor,
  wordsSpotId,
  wordsSpotOf,
} from './postWords';

test('every spot leads back to itself', () => {
  expect(WORDS_SPOT_IDS.map((id) => wordsSpotId(wordsSpotOf(id)))).toEqual(WORDS_SPOT_IDS);
  expect(wordsSpotOf('left')).toEqual({ position: 'middle', side: 'left' });
});

// The classic look asks for weight 600, and another family gives its nearest. An unknown family
// falls back to the look's own face.
it.each([
  ['classic', 'Lora', 'Lora', '600'],
  ['classic', 'PT Serif', 'PT Serif', '700'],
  ['classic', 'Luckiest Guy', 'Luckiest Guy', '400'],
  ['classic', 'No Such Font', 'Lora', '600'],
] as const)('the %s look in %s is %s %s', (look, family, fontFamily, fontWeight) => {
  expect(wordsFaceFor(look, family)).toMatchObject({ fontFamily, fontWeight });
});

// A takeaway starts from 76 × 0.85, rounded to 65. Two steps down would give 49, which is raised
// to the readable minimum of 52.
it.each([
  ['takeaway', 'square', 0, 65],
  ['verse', 'story', 1, 113],
  ['takeaway', 'square', -2, 52],
] as const)('a %s on a %s at step %i starts at %i pixels', (type, size, textScale, expected) => {
  expect(startingWordsPx({ type, size, textScale })).toBe(expected);
});

// A letter or digit touching the title rules it out, and so does any asterisk in the words.
test.each([
  ['We sang amazing grace today', { start: 8, end: 21 }],
  ['Amazing Graces', null],
  ['4Amazing Grace', null],
  ['*Amazing Grace*', null],
])('the title in "%s" is at %j', (words, span) => expect(titleSpanIn(words, 'Amazing Grace')).toEqual(span));

test('one point stands alone, and more are numbered', () => {
  expect([numberedPoints(['a']), numberedPoints(['a', 'b'])]).toEqual(['a', '1. a\n\n2. b']);
});

// Padding takes 13 pixels before lines are counted, and a tenth of the 200 places is held back.
test('a picture holds so many readable characters', () => {
  const canvasSize = { width: 1080, height: 1080 };
  const box = {
    id: 'words',
    type: 'text',
    role: 'slide-body',
    x: 0,
    y: 0,
    width: 0.75,
    height: 0.5,
    zIndex: 1,
  } as const;
  // 25 letters to a line of 810 pixels, and 8 lines in 540.
  expect(maxReadableWordsChars({ canvasSize, nodes: [{ ...box, lineHeight: 1.2 }] })).toBe(180);
  expect(() => maxReadableWordsChars({ canvasSize, nodes: [] })).toThrow('no main words box');
});
