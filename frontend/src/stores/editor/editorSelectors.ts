/*
 * Derives what the editor's components and commands need from the editor store's state. The
 * `select` functions are pure and take a state, so they can serve as store selectors; the others
 * read the store at the moment of the call and subscribe to nothing.
 */
import { isLivestreamLayout } from '@shared/presets/layouts/layoutIds';
import type { PresetNode } from '@shared/presets/node';
import { isSameDesign } from '@/utils/editor/document/design';
import { canGroup, canUngroup } from '@/utils/editor/document/groups';
import {
  detectPresetType,
  type EditorPresetType,
  presetTypeForCategory,
} from '@/utils/editor/document/presetType';
import { type EditorState, useEditorStore } from './editorStore';

/**
 * One shared list, so that a layout that is missing gives the same reference each time and a
 * subscriber sees no change.
 */
const NO_NODES: readonly PresetNode[] = [];

/** The main page of the layout being edited. */
export const selectCurrentNodes = (state: EditorState): readonly PresetNode[] =>
  state.layouts[state.activeLayout]?.mainNodes ?? NO_NODES;

/** A new list each time: components use `useSelectedNodes`. */
export const selectSelectedNodes = (state: EditorState): PresetNode[] =>
  selectCurrentNodes(state).filter((node) => state.selectedIds.includes(node.id));

export const selectIsDirty = (state: EditorState): boolean => !isSameDesign(state, state.savedDesign);
export const selectIsStreamContext = (state: EditorState): boolean => isLivestreamLayout(state.activeLayout);

/** A stage design has no type of its own, so there the texts on the page tell. */
export function selectPresetType(state: EditorState): EditorPresetType {
  // The category decides first; the nodes of the active layout are examined only when it gives
  // "unknown".
  const type = presetTypeForCategory(state.category);
  return type === 'unknown' ? detectPresetType(selectCurrentNodes(state)).type : type;
}

export const selectCanGroup = (state: EditorState): boolean =>
  canGroup(selectCurrentNodes(state), state.selectedIds);
export const selectCanUngroup = (state: EditorState): boolean =>
  canUngroup(selectCurrentNodes(state), state.selectedIds);

export const currentNodes = (): readonly PresetNode[] => selectCurrentNodes(useEditorStore.getState());
export const nodesOf = (layout: string): readonly PresetNode[] =>
  useEditorStore.getState().layouts[layout]?.mainNodes ?? NO_NODES;
/**
 * In the order of the page, not of selection. Ids that are not on the active layout's page are
 * left out.
 */
export const selectedNodes = (): PresetNode[] => selectSelectedNodes(useEditorStore.getState());

/**
 * The default layout is looked up anew at each call, so code that outlasts a switch of layout
 * should pass its own.
 */
export function findNode(
  id: string,
  layout = useEditorStore.getState().activeLayout,
): PresetNode | undefined {
  return nodesOf(layout).find((node) => node.id === id);
}
