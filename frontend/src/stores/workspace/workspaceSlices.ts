/*
 * Puts together the settings and interface part of the unified store. Most slices come from their
 * own creators, which receive the store's `set`, and some also its `get`; the theme and the save
 * status are small enough to be built in place.
 */
import { createSettingsSlice, type SettingsSlice } from '../settings/settingsSlice';
import { slicePatcher } from '../slicePatcher';
import { registerSliceReset } from '../sliceResets';
import type { GetState, SetState } from '../unifiedState';
import { createGridViewSlice, type GridViewSlice } from './gridViewSlice';
import { createInitSlice, type InitSlice } from './initSlice';
import { createModalsSlice, type ModalsSlice } from './modalsSlice';
import { createSelectionSlice, type SelectionSlice } from './selectionSlice';

export type ThemeMode = 'system' | 'light' | 'dark';
export type SaveStatus = 'idle' | 'saving' | 'saved' | 'error';

export interface WorkspaceSlices {
  selection: SelectionSlice;
  init: InitSlice;
  settings: SettingsSlice;
  modals: ModalsSlice;
  gridView: GridViewSlice;
  theme: { mode: ThemeMode; setTheme(mode: ThemeMode): void };
  saveStatus: SaveStatus;
  /**
   * The status lies at the top level of the state, not in a slice, so it is written with plain
   * `set` and not with a slice patcher.
   */
  setSaveStatus(status: SaveStatus): void;
}

export function createSettingsAndUiSlices(set: SetState, get: GetState): WorkspaceSlices {
  const patchTheme = slicePatcher(set, 'theme');
  // Covers the save status alone. The selection slice registers its own reset, and none is
  // registered here for the theme.
  registerSliceReset(() => set({ saveStatus: 'idle' }));

  return {
    selection: createSelectionSlice(set, get),
    init: createInitSlice(set, get),
    settings: createSettingsSlice(set),
    modals: createModalsSlice(set),
    gridView: createGridViewSlice(set),

    theme: { mode: 'system', setTheme: (mode) => patchTheme({ mode }) },

    saveStatus: 'idle',
    setSaveStatus: (saveStatus) => set({ saveStatus }),
  };
}
