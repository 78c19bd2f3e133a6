/*
 * Checks how import tags and the smart split flag together decide who made a song's slide breaks
 * and whether its labels are trusted.
 */
import { expect, it } from 'vitest';
import { labelsTrusted, wallSource } from './provenance';
import type { SongData } from './song';

// With two import tags the first one decides, so the third song is "machine" despite its pptx tag.
// The split flag outweighs the tag in the last.
it.each([
  { tags: [], split: undefined, walls: 'unknown', trusted: false },
  { tags: ['hymn', 'imported-from-pptx'], split: undefined, walls: 'church', trusted: true },
  {
    tags: ['imported-from-songselect', 'imported-from-pptx'],
    split: undefined,
    walls: 'machine',
    trusted: true,
  },
  { tags: ['imported-from-pptx'], split: true, walls: 'engine', trusted: false },
] as const)('the breaks of a song tagged $tags are of the kind $walls', ({ tags, split, walls, trusted }) => {
  const song: SongData = {
    id: '',
    title: '',
    slides: [],
    metadata: { tags: [...tags] },
    smartSplitApplied: split,
  };

  expect([wallSource(song), labelsTrusted(song)]).toEqual([walls, trusted]);
});
