/*
 * Keeps which dialogs of the workspace are open, and what each of them is about. Some have a plain
 * flag, while others are open as long as their group id or target is not null, so opening one and
 * telling it its subject is a single change. Each action patches only its own dialog's fields, so
 * opening one dialog does not close another.
 */
import { slicePatcher } from '../slicePatcher';
import { registerSliceReset } from '../sliceResets';
import type { SetState } from '../unifiedState';

export type SettingsTabId =
  'general' | 'displays' | 'audio' | 'bibles' | 'account' | 'storage' | 'sundayposts';

const DEFAULT_SETTINGS_TAB: SettingsTabId = 'general';

/**
 * The kind decides which id is there: slideId for timeline, deckId for library. Check it before
 * reading either.
 */
export type SlideEditorTarget =
  { kind: 'timeline'; slideId: string; openSlide?: boolean } | { kind: 'library'; deckId: string };

interface PresetPickerTarget {
  itemIds: string[];
  anchor: { x: number; y: number };
}

interface OpenDialogs {
  settingsOpen: boolean;
  activeSettingsTab: SettingsTabId | null;
  sundayPostsOpen: boolean;
  showScanHandoffModal: boolean;
  showSmartImportModal: boolean;
  songVersionPickerGroupId: string | null;
  presetPickerTarget: PresetPickerTarget | null;
  slideEditorTarget: SlideEditorTarget | null;
  songMidiGroupId: string | null;
}

export interface ModalsSlice extends OpenDialogs {
  openSettings(tab?: SettingsTabId): void;
  closeSettings(): void;
  setSundayPostsOpen(open: boolean): void;
  setShowScanHandoffModal(show: boolean): void;
  setShowSmartImportModal(show: boolean): void;
  openSongVersionPicker(groupId: string): void;
  closeSongVersionPicker(): void;
  openPresetPicker(target: PresetPickerTarget): void;
  closePresetPicker(): void;
  openSlideEditor(target: SlideEditorTarget): void;
  closeSlideEditor(): void;
  openSongMidi(groupId: string): void;
  closeSongMidi(): void;
}

/**
 * Serves as both the initial state and the reset, so a dialog added to OpenDialogs needs its
 * closed value here.
 */
const ALL_CLOSED: OpenDialogs = {
  settingsOpen: false,
  activeSettingsTab: null,
  sundayPostsOpen: false,
  showScanHandoffModal: false,
  showSmartImportModal: false,
  songVersionPickerGroupId: null,
  presetPickerTarget: null,
  slideEditorTarget: null,
  songMidiGroupId: null,
};

export function createModalsSlice(set: SetState): ModalsSlice {
  const patch = slicePatcher(set, 'modals');
  registerSliceReset(() => patch(ALL_CLOSED));

  return {
    ...ALL_CLOSED,
    // Without a tab it opens on general, even if another tab was shown last.
    openSettings: (tab = DEFAULT_SETTINGS_TAB) => patch({ settingsOpen: true, activeSettingsTab: tab }),
    // The active tab is not cleared here, so settingsOpen alone tells whether the settings are
    // open.
    closeSettings: () => patch({ settingsOpen: false }),
    setSundayPostsOpen: (sundayPostsOpen) => patch({ sundayPostsOpen }),
    setShowScanHandoffModal: (showScanHandoffModal) => patch({ showScanHandoffModal }),
    setShowSmartImportModal: (showSmartImportModal) => patch({ showSmartImportModal }),
    openSongVersionPicker: (songVersionPickerGroupId) => patch({ songVersionPickerGroupId }),
    closeSongVersionPicker: () => patch({ songVersionPickerGroupId: null }),
    // A second call while the picker is open replaces the items and the anchor together.
    openPresetPicker: (presetPickerTarget) => patch({ presetPickerTarget }),
    closePresetPicker: () => patch({ presetPickerTarget: null }),
    openSlideEditor: (slideEditorTarget) => patch({ slideEditorTarget }),
    closeSlideEditor: () => patch({ slideEditorTarget: null }),
    openSongMidi: (songMidiGroupId) => patch({ songMidiGroupId }),
    closeSongMidi: () => patch({ songMidiGroupId: null }),
  };
}
