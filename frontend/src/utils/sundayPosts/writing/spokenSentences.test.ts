/*
 * Checks the steps that turn heard speech into sentences fit to quote. Chunks are joined and cut
 * into whole sentences, and the shape check is run on the first one found. Cleaning, scripture
 * references and point markers are tested apart, on plain strings.
 */
import { expect, it, test } from 'vitest';
import { holdsScriptureReference } from './citedReferences';
import {
  cleanSpokenSentence,
  holdsBottomLineMarker,
  isOnlyBottomLineMarker,
  quoteShapeProblem,
  wholeSentences,
} from './spokenSentences';

it('cuts a run into its whole sentences, each with its time and how well it was heard', () => {
  const dropped: string[] = [];
  // Joined, the chunks hold two false endings: the full stop of "Dr." and an ellipsis followed by
  // a small letter. The empty chunk is left out before joining, so its 0.1 lowers no sentence.
  const run = {
    startsClean: false,
    chunks: [
      { text: ' the end of one. Dr. Lee said', confidence: 0.9, atMs: 1 },
      { text: 'hope holds... even now. ', confidence: 0.6, atMs: 2 },
      { text: '', confidence: 0.1, atMs: 3 },
      { text: 'Amen! And then we', confidence: 0.95, atMs: 4 },
    ],
  };

  // The first sentence spans chunks of 0.9 and 0.6, so the weaker one marks it as low, and its
  // time is that of the earlier chunk.
  expect(wholeSentences(run, (reason) => dropped.push(reason))).toEqual([
    { text: 'Dr. Lee said hope holds... even now.', lowConfidence: true, atMs: 1 },
    { text: 'Amen!', lowConfidence: false, atMs: 4 },
  ]);
  // One drop is the unfinished "And then we", the other is "the end of one.", dropped because the
  // run does not start clean.
  expect(dropped).toEqual(['not_whole_sentence', 'not_whole_sentence']);
});

// The space put between joined chunks must vanish in Chinese and Japanese, but in Thai it is the
// sentence end, so the second Thai piece is left over and dropped.
it.each([
  [
    '神的恩典',
    '夠你用的。祂的能力在你的軟弱上顯得完全。',
    ['神的恩典夠你用的。', '祂的能力在你的軟弱上顯得完全。'],
  ],
  ['神の恵みは', 'あなたに十分です。アーメン！', ['神の恵みはあなたに十分です。', 'アーメン！']],
  ['พระคุณของพระเจ้าเพียงพอสำหรับคุณ', 'และในวันนี้', ['พระคุณของพระเจ้าเพียงพอสำหรับคุณ']],
])('finds the sentences of a script without spaces: %s', (first, second, sentences) => {
  const chunks = [first, second].map((text) => ({ text, confidence: 0.9, atMs: 1 }));
  const found = wholeSentences({ startsClean: true, chunks }, () => {}).map(({ text }) => text);
  expect(found).toEqual(sentences);
  expect(quoteShapeProblem(found[0] ?? '')).toBeNull();
});

// A removed filler hands on its full stop, so "holds, uh." gives "holds." A repeat stays if it
// holds a word like "holy" or is said three times.
it.each([
  ['Um, hope holds.', 'Hope holds.'],
  ['Hope holds, uh.', 'Hope holds.'],
  ['Hope, um, holds.', 'Hope, holds.'],
  ['We we go to the the house.', 'We go to the house.'],
  ['If we go if we go, we find it.', 'If we go, we find it.'],
  ['Holy, holy is he.', 'Holy, holy is he.'],
  ['Run run run to him.', 'Run run run to him.'],
])('cleans "%s"', (spoken, clean) => expect(cleanSpokenSentence(spoken)).toBe(clean));

test.each([
  ['As John 3:16 says', true],
  ['Open Psalm 23 with me', true],
  ['In chapter three he says', true],
  ['We saw 3 people', false],
  ['Act 2 of the play', false],
  ['In 2020 we closed', false],
])('"%s" cites scripture: %s', (text, isCited) => expect(holdsScriptureReference(text)).toBe(isCited));

// Without its marker the first sentence keeps four words, just enough to be a point; the last
// keeps only "Church".
test('a marker announces a point, and alone is none', () => {
  expect(holdsBottomLineMarker("Here's the point: hope holds us all.")).toBe(true);
  expect(isOnlyBottomLineMarker("Here's the point: hope holds us all.")).toBe(false);
  expect(isOnlyBottomLineMarker("Church, don't miss this.")).toBe(true);
});
