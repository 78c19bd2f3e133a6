/*
 * Holds the service record to ids, kinds, titles and references, so that no lyric or verse text
 * can slip in. The first tests run entries and snapshots, mostly variations on the shared samples,
 * through the guards. The later ones parse argument lists against the bridge channels' schemas and
 * look at the wording of a refusal too.
 */
import { expect, test } from 'vitest';
import { serviceRecordChannels } from '../bridge/serviceRecord';
import { isValidAiredEntry, isValidTimelineSnapshot } from './serviceRecord';

const entry = { at: 1, slideId: 'a1', groupId: null, kind: 'songLyrics' };
const verse = { ...entry, kind: 'verse', ref: 'John 3:16' };
const item = { id: 'g', kind: 'song', title: null, slideCount: 3 };

// A missing group must be stated: `groupId` may be null but not absent. Verse fields need both a
// scripture kind and a `ref`.
test.each<[string, boolean, object]>([
  ['a lyric slide', true, entry],
  ['any text', false, { ...entry, text: 'Amazing grace' }],
  ['no word on the group', false, { at: 1, slideId: 'a1', kind: 'slide' }],
  ['a reference on a lyric slide', false, { ...verse, kind: 'songLyrics' }],
  ['a verse', true, verse],
  [
    'a verse with its translation',
    true,
    { ...verse, version: 'KJV', translationSource: 'local', licensed: false },
  ],
  ['a translation without a reference', false, { ...entry, kind: 'verse', version: 'KJV' }],
  ['an unknown source', false, { ...verse, translationSource: 'cloud' }],
  ['an old slide id', true, { ...entry, slideId: 'slide-17:2.b_c' }],
  ['words in the place of an id', false, { ...entry, slideId: 'how sweet the sound' }],
])('an aired entry with %s: %s', (_case, isValid, value) => {
  expect(isValidAiredEntry(value)).toBe(isValid);
});

// Once the digits begin, the only letters allowed are one from a to c and a translation in
// capitals, so "John 3:16 For God" fails at "or".
test.each([
  ['Psalm 23', true],
  ['1 John 4:8-10', true],
  ['Song of Solomon 2:1–3, 7', true],
  ['Juan 3:16-4:2 (RVR1960)', true],
  ['约翰福音 3:16', true],
  ['For God so loved the world', false],
  ['John 3:16 For God so loved the world', false],
  ['And they were 3 who came and sang with one voice 12', false],
])('%s as a reference: %s', (ref, isValid) => {
  expect(isValidAiredEntry({ ...verse, ref })).toBe(isValid);
});

test('a running order says no more than ids, kinds and titles', () => {
  const snapshotOf = (changes: object) => ({ takenAt: 1, items: [{ ...item, ...changes }] });

  expect(isValidTimelineSnapshot(snapshotOf({}))).toBe(true);
  // `title` may be null but not undefined, and an unlisted field is refused even when it is empty.
  for (const changes of [{ title: undefined }, { slideCount: 1.5 }, { slideCount: -1 }, { lyrics: '' }]) {
    expect(isValidTimelineSnapshot(snapshotOf(changes))).toBe(false);
  }
});

test.each([
  ['open', 'Invalid service record open request', [{ at: 1, team: 'a' }]],
  ['append', 'Invalid aired entry', [{ entry, uncheckedAiring: 'yes' }]],
  ['flush', 'Invalid service record flush request', [{ snapshot: null }]],
  ['finalize', 'Invalid service record finalize request', [{ endedAt: 1, endReason: 'crash' }]],
  ['list', 'Invalid service record list request', [{ limit: 201 }]],
] as const)('a bad "%s" request is refused in words that quote nothing', (channel, refusal, args) => {
  // `toMatchObject` also compares array lengths, so this message must be the only issue, with no
  // second one beside it.
  expect(serviceRecordChannels[channel].args.safeParse(args).error?.issues).toMatchObject([
    { code: 'custom', message: refusal },
  ]);
});

test('a flush and a list need no request', () => {
  for (const { args } of [serviceRecordChannels.flush, serviceRecordChannels.list]) {
    expect([args.safeParse([]).success, args.safeParse([null]).success]).toEqual([true, true]);
  }
});
