/*
 * Checks which presets the picker lists and in what order, with and without a search.
 */
import type { CatalogEntry } from '@shared/presets/library/presetMetadata';
import { expect, it } from 'vitest';
import { listPickerPresets } from './pickerListing';

/**
 * 'Blue verse' and 'Blue stage' both match "blue" but must stay out, the first for its type and
 * the second for its category.
 */
const CATALOG: CatalogEntry[] = [
  ...['Night Blue', 'Blue Night', 'Amber', 'Blue'].map((name) => ({ id: name, name, type: 'song' as const })),
  { id: 'verse', name: 'Blue verse', type: 'verse' },
  { id: 'stage', name: 'Blue stage', type: 'song', category: 'confidence' },
];

// Without a query the built-in preset leads and the rest go by name. For "blue" the exact name
// comes first, then the name that starts with it, then the one that only contains it.
it.each([
  ['', ['builtin-song', 'Amber', 'Blue', 'Blue Night', 'Night Blue']],
  ['blue', ['Blue', 'Blue Night', 'Night Blue']],
])('lists the song presets for "%s"', (query, ids) => {
  expect(listPickerPresets(CATALOG, 'song', query).map(({ id }) => id)).toEqual(ids);
});
