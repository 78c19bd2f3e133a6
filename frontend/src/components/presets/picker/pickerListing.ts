/*
 * Lists the presets that fit a type and a search, best match first. Confidence presets are left
 * out whatever the type asked for.
 */
import { isBuiltInPresetId } from '@shared/presets/builtIn/builtInIds';
import { BUILT_IN_PRESETS } from '@shared/presets/builtIn/builtInPresets';
import type { CatalogEntry, PresetType } from '@shared/presets/library/presetMetadata';
import { compareLibraryNames } from '@shared/utils/compareLibraryNames';

/** `query` is trimmed and in lower case. */
export function listPickerPresets(
  presets: readonly CatalogEntry[],
  filterType: PresetType | undefined,
  query: string,
): CatalogEntry[] {
  // The lower rank goes first, and equal ranks are ordered by name. For "blue", 'Blue' gets 0,
  // 'Blue Night' 1 and 'Night Blue' 2.
  function rankOf({ id, name }: CatalogEntry): number {
    if (!query) return isBuiltInPresetId(id) ? 0 : 1;
    if (name.toLowerCase() === query) return 0;
    return name.toLowerCase().startsWith(query) ? 1 : 2;
  }

  // Built-in presets come from the code's own list and are dropped from `presets`, so none appears
  // twice, and they are there even when `presets` is empty.
  return [...BUILT_IN_PRESETS, ...presets.filter(({ id }) => !isBuiltInPresetId(id))]
    .filter(({ type, category }) => category !== 'confidence' && (!filterType || type === filterType))
    .filter(({ name }) => name.toLowerCase().includes(query))
    .sort((a, b) => rankOf(a) - rankOf(b) || compareLibraryNames(a.name, b.name));
}
