import type { PresetCategory } from '@shared/presets/document';
import type { PresetNode } from '@shared/presets/node';
import { create } from 'zustand';

/** A stored preset, or a new one whose main layout starts with `nodes`. */
export type EditorSubject = { presetId: string } | { category: PresetCategory; nodes: readonly PresetNode[] };

interface PresetManagerModal {
  isOpen: boolean;
  /** What the editor has open. */
  editing: EditorSubject | null;
  isChoosingCategory: boolean;
  openPresetManager(): void;
  closePresetManager(): void;
  chooseCategory(): void;
  openEditor(subject: EditorSubject): void;
}

const ALL_CLOSED = { isOpen: false, editing: null, isChoosingCategory: false };

/** Which of the manager, the category chooser and the editor is shown. The other two lead back to the manager. */
export const usePresetManagerModal = create<PresetManagerModal>()((set) => ({
  ...ALL_CLOSED,
  openPresetManager: () => set({ ...ALL_CLOSED, isOpen: true }),
  closePresetManager: () => set({ isOpen: false }),
  chooseCategory: () => set({ ...ALL_CLOSED, isChoosingCategory: true }),
  openEditor: (editing) => set({ ...ALL_CLOSED, editing }),
}));
