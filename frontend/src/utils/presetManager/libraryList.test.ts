/*
 * Checks the order of the preset cards: where the built-in ones stand, how each sort key compares,
 * and what a search leaves.
 */
import { BUILT_IN_PRESETS } from '@shared/presets/builtIn/builtInPresets';
import type { CatalogEntry } from '@shared/presets/library/presetMetadata';
import { expect, it } from 'vitest';
import { libraryPresetList, type PresetSortKey, type SortDirection } from './libraryList';

/**
 * "stage" must never be listed, although its name matches the search, because its category is
 * "confidence".
 */
const CATALOG: CatalogEntry[] = [
  { id: 'first', name: 'Look 10', type: 'song', lastUsed: 5 },
  { id: 'twin', name: 'Look 10', type: 'slide' },
  { id: 'short', name: 'look 9', type: 'verse', lastUsed: 9 },
  { id: 'stage', name: 'Look 1', type: 'confidence', category: 'confidence' },
];

it.each<[PresetSortKey, SortDirection, string | undefined]>([
  ['modified', 'desc', 'new'],
  ['modified', 'asc', BUILT_IN_PRESETS[0]?.id],
  ['name', 'asc', BUILT_IN_PRESETS[0]?.id],
])('begins by %s, %s, with %s', (sortBy, sortDirection, first) => {
  // Built-in presets follow the library's own only when dates run from the newest, so "new" leads
  // just in the first case.
  const catalog: CatalogEntry[] = [
    { id: 'old', name: 'A', type: 'song', modifiedAt: 1 },
    { id: 'new', name: 'B', type: 'song', modifiedAt: 2 },
  ];
  const [card] = libraryPresetList(catalog, { searchQuery: '', sortBy, sortDirection, filter: 'all' });
  expect(card?.id).toBe(first);
});

// By name, 9 comes before 10, and the twins stay in catalog order both ways. A missing `lastUsed`
// counts as 0, which puts "twin" last.
it.each<[PresetSortKey, SortDirection, string]>([
  ['name', 'asc', 'short first twin'],
  ['name', 'desc', 'first twin short'],
  ['lastUsed', 'desc', 'short first twin'],
  ['type', 'asc', 'twin first short'],
])('lists what a search finds by %s, %s', (sortBy, sortDirection, ids) => {
  const listed = libraryPresetList(CATALOG, { searchQuery: 'LOOK', sortBy, sortDirection, filter: 'all' });
  expect(listed.map(({ id }) => id).join(' ')).toBe(ids);
});
