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

interface ViewSlice {
  currentViewId: string;
  currentViewConfig: Record<string, unknown> | null;
  scaleOverride?: number;
  setCurrentView(id: string): void;
  setViewConfig(config: Record<string, unknown> | null): void;
  setScaleOverride(scale: number | undefined): void;
}

interface LivePreviewSlice {
  layout: string;
  visibleOutputs: string[];
  setLayout(layout: string): void;
  setVisibleOutputs(outputs: string[]): void;
}

export interface WorkspaceSlices {
  selection: SelectionSlice;
  init: InitSlice;
  settings: SettingsSlice;
  modals: ModalsSlice;
  gridView: GridViewSlice;
  view: ViewSlice;
  livePreview: LivePreviewSlice;
  theme: { mode: ThemeMode; setTheme(mode: ThemeMode): void };
  saveStatus: SaveStatus;
  setSaveStatus(status: SaveStatus): void;
}

export function createSettingsAndUiSlices(set: SetState, get: GetState): WorkspaceSlices {
  const patchView = slicePatcher(set, 'view');
  const patchLivePreview = slicePatcher(set, 'livePreview');
  const patchTheme = slicePatcher(set, 'theme');
  registerSliceReset(() => set({ saveStatus: 'idle' }));

  return {
    selection: createSelectionSlice(set, get),
    init: createInitSlice(set, get),
    settings: createSettingsSlice(set),
    modals: createModalsSlice(set),
    gridView: createGridViewSlice(set),

    view: {
      currentViewId: 'main',
      currentViewConfig: null,
      setCurrentView: (currentViewId) => patchView({ currentViewId }),
      setViewConfig: (currentViewConfig) => patchView({ currentViewConfig }),
      setScaleOverride: (scaleOverride) => patchView({ scaleOverride }),
    },

    livePreview: {
      layout: 'grid',
      visibleOutputs: ['MAIN', 'STREAM', 'CONFIDENCE'],
      setLayout: (layout) => patchLivePreview({ layout }),
      setVisibleOutputs: (visibleOutputs) => patchLivePreview({ visibleOutputs }),
    },

    theme: { mode: 'system', setTheme: (mode) => patchTheme({ mode }) },

    saveStatus: 'idle',
    setSaveStatus: (saveStatus) => set({ saveStatus }),
  };
}
