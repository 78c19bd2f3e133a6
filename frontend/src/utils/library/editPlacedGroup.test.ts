/*
 * Runs one table of library edits against differing copies of the same hymn in a service. Each row
 * builds three groups: the service's own, the library's before the edit and the library's after
 * it. The result is then checked for its texts, for whether the service held something back, and
 * for how many slides kept their ids.
 */
import type { SlideV3 } from '@shared/timeline/slide';
import { expect, it } from 'vitest';
import { newGroup } from '@/utils/timeline/groups/groupRecords';
import { editPlacedGroup, type PlacedGroup } from './editPlacedGroup';

const GRACE = 'Amazing grase, how sweet\nThat saved a wretch like me';
const CHAINS = 'My chains are gone';
const PROMISE = 'The Lord has promised good\nHis word my hope secures';
const [GRACE_RIGHT, CHAINS_RIGHT] = [GRACE.replace('grase', 'grace'), `${CHAINS}!`];
const NEW = 'When we have been there ten thousand years';
/**
 * The chorus comes twice, so equal texts have to be matched by more than their words.
 */
const HYMN = [GRACE, CHAINS, PROMISE, CHAINS];

/**
 * Fresh ids on each call mean that the service never shares one with the library, so an id found
 * again later proves that a slide was kept. The title is the same throughout, which leaves the
 * slides as the only difference.
 */
function songOf(texts: readonly string[]): PlacedGroup {
  const children = texts.map<SlideV3>((content) => ({
    id: crypto.randomUUID(),
    kind: 'songLyrics',
    presetId: 'SONG',
    content,
    payload: { type: 'song', layout: 'lyrics', fields: [{ role: 'song-lyrics', text: content }] },
  }));
  return { group: newGroup('SONG', 'Hymn', { childIds: children.map(({ id }) => id) }), children };
}

// A row without `gives` expects no new group at all. `keepsOwn` is true where the library changed
// a slide that has other words in the service, or where a new verse finds no place because the
// service's order differs. Other words alone don't set it: in the fourth row the library left that
// verse as it was.
it.each<{ edit: string; service: string[]; after: string[]; gives?: string[]; keepsOwn?: boolean }>([
  {
    edit: 'a typo, where a verse was removed',
    service: [GRACE, CHAINS, CHAINS],
    after: [GRACE_RIGHT, CHAINS, PROMISE, CHAINS],
    gives: [GRACE_RIGHT, CHAINS, CHAINS],
  },
  {
    edit: 'a typo in the verse that was removed',
    service: [CHAINS, PROMISE, CHAINS],
    after: [GRACE_RIGHT, CHAINS, PROMISE, CHAINS],
  },
  {
    edit: 'typos and a new verse, where one slide has other words',
    service: ['Amazing love, how sweet', CHAINS, PROMISE, CHAINS],
    after: [GRACE_RIGHT, CHAINS_RIGHT, NEW, PROMISE, CHAINS_RIGHT],
    gives: ['Amazing love, how sweet', CHAINS_RIGHT, NEW, PROMISE, CHAINS_RIGHT],
    keepsOwn: true,
  },
  {
    edit: 'a typo beside a slide with other words',
    service: [GRACE, CHAINS, 'The Lord has promised rest\nHis word my hope secures', CHAINS],
    after: [GRACE_RIGHT, CHAINS, PROMISE, CHAINS],
    gives: [GRACE_RIGHT, CHAINS, 'The Lord has promised rest\nHis word my hope secures', CHAINS],
  },
  {
    edit: 'a typo and a new verse, where the order is another',
    service: [CHAINS, GRACE, CHAINS, PROMISE],
    after: [GRACE_RIGHT, CHAINS, PROMISE, CHAINS, NEW],
    gives: [CHAINS, GRACE_RIGHT, CHAINS, PROMISE],
    keepsOwn: true,
  },
  {
    edit: 'each verse cut in two and corrected, where one was removed and the order is another',
    service: [CHAINS, GRACE],
    after: [
      ...GRACE.split('\n'),
      CHAINS,
      'The Lord has promised good',
      'His word my hope sekures',
      CHAINS,
    ].map((text) => text.replace('wretch like', 'wretch as')),
    gives: [CHAINS, 'Amazing grase, how sweet', 'That saved a wretch as me'],
  },
  {
    edit: 'two verses that an undo in the service has brought back already',
    service: [NEW, GRACE, CHAINS, PROMISE, CHAINS, CHAINS],
    after: [NEW, ...HYMN, CHAINS],
    gives: [NEW, GRACE, CHAINS, PROMISE, CHAINS, CHAINS],
  },
  {
    edit: 'another order and a verse less',
    service: HYMN,
    after: [PROMISE, CHAINS, CHAINS],
    gives: [PROMISE, CHAINS, CHAINS],
  },
])('brings into the service: $edit', ({ service, after, gives, keepsOwn = false }) => {
  const given = songOf(service);
  // Without `keyOf`, slides are paired by how alike their texts are, which is what lets a
  // corrected typo find its old slide.
  const edited = editPlacedGroup(given, songOf(HYMN), songOf(after), {
    textOf: (slide) => slide.content ?? '',
  });

  expect(edited.placed?.children.map((slide) => slide.content)).toEqual(gives);
  expect(edited.keepsOwn).toBe(keepsOwn);
  const kept = edited.placed?.children.filter(({ id }) => given.group.childIds.includes(id)) ?? [];
  // Added slides bring ids of their own and dropped ones take theirs along, so the smaller count
  // must survive. Four slides that become five keep 4, and four that become three keep 3.
  expect(kept).toHaveLength(gives ? Math.min(service.length, gives.length) : 0);
});
