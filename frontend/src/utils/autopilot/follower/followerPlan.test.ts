/*
 * Checks the path from timeline to relay in two halves: the numbering of a song's parts, on bare
 * sections and texts, and then the plan and the context made from it, on a small service.
 */
import { timelineOf } from '@shared/timeline/testing/timelineOf';
import { expect, test } from 'vitest';
import { computeDeckBlockIds } from './deckBlocks';
import { buildFollowerPlan, followerContextOf } from './followerPlan';

const deck = (sketch: string) =>
  sketch.split(' ').map((slide) => {
    const [section, text = ''] = slide.split(':');
    return { section: section || null, text };
  });

// In '01122', x starts no repeat and gets round 0, then the pair a b comes twice, as rounds 1 and
// 2. A single repeated slide has a period of 1, which opens no round.
test.each([
  ['sections', 'v1:a v1:b ch:c', '001'],
  ['a chorus sung twice in a row', 'ch:a ch:b ch:a ch:b v2:c', '00112'],
  ['one slide that repeats itself', 'ch:a ch:a ch:a', '000'],
  ['a line ahead of the repeat', 'br:x br:a br:b br:a br:b', '01122'],
  ['slides without a section', ':a :b v1:c :a', '0012'],
])('the parts of a song are numbered: %s', (_what, slides, expected) => {
  expect(computeDeckBlockIds(deck(slides)).join('')).toBe(expected);
});

test('the relay gets the songs in their order, with decks and the runs of their words', () => {
  const lyrics = (content: string) => ({ kind: 'songLyrics', content }) as const;
  const timeline = timelineOf('notices song[title,a,b] psalm short', {
    slides: {
      title: { kind: 'songTitle', title: 'Amazing Grace' },
      a: lyrics('Amazing grace\nhow sweet'),
      b: lyrics("I once was lost, I'm found"),
      psalm: { kind: 'verse', ref: 'Psalm 23:1' },
      short: lyrics('Amen'),
    },
    groups: { song: { kind: 'SONG' } },
  });
  const plan = buildFollowerPlan(timeline);

  // Three lines of lyrics at 5 seconds each make 15, and the song starts at its first lyrics, not
  // its title.
  expect(plan).toMatchObject([
    { itemId: 'song', startKey: 'child:song:a', expectedSeconds: 15 },
    { itemId: 'psalm', startKey: null },
    { itemId: 'short', startKey: 'slide:short' },
  ]);
  // One word is too short for a trigram, and a deck of one slide is not sent.
  expect(followerContextOf(plan)).toMatchObject({
    items: [
      { idx: 0, kind: 'song', songId: 'song' },
      { idx: 1, kind: 'speech', songId: null },
      { idx: 2, songId: 'short', trigrams: [] },
    ],
    decks: [{ songId: 'song', slides: [{ slideKey: 'child:song:a', blockId: 0 }, { blockId: 0 }] }],
  });
  // A line runs on into the next slide.
  expect(followerContextOf(plan).items[0]?.trigrams).toContain('how sweet i');
});
