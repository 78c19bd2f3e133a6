/*
 * Fills the theme store from the library's top-level groups, pairing each with the layouts made
 * from the catalogue entries that name it. The catalogue is read after the groups have arrived, so
 * it is as new as it can be, and an entry that is not in it by then is left out of its theme.
 */
import type { CatalogEntry } from '@shared/presets/library/presetMetadata';
import { useThemeStore } from '@/stores/presetManager/themeStore';
import { usePresetStore } from '@/stores/presets/presetStore';
import { createRendererLogger } from '@/utils/logger';
import { defaultLayoutConfigFor, type ThemeLayout } from '@/utils/presetManager/themeLayouts';

const log = createRendererLogger('PresetManager');

function themeLayoutOf({ id, name, type }: CatalogEntry): ThemeLayout {
  return { id, name, layoutConfig: defaultLayoutConfigFor(type === 'slide' ? 'sermon' : type) };
}

/** Finds the themes among the library's top-level folders. Never rejects. */
export async function loadThemes(): Promise<void> {
  const { initializeThemes, setLoading } = useThemeStore.getState();

  setLoading(true);
  try {
    const answer = await window.appAPI.preset.groups.list();
    if (!answer.success) throw new Error(answer.error);

    const { catalog } = usePresetStore.getState();
    // An entry in two groups shows up under both, and a group that no entry names gets an empty
    // list.
    const layoutsIn = (id: string) => catalog.filter(({ groups }) => groups?.includes(id)).map(themeLayoutOf);
    initializeThemes(answer.data, new Map(answer.data.map(({ id }) => [id, layoutsIn(id)])));
  } catch (error) {
    log.error('Failed to load initial data:', error);
  } finally {
    setLoading(false);
  }
}
