/*
 * Runs parsed queries against a small store to check order, cursors and limit together.
 */
import { expect, it } from 'vitest';
import { DocumentStore } from '../../state/DocumentStore';
import { runQuery, structuredQuery } from './queries';

it('lists a collection in the order of a field, from a value on', () => {
  const documents = new DocumentStore(Date.now);
  documents.commit({
    'seats/hall/items/a': { order: 10 },
    'seats/hall/items/b': { order: 2 },
    'seats/hall/items/c': { order: 'x' },
    'seats/hall/items/d': {},
    'seats/hall/items/e': { order: 2 },
    'seats/hall/items/a/notes/n': { order: 3 },
    'seats/youth/items/f': { order: 4 },
  });

  const idsOf = (query: object) =>
    runQuery(
      documents,
      'seats/hall',
      structuredQuery.parse({
        from: [{ collectionId: 'items' }],
        orderBy: [{ field: { fieldPath: 'order' } }, { field: { fieldPath: '__name__' } }],
        ...query,
      }),
    ).map(({ path }) => path.at(-1));

  // `b` and `e` tie at 2 and fall back to their paths; 10 follows as a number, and text comes
  // after numbers. `d` lacks the field, and the last two documents lie in other collections.
  expect(idsOf({})).toEqual(['b', 'e', 'a', 'c']);
  expect(idsOf({ startAt: { values: [{ integerValue: '3' }], before: true } })).toEqual(['a', 'c']);
  // An end without `before` includes its value, so `b` and `e` remain before the limit cuts.
  expect(idsOf({ endAt: { values: [{ integerValue: '2' }] }, limit: 1 })).toEqual(['b']);
});
