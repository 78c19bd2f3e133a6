import { BUILT_IN_PRESETS } from '@shared/presets/builtIn/builtInPresets';
import type { CatalogEntry } from '@shared/presets/library/presetMetadata';
import { compareLibraryNames } from '@shared/utils/compareLibraryNames';

/** Names run from A to Z, and dates from the newest. */
const ORDERS = {
  name: (a, b) => compareLibraryNames(a.name, b.name),
  created: (a, b) => (b.createdAt ?? 0) - (a.createdAt ?? 0),
  modified: (a, b) => (b.modifiedAt ?? 0) - (a.modifiedAt ?? 0),
} satisfies Record<string, (a: CatalogEntry, b: CatalogEntry) => number>;

export type PresetSortKey = keyof typeof ORDERS;
export type LibraryFilter = 'all' | 'from-store';

interface LibraryView {
  searchQuery: string;
  sortBy: PresetSortKey;
  filter: LibraryFilter;
}

/** The manager's cards: the built-in presets, then the library's. Stage designs are listed with the screens. */
export function libraryPresetList(
  catalog: readonly CatalogEntry[],
  { searchQuery, sortBy, filter }: LibraryView,
): CatalogEntry[] {
  const own = catalog.filter((entry) => entry.category !== 'confidence').sort(ORDERS[sortBy]);
  const query = searchQuery.trim().toLowerCase();

  const listed: CatalogEntry[] = [...BUILT_IN_PRESETS, ...own];

  return listed.filter(
    (entry) => entry.name.toLowerCase().includes(query) && (filter === 'all' || entry.storeId),
  );
}
