import { create } from 'zustand';

interface PresetEditorIntent {
  /** The preset that a notice asked to have opened in the editor, until the top bar takes the request. */
  pendingPresetId: string | null;
  requestOpen(presetId: string): void;
  clearIntent(): void;
}

export const usePresetEditorIntentStore = create<PresetEditorIntent>()((set) => ({
  pendingPresetId: null,
  requestOpen: (pendingPresetId) => set({ pendingPresetId }),
  clearIntent: () => set({ pendingPresetId: null }),
}));
