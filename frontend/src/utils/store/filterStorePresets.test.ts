/*
 * Runs the store filter over a small catalogue parsed by the real schema, and compares the ids
 * found, in catalogue order.
 */
import { storeCatalogSchema } from '@cloud/store';
import { expect, test } from 'vitest';
import { filterStorePresets, NO_STORE_FILTERS } from './filterStorePresets';

/**
 * 'hologram' is not a known content type, so no row finds that entry, not even the one with an
 * empty query. 'embers' names no category and is found under 'modern'.
 */
const presets = storeCatalogSchema.parse([
  { id: 'linen', name: 'Linen', contentType: 'song', category: 'light', tags: ['Daylight'] },
  { id: 'embers', name: 'Embers', contentType: 'verse', description: 'Slow light' },
  { id: 'hologram', name: 'Hologram', contentType: 'hologram' },
]);

test.each([
  ['', {}, ['linen', 'embers']],
  [' LIGHT', {}, ['linen', 'embers']],
  ['linen', { contentType: 'verse' }, []],
  ['', { category: 'light', contentType: 'song' }, ['linen']],
  ['', { category: 'modern' }, ['embers']],
] as const)('"%s" with %o finds %o', (query, filters, ids) => {
  const found = filterStorePresets(presets, { ...NO_STORE_FILTERS, ...filters }, query);
  expect(found.map(({ id }) => id)).toEqual(ids);
});
