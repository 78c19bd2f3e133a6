/*
 * Saves changed, new and copied presets through window.appAPI. updatePreset shows a change in the
 * cache before it is written and goes back to the last good copy if the write fails, whereas
 * createPreset writes first and then refreshes the catalogue. duplicatePreset reads the original
 * and hands a renamed copy to createPreset. A failed write makes updatePreset throw, while
 * createPreset returns the error.
 */
import { isBuiltInPresetId } from '@shared/presets/builtIn/builtInIds';
import { normalizeLoadedPreset } from '@shared/presets/normalizeLoadedPreset';
import { errorMessage } from '@shared/utils/errorName';
import { createRendererLogger } from '@/utils/logger';
import { fetchPreset } from './loadingActions';
import {
  cachePreset,
  type EditingActions,
  type PresetStoreContext,
  READ_ONLY_PRESET_MESSAGE,
} from './presetState';

const log = createRendererLogger('PresetStore');

export function createEditingActions(context: PresetStoreContext): EditingActions {
  const { get, lastGoodCopies } = context;

  return {
    async updatePreset(id, changes) {
      if (isBuiltInPresetId(id)) throw new Error(READ_ONLY_PRESET_MESSAGE);
      if (!get().presetCache.has(id)) await get().getPreset(id);

      const current = get().presetCache.get(id);
      if (!current) throw new Error('Preset not found');

      // The id comes last so that changes cannot move the preset to another one.
      const updated = normalizeLoadedPreset({ ...current, ...changes, id });
      cachePreset(context, id, updated);

      try {
        const answer = await window.appAPI.presets.update(id, updated);
        if (!answer.success) throw new Error(answer.error || 'Unknown error persisting preset');
      } catch (error) {
        log.error('Failed to persist preset update to disk', error, { presetId: id });

        const lastGood = lastGoodCopies.get(id);
        // An edit made during the write has put another object in the cache, and this failure must
        // not undo it.
        const isStillNewest = get().presetCache.get(id) === updated;
        if (lastGood && isStillNewest) cachePreset(context, id, lastGood);
        throw error;
      }

      // Set only after the write has succeeded, so that a later failure goes back to a version
      // that was saved.
      lastGoodCopies.set(id, updated);
      // A name of spaces alone is left out, and the catalogue keeps the one it had.
      get().updateCatalogEntry(id, {
        modifiedAt: Date.now(),
        ...(changes.name?.trim() && { name: changes.name }),
      });
    },

    async createPreset(preset) {
      if (isBuiltInPresetId(preset.id)) return { success: false, error: READ_ONLY_PRESET_MESSAGE };

      try {
        const answer = await window.appAPI.presets.save(preset);
        if (!answer.success) return { success: false, error: answer.error };

        await get().refresh();
        return { success: true, data: answer.id };
      } catch (error) {
        log.warn('Failed to create preset:', error);
        return { success: false, error: errorMessage(error) };
      }
    },

    async duplicatePreset(id) {
      if (isBuiltInPresetId(id)) return { success: false, error: READ_ONLY_PRESET_MESSAGE };

      const entry = get().catalog.find((candidate) => candidate.id === id);
      if (!entry) return { success: false, error: 'Preset not found' };
      if (entry.storeId) return { success: false, error: "Store presets can't be duplicated" };

      // Goes past the cache, so the copy is made from what the library holds and not from an edit
      // still on its way there.
      const original = await fetchPreset(id);
      if (!original) return { success: false, error: 'Failed to load original preset' };

      return get().createPreset({
        ...original,
        id: crypto.randomUUID(),
        name: `${original.name} Copy`,
        createdAt: undefined,
      });
    },
  };
}
