/*
 * Deletes presets from the store and from the library behind window.appAPI. deletePresets takes
 * them out of the state at once, asks the library to delete each, and then puts back those that
 * failed, from a snapshot taken at the start. deletePreset is the same path with one id, while
 * purgeAllPresets changes the state only after the library has agreed. deletePresets refuses
 * built-in presets before it touches anything, and failures in the library come back as an error
 * text, not as a throw.
 */
import { isBuiltInPresetId } from '@shared/presets/builtIn/builtInIds';
import {
  mapDefaultSlots,
  readDefaultSlot,
  reconcileDefaultSlots,
} from '@shared/presets/library/effectivePreset';
import { errorMessage } from '@shared/utils/errorName';
import { createRendererLogger } from '@/utils/logger';
import {
  type DeletingActions,
  type PresetState,
  type PresetStoreContext,
  READ_ONLY_PRESET_MESSAGE,
} from './presetState';

const log = createRendererLogger('PresetStore');

function withoutPresets(state: PresetState, ids: readonly string[]): Partial<PresetState> {
  const catalog = state.catalog.filter(({ id }) => !ids.includes(id));
  const presetCache = new Map([...state.presetCache].filter(([id]) => !ids.includes(id)));
  return {
    ...{ catalog, presetCache, deletedStoreIds: withStoreIdsOf(state, ids) },
    ...reconcileDefaultSlots(catalog, state),
  };
}

/**
 * Collects the catalogue ids of presets that have a storeId, not the storeId values. It needs the
 * state from before the removal, since an id no longer in the catalogue adds nothing.
 */
function withStoreIdsOf({ catalog, deletedStoreIds }: PresetState, ids: readonly string[]): string[] {
  const ofStore = catalog.flatMap(({ id, storeId }) => (storeId && ids.includes(id) ? id : []));
  return [...new Set([...deletedStoreIds, ...ofStore])];
}

/** Puts presets back in their old places, with the default slots they held. */
function withPresetsRestored(
  state: PresetState,
  before: PresetState,
  ids: readonly string[],
): Partial<PresetState> {
  // Entries as they are now win over the old ones, and new ones go last. With a, b, c before, b
  // deleted, c failed and d added since, the state a, d becomes a, c, d.
  const current = new Map(state.catalog.map((entry) => [entry.id, entry]));
  const kept = before.catalog.flatMap(
    (entry) => current.get(entry.id) ?? (ids.includes(entry.id) ? entry : []),
  );
  const added = state.catalog.filter((entry) => !kept.includes(entry));
  const documents = [...before.presetCache].filter(([id]) => ids.includes(id));

  return {
    catalog: [...kept, ...added],
    presetCache: new Map([...documents, ...state.presetCache]),
    deletedStoreIds: state.deletedStoreIds.filter((id) => !ids.includes(id)),
    ...mapDefaultSlots(
      (kind) =>
        readDefaultSlot(state, kind) ?? ids.find((id) => id === readDefaultSlot(before, kind)) ?? null,
    ),
  };
}

/** The reason why the preset is still there; none when it is gone. */
async function deleteFromLibrary(id: string): Promise<string | undefined> {
  try {
    const answer = await window.appAPI.preset.delete(id);
    // A failure needs a text that is not empty, because the caller tells failures from successes
    // by truthiness.
    return answer.success ? undefined : answer.error || 'Delete failed';
  } catch (error) {
    return errorMessage(error);
  }
}

export function createDeletingActions({ set, get, lastGoodCopies }: PresetStoreContext): DeletingActions {
  return {
    async deletePresets(requested) {
      // Repeats count once, but built-in presets count in the total: a, a and one built-in give a
      // total of 2 and one id to delete.
      const distinct = [...new Set(requested)];
      const total = distinct.length;
      const ids = distinct.filter((id) => !isBuiltInPresetId(id));
      const refusal = ids.length < total ? READ_ONLY_PRESET_MESSAGE : undefined;
      if (ids.length === 0) return { successCount: 0, total, error: refusal ?? 'No presets to delete' };

      const before = get();
      set(withoutPresets(before, ids));

      const failures = await Promise.all(ids.map(deleteFromLibrary));
      // Promise.all keeps the order of ids, so the indexes match. deleteFromLibrary catches a
      // rejected call, so one failure does not cut the others short.
      const failedIds = ids.filter((_, index) => failures[index]);
      const deletedIds = ids.filter((id) => !failedIds.includes(id));
      for (const id of deletedIds) lastGoodCopies.delete(id);

      // A refresh while the files were being removed has listed them again.
      set((state) => withoutPresets(state, deletedIds));

      if (failedIds.length > 0) {
        log.warn('Some presets could not be deleted', { failed: failedIds.length, total });
        set((state) => withPresetsRestored(state, before, failedIds));
      }
      // An error can come with a successCount above 0, and a failed delete is reported ahead of a
      // refusal.
      return { successCount: deletedIds.length, total, error: failures.find(Boolean) ?? refusal };
    },

    async deletePreset(id) {
      const { error } = await get().deletePresets([id]);
      return error === undefined ? { success: true } : { success: false, error };
    },

    async purgeAllPresets() {
      try {
        const answer = await window.appAPI.preset.purgeAll();
        if (!answer.success) return { success: false, error: answer.error };
      } catch (error) {
        log.warn('Failed to purge preset library:', error);
        return { success: false, error: errorMessage(error) };
      }

      lastGoodCopies.clear();
      set((state) => ({
        ...{ catalog: [], presetCache: new Map(), ...mapDefaultSlots(() => null) },
        deletedStoreIds: withStoreIdsOf(
          state,
          state.catalog.map(({ id }) => id),
        ),
      }));
      return { success: true };
    },
  };
}
