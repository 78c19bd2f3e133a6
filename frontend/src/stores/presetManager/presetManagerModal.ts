import type { PresetCategory } from '@shared/presets/document';
import type { PresetNode } from '@shared/presets/node';
import { create } from 'zustand';

/** A stored preset, or a new one whose main layout starts with `nodes`. */
export type EditorSubject = { presetId: string } | { category: PresetCategory; nodes: readonly PresetNode[] };

/** The church's own presets, or the store's. */
export type PresetManagerTab = 'yours' | 'premium';

interface PresetManagerModal {
  isOpen: boolean;
  activeTab: PresetManagerTab;
  /** What the editor has open. */
  editing: EditorSubject | null;
  isChoosingCategory: boolean;
  /** The editor was opened from the manager, and not from a notice in the workspace. */
  returnsToManager: boolean;
  openPresetManager(): void;
  closePresetManager(): void;
  setActiveTab(tab: PresetManagerTab): void;
  chooseCategory(): void;
  openEditor(subject: EditorSubject): void;
  closeEditor(): void;
}

const ALL_CLOSED = { isOpen: false, editing: null, isChoosingCategory: false };

/** Which of the manager, the category chooser and the editor is shown. */
export const usePresetManagerModal = create<PresetManagerModal>()((set, get) => ({
  ...ALL_CLOSED,
  activeTab: 'yours',
  returnsToManager: false,
  openPresetManager: () => set({ ...ALL_CLOSED, isOpen: true, activeTab: 'yours' }),
  closePresetManager: () => set({ isOpen: false }),
  setActiveTab: (activeTab) => set({ activeTab }),
  chooseCategory: () => set({ ...ALL_CLOSED, isChoosingCategory: true }),
  openEditor: (editing) =>
    set({ ...ALL_CLOSED, editing, returnsToManager: get().isOpen || get().isChoosingCategory }),
  closeEditor: () => set({ ...ALL_CLOSED, isOpen: get().returnsToManager }),
}));
