import { BUILT_IN_PRESETS } from '@shared/presets/builtIn/builtInPresets';
import type { CatalogEntry } from '@shared/presets/library/presetMetadata';
import { compareLibraryNames } from '@shared/utils/compareLibraryNames';

const ASCENDING = {
  name: (a, b) => compareLibraryNames(a.name, b.name),
  created: (a, b) => (a.createdAt ?? 0) - (b.createdAt ?? 0),
  modified: (a, b) => (a.modifiedAt ?? 0) - (b.modifiedAt ?? 0),
  lastUsed: (a, b) => (a.lastUsed ?? 0) - (b.lastUsed ?? 0),
  type: (a, b) => a.type.localeCompare(b.type),
} satisfies Record<string, (a: CatalogEntry, b: CatalogEntry) => number>;

export type PresetSortKey = keyof typeof ASCENDING;
export type SortDirection = 'asc' | 'desc';
export type LibraryFilter = 'all' | 'from-store';

interface LibraryView {
  searchQuery: string;
  sortBy: PresetSortKey;
  sortDirection: SortDirection;
  filter: LibraryFilter;
}

/** Words run from A to Z, and dates from the newest. */
export const defaultDirectionOf = (key: PresetSortKey): SortDirection =>
  key === 'name' || key === 'type' ? 'asc' : 'desc';

/** Stage designs are listed with the screens. */
export const isListedPreset = (entry: CatalogEntry): boolean => entry.category !== 'confidence';

/**
 * The manager's cards: the built-in presets, then the library's. By date the newest comes first of all, and the
 * built-in ones have none. Equals keep their order in both directions.
 */
export function libraryPresetList(
  catalog: readonly CatalogEntry[],
  { searchQuery, sortBy, sortDirection, filter }: LibraryView,
): CatalogEntry[] {
  const sign = sortDirection === 'asc' ? 1 : -1;
  const own = catalog.filter(isListedPreset).sort((a, b) => sign * ASCENDING[sortBy](a, b));
  const isNewestFirst = sortDirection === 'desc' && defaultDirectionOf(sortBy) === 'desc';
  const listed: CatalogEntry[] = isNewestFirst
    ? [...own, ...BUILT_IN_PRESETS]
    : [...BUILT_IN_PRESETS, ...own];
  const query = searchQuery.trim().toLowerCase();

  return listed.filter(
    (entry) => entry.name.toLowerCase().includes(query) && (filter === 'all' || entry.storeId),
  );
}
