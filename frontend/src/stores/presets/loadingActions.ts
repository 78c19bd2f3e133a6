import { builtInKindOf, isBuiltInPresetId } from '@shared/presets/builtIn/builtInIds';
import { buildBuiltInPreset } from '@shared/presets/builtIn/builtInPresets';
import type { PresetDocument } from '@shared/presets/document';
import { findPresetById, isUsablePreset, seedDefaultSlots } from '@shared/presets/library/effectivePreset';
import type { CatalogEntry } from '@shared/presets/library/presetMetadata';
import { normalizeLoadedPreset } from '@shared/presets/normalizeLoadedPreset';
import { MEDIA_PASSTHROUGH_PRESET_ID } from '@shared/timeline/slide';
import { errorMessage } from '@shared/utils/errorName';
import { createRendererLogger } from '@/utils/logger';
import { useNotificationStore } from '../notifications/notificationStore';
import { cachePreset, type LoadingActions, type PresetStoreContext } from './presetState';

const DEFAULT_PRELOAD_COUNT = 5;

const log = createRendererLogger('PresetStore');

/** Reads a preset from the library, past every cache. Null when it cannot be had. */
export async function fetchPreset(
  id: string,
  failure = 'Preset could not be loaded',
): Promise<PresetDocument | null> {
  try {
    const answer = await window.appAPI.presets.load(id);
    // A file copied in by hand may still carry the id it had before it was renamed.
    if (answer.success) return normalizeLoadedPreset({ ...answer.preset, id });
    log.warn(failure, { presetId: id, cause: 'not-found' });
  } catch {
    log.warn(failure, { presetId: id, cause: 'load-threw' });
  }
  return null;
}

/** The slide on air may follow a design that another computer has deleted, so none goes before the end of a show. */
function withThoseOnAir(listed: readonly CatalogEntry[], known: readonly CatalogEntry[]): CatalogEntry[] {
  if (!useNotificationStore.getState().presentationLive) return [...listed];

  const listedIds = new Set(listed.map(({ id }) => id));
  return [...listed, ...known.filter(({ id }) => !listedIds.has(id))];
}

export function createLoadingActions(context: PresetStoreContext): LoadingActions {
  const { set, get, lastGoodCopies } = context;
  const loadsInFlight = new Map<string, Promise<PresetDocument | null>>();

  async function load(id: string, failure?: string): Promise<PresetDocument | null> {
    const builtInKind = builtInKindOf(id);
    const cachedBefore = get().presetCache.get(id);
    const preset = builtInKind ? buildBuiltInPreset(builtInKind) : await fetchPreset(id, failure);

    // An edit made during the load is newer than what the load read.
    const cached = get().presetCache.get(id);
    if (!preset || cached !== cachedBefore) return cached ?? null;
    // A new copy of the same save would have every slide merged again, and the one on air shown again.
    if (cached?.modifiedAt && cached.modifiedAt === preset.modifiedAt) return cached;

    lastGoodCopies.set(id, preset);
    cachePreset(context, id, preset);
    return preset;
  }

  return {
    async getPreset(name) {
      if (name === MEDIA_PASSTHROUGH_PRESET_ID) return null;

      const id = findPresetById(get().catalog, name)?.id ?? name;
      const known = get().presetCache.get(id) ?? loadsInFlight.get(id);
      if (known) return known;

      const loading = load(id).finally(() => loadsInFlight.delete(id));
      loadsInFlight.set(id, loading);
      return loading;
    },

    async reloadCachedPresets() {
      const ids = [...get().presetCache.keys()].filter((id) => !isBuiltInPresetId(id));
      await Promise.all(ids.map((id) => load(id, 'Preset could not be reloaded after a library change')));
    },

    async refresh({ preloadCount = DEFAULT_PRELOAD_COUNT } = {}) {
      const finished = { isLoading: false, isInitialized: true };
      set({ isLoading: true, error: null });

      try {
        const answer = await window.appAPI.presets.list();
        if (!answer.success) {
          log.error('[refresh] IPC returned failure:', answer.error);
          set({ ...finished, error: answer.error || 'Failed to load presets' });
          return;
        }

        const catalog = withThoseOnAir(answer.data, get().catalog);
        set((state) => ({
          catalog,
          deletedStoreIds: state.deletedStoreIds.filter((id) => !isUsablePreset(catalog, id)),
          ...seedDefaultSlots(catalog, state),
        }));
        await Promise.all(catalog.slice(0, preloadCount).map(({ id }) => get().getPreset(id)));
        set(finished);
      } catch (error) {
        // The old catalogue stays: without it every slide would change to a built-in design.
        log.error('[refresh] Exception while loading presets:', error);
        set({ ...finished, error: errorMessage(error) });
      }
    },
  };
}
