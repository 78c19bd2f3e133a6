/*
 * Checks how the checklist learns what the service has covered: which items are planned at all,
 * how an airing slide moves an item's state, where heard verses are listed, and how the rows of
 * two computers become one. The airing, listing and merging cases start from one bare row and name
 * only the fields that matter to them.
 */
import type { LedgerAddition } from '@shared/serviceLedger/addition';
import type { PlanItemRow } from '@shared/serviceLedger/planItem';
import { timelineOf } from '@shared/timeline/testing/timelineOf';
import { expect, test } from 'vitest';
import { afterAiring } from './airing';
import { buildChecklistRows } from './checklistRows';
import { mergeChecklistEntry } from './mergeChecklistEntry';
import { planItemOf } from './servicePlan';

const row = (fields: Partial<PlanItemRow> = {}): PlanItemRow => ({
  itemId: 'G',
  groupId: 'G',
  sectionScope: null,
  state: 'PENDING',
  firstActiveWallMs: null,
  lastActiveWallMs: null,
  coverage: null,
  ...fields,
});

test('a song is ticked in part and then whole, and in part again once it has grown', () => {
  let song = row();
  // Each call airs onto the row that the last one left, so the order of the expectations matters.
  const air = (slideId: string, childIds: string[]) => {
    song = afterAiring(song, slideId, childIds);
    return song.state;
  };

  expect(air('a', ['a', 'b'])).toBe('PARTIAL');
  expect(air('b', ['a', 'b'])).toBe('DONE');
  // Airing b again adds nothing: a and b are now two of three, so the whole tick falls back to a
  // partial one.
  expect(air('b', ['a', 'b', 'c'])).toBe('PARTIAL');
  expect(air('c', ['a', 'b', 'c'])).toBe('DONE');
  expect(song).toMatchObject({ setBy: 'auto', airedChildIds: ['a', 'b', 'c'] });
});

// Each case airs the item's only slide, which would turn a row that nobody has claimed to DONE.
test.each<[string, Partial<PlanItemRow>]>([
  ['the operator marked', { state: 'PENDING', setBy: 'user' }],
  ['the song follower has begun', { state: 'ACTIVE', setBy: 'follower' }],
])('an item that %s keeps its state, and notes the slide', (_who, fields) => {
  expect(afterAiring(row(fields), 'a', ['a'])).toMatchObject({ ...fields, airedChildIds: ['a'] });
});

test('songs and Bible passages are ticked, and nothing else', () => {
  const timeline = timelineOf('title[t,v] deck[s] psalm photo', {
    slides: {
      t: { kind: 'songTitle' },
      v: { kind: 'songLyrics', metadata: { sectionLabel: 'Verse 1' } },
      psalm: { kind: 'verse' },
      photo: { kind: 'media' },
    },
    groups: { title: { kind: 'SONG' }, deck: { kind: 'SERMON' } },
  });
  const planned = timeline.timelineOrder.map((id) => {
    const item = timeline.groups.get(id) ?? timeline.slides.get(id);
    return item && planItemOf(item, timeline.slides);
  });

  // The song's scope comes from v, as its title slide has no label. The sermon and the photo give
  // null.
  expect(planned).toEqual([
    { kind: 'song', itemId: 'title', groupId: 'title', sectionScope: 'Verse 1' },
    null,
    { kind: 'speech', itemId: 'psalm', groupId: null, sectionScope: null },
    null,
  ]);
});

test('a verse that was heard stands after the item during which it was, unless the service holds it', () => {
  const heard = (id: string, wallMs: number, fields: Partial<LedgerAddition>) => ({
    id,
    wallMs,
    payload: { id, kind: 'flat', ...fields } as LedgerAddition,
  });
  // `end` has no ledger row, so it counts as begun at infinity and no verse can follow it. 150
  // lies between the song's 100 and the psalm's 200 and goes after the song; 50 precedes both and
  // leads the list.
  const rows = buildChecklistRows({
    timeline: timelineOf('song psalm end', { slides: { psalm: { kind: 'passage', ref: 'Psalm 23:1-3' } } }),
    ledgerRows: new Map([
      ['song', row({ firstActiveWallMs: 100 })],
      ['psalm', row({ firstActiveWallMs: 200 })],
    ]),
    history: [],
    additions: [
      heard('late', 250, { book: 'Romans', chapter: 8 }),
      heard('later than song', 150, { book: 'John', chapter: 3, verseStart: 16, verseEnd: 16 }),
      heard('before all', 50, { book: 'Jude', chapter: 1, verseStart: 3, verseEnd: 5 }),
      heard('planned', 210, { book: 'Psalms', chapter: 23, verseStart: 3, verseEnd: 4 }),
      heard('in the service', 210, { slideId: 'end' }),
      heard('a slide that has gone', 220, { slideId: 'gone' }),
      heard('nameless', 230, {}),
    ],
  });

  // Three of the seven are left out: Psalm 23:3-4 shares verse 3 with the planned 23:1-3, `end` is
  // a slide of the timeline, and the nameless one has nothing to show.
  expect(rows.map((each) => (each.kind === 'restoredAddition' ? each.reference : each.key))).toEqual([
    'Jude 1:3-5',
    'song',
    'John 3:16',
    'psalm',
    'Slide',
    'Romans 8',
    'end',
  ]);
});

// The first case is won by rank, follower over auto, before times are compared. In the third the
// ranks are equal, so time 2 beats 1, and the states differ, so the cloud's null coverage replaces
// 0.5. In the last, the local ACTIVE holds even against the operator, yet b still joins the aired
// slides.
test.each<[string, Partial<PlanItemRow>, Partial<PlanItemRow>, Partial<PlanItemRow>]>([
  [
    "the follower's later state beats an automatic one",
    { state: 'PARTIAL', setBy: 'auto', lastActiveWallMs: 1, airedChildIds: ['a'] },
    { state: 'DONE', setBy: 'follower', lastActiveWallMs: 2, airedChildIds: ['b', 'a'] },
    { state: 'DONE', setBy: 'follower', lastActiveWallMs: 2, airedChildIds: ['a', 'b'] },
  ],
  [
    "the operator's state stays",
    { state: 'PENDING', setBy: 'user', lastActiveWallMs: 1 },
    { state: 'DONE', setBy: 'auto', lastActiveWallMs: 2 },
    { state: 'PENDING', setBy: 'user' },
  ],
  [
    'the later of two operators wins',
    { state: 'DONE', setBy: 'user', lastActiveWallMs: 1, coverage: 0.5 },
    { state: 'PENDING', setBy: 'user', lastActiveWallMs: 2 },
    { state: 'PENDING', setBy: 'user', coverage: null },
  ],
  [
    'what is on the screens here stays',
    { state: 'ACTIVE', setBy: 'follower' },
    { state: 'DONE', setBy: 'user', lastActiveWallMs: 2, airedChildIds: ['b'] },
    { state: 'ACTIVE', setBy: 'follower', airedChildIds: ['b'] },
  ],
])('of two computers, %s', (_rule, local, cloud, merged) => {
  expect(mergeChecklistEntry(row(local), row(cloud))).toMatchObject(merged);
});
