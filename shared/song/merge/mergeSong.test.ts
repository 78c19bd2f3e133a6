/*
 * Runs mergeSong over a table of refusals, a table of settled merges and then random songs. The
 * small builders below make song bodies that differ in just the member a case is about, and
 * `merge` gives them one fixed context, so minted ids and clash names can be written out in
 * advance. The random test checks two promises that the tables can't cover broadly: changed words
 * survive, and merging a result again leaves it as it is.
 */
import * as fc from 'fast-check';
import { expect, it } from 'vitest';
import type { SongVersion } from '../song';
import { mergeSong } from './mergeSong';
import type { SongBody } from './songBody';
import { sameSlides } from './threeWay';

/**
 * Months count from 0, so 8 is September and the clash name below ends in "Sep 1".
 */
const CONTEXT = { seatName: 'Office Computer', now: new Date(2026, 8, 1, 9) };
/**
 * Rebuilds the stem that mergeVersions mints ids from. Its counter starts at 1, so the first clash
 * gets this stem with "1" after it.
 */
const MINTED = `v-${CONTEXT.now.getTime().toString(36)}-c`;

/**
 * It has no slides of its own: Original's words are the song's own `slides`, which is where the
 * refusal of two edits comes from.
 */
const ORIGINAL: SongVersion = { id: 'original', name: 'Original' };

/**
 * The merge ignores slide ids when it compares, but toEqual does not. Passing an id therefore
 * shows whose slides were taken.
 */
const words = (text: string, id = 's') => [{ id, lines: [text] }];

/**
 * The text defaults to the name, so two versions built with the same name alone are twins whatever
 * their ids.
 */
const version = (id: string, name: string, text = name): SongVersion => ({ id, name, slides: words(text) });

/**
 * Without others the `versions` key is left out altogether, not set to an empty list. `rest` comes
 * last, so it can replace the title or the slides.
 */
const song = (others: SongVersion[], rest: SongBody = {}): SongBody => ({
  title: 'Grace',
  slides: words('amazing'),
  ...(others.length > 0 && { versions: [ORIGINAL, ...others] }),
  ...rest,
});

const merge = (base: SongBody, ours: SongBody, theirs: SongBody) => mergeSong(base, ours, theirs, CONTEXT);

const BAND = version('v', 'Band order');

// The first case is refused although only one side changed: no body has versions or a default, so
// mergeSong stops before it compares anything. In the last, our list has three entries but two
// ids, and readVersions answers null.
it.each<[string, SongBody, SongBody, SongBody]>([
  ['a song without versions', song([]), song([], { title: 'Ours' }), song([])],
  ['two new titles', song([BAND]), song([BAND], { title: 'Ours' }), song([BAND], { title: 'Theirs' })],
  [
    "two edits of Original's words",
    song([BAND]),
    song([BAND], { slides: words('ours') }),
    song([BAND], { slides: words('theirs') }),
  ],
  ['a version listed twice', song([BAND]), song([BAND, BAND]), song([BAND])],
])('refuses %s', (_clash, base, ours, theirs) => {
  expect(merge(base, ours, theirs)).toBeNull();
});

// The columns are base, ours, theirs and the expected song. In the twins case "mine" equals
// "cloud" and is folded into it, so our default "mine" comes out as "cloud". In the last case the
// default "gone" is enough to start a merge, but it names no living version and is dropped.
it.each<[string, SongBody, SongBody, SongBody, SongBody]>([
  [
    'takes a new title from here and a new version from the cloud',
    song([]),
    song([], { title: 'Ours' }),
    song([BAND]),
    song([BAND], { title: 'Ours' }),
  ],
  [
    "keeps the cloud's slide ids under equal words",
    song([BAND]),
    song([BAND], { slides: words('new', 'a') }),
    song([BAND], { slides: words('new', 'b') }),
    song([BAND], { slides: words('new', 'b') }),
  ],
  [
    'combines a new name with new words',
    song([BAND]),
    song([version('v', 'Acoustic', 'Band order')]),
    song([version('v', 'Band order', 'new')]),
    song([version('v', 'Acoustic', 'new')]),
  ],
  [
    'makes two edits of a version two versions',
    song([BAND]),
    song([version('v', 'Band order', 'ours')]),
    song([version('v', 'Band order', 'theirs')]),
    song([
      version('v', 'Band order', 'theirs'),
      {
        id: `${MINTED}1`,
        name: 'Band order (Office Computer, Sep 1)',
        slides: words('ours'),
        madeByClash: true,
      },
    ]),
  ],
  [
    'lets an edit win over a delete, and a delete over nothing',
    song([BAND, version('w', 'W')]),
    song([]),
    song([version('v', 'Band order', 'edited'), version('w', 'W')]),
    song([version('v', 'Band order', 'edited')]),
  ],
  [
    'folds twins that were made on both sides, with the default',
    song([]),
    song([version('mine', 'Short')], { defaultVersionId: 'mine' }),
    song([version('cloud', 'Short')]),
    song([version('cloud', 'Short')], { defaultVersionId: 'cloud' }),
  ],
  [
    "leaves the operator's own twins alone",
    song([version('a', 'Same'), version('b', 'Same')]),
    song([version('a', 'Same'), version('b', 'Same')], { title: 'Ours' }),
    song([version('a', 'Same'), version('b', 'Same')]),
    song([version('a', 'Same'), version('b', 'Same')], { title: 'Ours' }),
  ],
  [
    'falls back to the default that still exists',
    song([BAND, version('w', 'W')], { defaultVersionId: 'v' }),
    song([version('w', 'W')], { defaultVersionId: 'w' }),
    song([BAND, version('w', 'W')], { defaultVersionId: 'v' }),
    song([version('w', 'W')], { defaultVersionId: 'w' }),
  ],
  [
    'writes no list where there never was one',
    song([]),
    song([], { defaultVersionId: 'gone' }),
    song([]),
    song([]),
  ],
])('%s', (_what, base, ours, theirs, merged) => {
  expect(merge(base, ours, theirs)).toEqual(merged);
});

/**
 * The pools are tiny on purpose: with three ids, two names and three texts, twins, clashes and
 * deletes come up often.
 */
const versionArb = fc.record({
  id: fc.constantFrom('a', 'b', 'c'),
  name: fc.constantFrom('One', 'Two'),
  slides: fc.constantFrom('x', 'y', 'z').map((text) => words(text)),
});

/**
 * Ids are unique within a body, since a repeated one would make the merge answer null and the run
 * would check nothing. The default may name a version that the body lacks.
 */
const bodyArb = fc
  .record({
    versions: fc.uniqueArray(versionArb, { selector: ({ id }) => id }),
    defaultVersionId: fc.option(fc.constantFrom('original', 'a', 'b', 'c'), { nil: undefined }),
  })
  .map(({ versions, defaultVersionId }) => song(versions, { defaultVersionId }));

const versionsOf = (body: SongBody | null) => (body?.versions ?? []) as SongVersion[];

it('loses no words that anyone changed, and lands on the same song when its result is merged again', () => {
  fc.assert(
    fc.property(bodyArb, bodyArb, bodyArb, (base, ours, theirs) => {
      const merged = merge(base, ours, theirs);
      // Title and slides are the same on all sides here, so null means that none of the three had
      // versions or a default.
      if (!merged) return;

      // Looks under any version, because a clash or a fold may have moved the words to another id
      // or name.
      const holds = (body: SongBody, slides: SongVersion['slides']) =>
        versionsOf(body).some((each) => sameSlides(each.slides, slides));
      for (const { slides } of [...versionsOf(ours), ...versionsOf(theirs)]) {
        // Words that the base already had may go with a delete. Words new to a side must still be
        // there.
        if (!holds(base, slides)) expect(holds(merged, slides)).toBe(true);
      }

      // The result takes the place of ours against the same base and cloud, as when a merge is
      // repeated. A new id or a moved version would show here.
      expect(merge(base, merged, theirs)).toEqual(merged);
    }),
  );
});
