/*
 * Pins the canonical bodies of songs, presets and decks, down to the exact text and hash of one
 * song. Decks make a round trip: one is written without its withheld words, altered as a second
 * computer would, and refilled from the local deck. The last test compares songs by what they say.
 */
import { expect, it } from 'vitest';
import { canonicalizeLibraryItem } from './canonicalizeLibraryItem';
import { restoreWithheldText } from './restoreWithheldText';
import { isSameLibraryContent } from './sameLibraryContent';

it('writes a song without what belongs to one computer, and hashes it as other tools do', () => {
  const song = {
    id: 'made-here',
    title: 'Grüße',
    hidden: false,
    bandFollowsOrder: true,
    metadata: { createdAt: 1, updatedAt: 2, tags: ['hymn'] },
    defaultBackground: { relPath: 'media/x.jpg', loopVideo: true },
    slides: [{ id: 'a', lines: ['Amazing grace'], labelUnsure: false, sectionNumber: '1' }],
    versions: [{ id: 'original', name: 'Original', bandFollowsOrder: true }],
    keepBothWith: [],
  };

  const { body, contentHash, byteSize } = canonicalizeLibraryItem('song', song);

  // Left out are the clocks, the empty `keepBothWith`, both false flags, the `sectionNumber` that
  // is a string, the unlisted `bandFollowsOrder`, and the background, which has no `mediaId`.
  expect(body).toBe(
    '{"id":"made-here","metadata":{"tags":["hymn"]},"slides":[{"id":"a","lines":["Amazing grace"]}],"title":"Grüße","versions":[{"id":"original","name":"Original"}]}',
  );
  // printf %s "$body" | sha256sum
  expect(contentHash).toBe('197c09d3626b9d5b5250160b1bec526b19a22962971c4966a81e255bfdf9895e');
  // The ü and the ß count as one each in `length` but take two bytes each in UTF-8, hence the 2.
  expect(byteSize).toBe(body.length + 2);
});

it.each([
  ['song', { slides: [{ lines: ['a', 1] }] }, 'expected a string at "slides[0].lines[1]"'],
  ['song', { versions: [{ id: 'v' }] }, 'expected a string at "versions[0].name"'],
  ['song', { slides: [null] }, 'expected an object at "slides[0]"'],
  ['preset', { nodes: [{ x: Number.NaN }] }, 'non-finite number at "nodes[0].x"'],
  ['slide', null, 'expected an object at "<root>"'],
] as const)('refuses a %s whose entries cannot be left out: %j', (kind, data, message) => {
  // `toThrow` looks for the message as a substring, so the prefix can be left off. The NaN passes
  // `canonicalizePresetDocument` and is refused only when the body is serialized.
  expect(() => canonicalizeLibraryItem(kind, data)).toThrow(message);
});

it("keeps a preset's design and drops clocks and paths at any depth", () => {
  const { body } = canonicalizeLibraryItem('preset', {
    id: 'blue',
    name: 'Blue',
    theme: {},
    modifiedAt: 'now',
    nodes: [{ id: 'n', fill: { relPath: 'a.png', mediaId: 'm' } }],
  });
  // `id` is no synced key but is added by `canonicalForm`; `theme` is not listed and falls out.
  // Keys are written in sorted order, so `fill` comes before `id`.
  expect(body).toBe('{"id":"blue","name":"Blue","nodes":[{"fill":{"mediaId":"m"},"id":"n"}]}');
});

/**
 * An empty text empties `fetchedAt` too, so equal hashes below also show that the date of a
 * withheld verse does not count.
 */
const verse = (text: string, version: string) => ({
  type: 'scripture',
  reference: 'John 3:16',
  version,
  text,
  fetchedAt: text && '2026-01-01',
  translationSource: 'online',
});

/**
 * The same words stand in `text`, `body`, `contentDocument` and `payload`, so withholding them
 * from the elements alone would still send them.
 */
const section = (id: string, elements: unknown[], text: string, metadata = {}) => ({
  id,
  text,
  body: text,
  metadata: {
    ...metadata,
    elements,
    contentDocument: { sourceSlideId: id, primaryText: text },
    payload: { type: 'slide', fields: [{ role: 'slide-body', text }] },
  },
});

const deckOf = (...slides: unknown[]) => ({ id: 'd', title: 'Sermon', content: 'all of it', slides });

it('withholds licensed and kept words, and has the same hash where they are missing', () => {
  const note = { type: 'body', text: 'My note' };
  // One section for each case: the first mixes a note with a verse that is withheld, the second is
  // kept here whole, and the third has a verse that may travel.
  const held = deckOf(
    section('a', [note, verse('For God so loved', 'NIV')], 'My note For God so loved'),
    section('b', [{ type: 'quote', text: 'Imported' }], 'Imported', { keepOnThisComputer: true }),
    section('c', [verse('For God so loved the world', 'KJV')], 'For God so loved the world'),
  );
  const bare = deckOf(
    section('a', [note, verse('', 'NIV')], ''),
    section('b', [{ type: 'quote', text: '' }], '', { keepOnThisComputer: true }),
    section('c', [verse('For God so loved the world', 'KJV')], 'For God so loved the world'),
  );

  const sent = canonicalizeLibraryItem('slide', held);
  expect(canonicalizeLibraryItem('slide', bare).contentHash).toBe(sent.contentHash);
  expect(sent.hasOmittedScripture).toBe(true);
  expect(sent.body).toContain('My note');
  expect(sent.body).toContain('loved the world');
  // The closing quote in the pattern matters: it matches the withheld verse, which ends at
  // "loved", and not the one that goes on with "the world".
  expect(sent.body).not.toMatch(/so loved"|Imported|all of it/);

  // The second computer gave the deck a new title, a new order and a new note beside the verse.
  const [a, b, c] = JSON.parse(sent.body).slides;
  a.metadata.elements[0].text = 'Their note';
  // The new order and the changed note rule out pairing by place, so the sections must be found by
  // id.
  const pulled = canonicalizeLibraryItem('slide', { title: 'New', slides: [c, b, a] });
  const restored = restoreWithheldText('slide', pulled.body, held);

  expect(canonicalizeLibraryItem('slide', JSON.parse(restored)).contentHash).toBe(pulled.contentHash);
  // The second section is refilled whole, its `text` included, because its elements are unchanged.
  // The first has a new note, so only its verse is put back.
  expect(JSON.parse(restored).slides).toMatchObject([
    { id: 'c' },
    { id: 'b', text: 'Imported', metadata: { elements: [{ text: 'Imported' }] } },
    { id: 'a', metadata: { elements: [{ text: 'Their note' }, { text: 'For God so loved' }] } },
  ]);
});

it('takes two imports of one song for the same, and an edit for none', () => {
  const songOf = (id: string, line: string) => ({ title: 'Grace', slides: [{ id, lines: [line] }] });
  // Only the slide id differs in this pair, and it is removed before hashing. In the next pair the
  // ids agree and the line decides.
  expect(isSameLibraryContent('song', songOf('a', 'x'), songOf('b', 'x'))).toBe(true);
  expect(isSameLibraryContent('song', songOf('a', 'x'), songOf('a', 'y'))).toBe(false);
});
