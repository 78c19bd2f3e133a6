/*
 * Narrows the store's catalogue by category, content type and search text. A design must pass all
 * three tests, and 'all' switches off the test of its field. The catalogue's order is kept and the
 * array passed in is not changed.
 */
import type { STORE_CATEGORIES, StoreContentType, StorePreset } from '@cloud/store';

export interface StoreFilters {
  category: (typeof STORE_CATEGORIES)[number] | 'all';
  contentType: StoreContentType | 'all';
}

export const NO_STORE_FILTERS: StoreFilters = { category: 'all', contentType: 'all' };

/**
 * The search text does not count as a filter here.
 */
export const isStoreFiltered = ({ category, contentType }: StoreFilters) =>
  category !== 'all' || contentType !== 'all';

/** The designs of a style and a kind whose name, description or tags hold the text. */
export function filterStorePresets(
  presets: readonly StorePreset[],
  { category, contentType }: StoreFilters,
  searchQuery: string,
): StorePreset[] {
  // A blank query becomes '', which each string includes, so it excludes nothing.
  const query = searchQuery.trim().toLowerCase();

  return presets.filter(
    (preset) =>
      (category === 'all' || preset.category === category) &&
      (contentType === 'all' || preset.contentType === contentType) &&
      [preset.name, preset.description, ...preset.tags].some((text) => text.toLowerCase().includes(query)),
  );
}
