/*
 * Builds the preset store: the loading, editing and deleting actions share one context, and a part
 * of the state is persisted to localStorage. Records pass through migratePersistedPresetState on
 * their way in and persistedPartOf on their way out. The storage wrapper reads on any page but
 * does not write from the oven page.
 */
import type { SlotKind } from '@shared/presets/builtIn/builtInIds';
import { DEFAULT_SLOT_FIELD } from '@shared/presets/library/effectivePreset';
import { create } from 'zustand';
import { createJSONStorage, persist, type StateStorage } from 'zustand/middleware';
import { createRendererLogger } from '@/utils/logger';
import { isOvenPage } from '@/utils/pageRoute';
import { createDeletingActions } from './deletingActions';
import { createEditingActions } from './editingActions';
import { createLoadingActions } from './loadingActions';
import { migratePersistedPresetState, PERSISTED_VERSION, persistedPartOf } from './persistedState';
import type { PresetState, PresetStoreContext } from './presetState';

const log = createRendererLogger('PresetStore');

const storage: StateStorage = {
  getItem: (key) => localStorage.getItem(key),
  removeItem: (key) => localStorage.removeItem(key),
  setItem(key, value) {
    // The oven shares this record with the workspace, and its copy may be stale.
    if (isOvenPage()) return;

    try {
      // A write can throw, for instance when the quota is used up. The change then still holds in
      // memory, and the log gets at most one such message a minute.
      localStorage.setItem(key, value);
    } catch (error) {
      log.throttle('write', 60_000, 'error', 'The default presets could not be saved', error);
    }
  },
};

/** The preset library as the page knows it. The catalogue and the defaults outlive the page. */
export const usePresetStore = create<PresetState>()(
  persist(
    (set, get): PresetState => {
      const context: PresetStoreContext = { set, get, lastGoodCopies: new Map() };
      // Writes the slot and its seeded flag in one step, so that a later refresh does not replace
      // the choice with a seeded default.
      const setDefault = (kind: SlotKind) => (id: string) =>
        set({ [DEFAULT_SLOT_FIELD[kind]]: id, defaultsSeeded: { ...get().defaultsSeeded, [kind]: true } });

      return {
        ...migratePersistedPresetState(undefined, PERSISTED_VERSION),
        presetCache: new Map(),
        isLoading: false,
        isInitialized: false,
        error: null,

        ...createLoadingActions(context),
        ...createEditingActions(context),
        ...createDeletingActions(context),

        setSongDefaultPresetId: setDefault('song'),
        setSlideDefaultPresetId: setDefault('slide'),
        setScripturePresetId: setDefault('scripture'),
        updateCatalogEntry: (id, changes) =>
          set({
            catalog: get().catalog.map((entry) => (entry.id === id ? { ...entry, ...changes } : entry)),
          }),
      };
    },
    {
      name: 'kesrin-preset-store',
      version: PERSISTED_VERSION,
      storage: createJSONStorage(() => storage),
      partialize: persistedPartOf,
      migrate: migratePersistedPresetState,
      // The middleware calls migrate only when the stored version differs, so a current record is
      // first checked here. A migrated one already has the current shape and passes unchanged.
      merge: (stored, current) => ({ ...current, ...migratePersistedPresetState(stored, PERSISTED_VERSION) }),
    },
  ),
);
