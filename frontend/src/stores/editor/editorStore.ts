import { PROJECTOR_CANVAS_SIZE } from '@shared/presets/canvas';
import type { PresetLayoutSet } from '@shared/presets/document';
import { create } from 'zustand';
import type { Design } from '@/utils/editor/document/design';
import { EMPTY_HISTORY, type History } from '@/utils/editor/document/history';

export interface EditorSnapshot {
  layouts: PresetLayoutSet;
  activeLayout: string;
  selectedIds: readonly string[];
}

export interface MediaPickerRequest {
  /** With "all" the operator can switch between the kinds. */
  type: 'all' | 'image' | 'video';
  /** The node whose media is to be replaced; none to add a new one. */
  targetNodeId?: string;
}

export type AssetPanelId = 'backgrounds' | 'text' | 'shapes' | 'layers';

export interface EditorState extends Design, EditorSnapshot {
  /** Tells one opening from the next, so that work begun in an earlier one can be dropped. */
  opening: string;
  isLoaded: boolean;
  /** Null for a new preset until its first save. */
  presetId: string | null;
  packId: string | null;
  /** The design as it was opened or last saved. */
  savedDesign: Design;
  saveStatus: 'idle' | 'saving' | 'saved' | 'error';
  history: History<EditorSnapshot>;

  /** The text node being typed in. */
  editingNodeId: string | null;
  /** Screen pixels for each canvas pixel. */
  scale: number;
  previewLongVerse: boolean;
  /** A typed width or height changes the other side too. */
  aspectLocked: boolean;

  assetPanel: AssetPanelId | null;
  showShortcutsPanel: boolean;
  /** How many videos were dropped on opening; 0 once the operator has read the notice. */
  invalidVideoCount: number;
  mediaPicker: MediaPickerRequest | null;
}

const NO_DESIGN: Design = {
  presetName: '',
  category: 'slide',
  canvasBackground: 'transparent',
  canvasSize: PROJECTOR_CANVAS_SIZE,
  themeId: 'standard',
  confidenceTargetType: 'verse',
  layouts: {},
};

export function closedEditorState(): EditorState {
  return {
    ...NO_DESIGN,
    opening: crypto.randomUUID(),
    isLoaded: false,
    presetId: null,
    packId: null,
    savedDesign: NO_DESIGN,
    saveStatus: 'idle',
    history: EMPTY_HISTORY,
    activeLayout: 'body',
    selectedIds: [],
    editingNodeId: null,
    scale: 0.5,
    previewLongVerse: false,
    aspectLocked: false,
    assetPanel: null,
    showShortcutsPanel: false,
    invalidVideoCount: 0,
    mediaPicker: null,
  };
}

/**
 * The design that is open in the editor. Change `layouts` only through `services/editor/commands`, which
 * keep the history and the linked copies; any other field may be set directly.
 */
export const useEditorStore = create<EditorState>()(closedEditorState);
