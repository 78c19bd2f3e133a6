import type { PresetLayoutSet } from '@shared/presets/document';
import { type EditorSnapshot, useEditorStore } from '@/stores/editor/editorStore';
import { recordStep, type StepKind, travel } from '@/utils/editor/document/history';

function currentSnapshot(): EditorSnapshot {
  const { layouts, activeLayout, selectedIds } = useEditorStore.getState();
  return { layouts, activeLayout, selectedIds };
}

/** The one way in which the layouts change: with the undo step that takes the change back. */
export function commitLayouts(
  layouts: PresetLayoutSet,
  { step = 'merge', select }: { step?: StepKind; select?: readonly string[] } = {},
): void {
  useEditorStore.setState(({ history, selectedIds }) => ({
    layouts,
    selectedIds: select ?? selectedIds,
    history: recordStep(history, currentSnapshot(), step, Date.now()),
  }));
}

function go(direction: 'undo' | 'redo'): void {
  const arrival = travel(useEditorStore.getState().history, direction, currentSnapshot());
  if (arrival)
    useEditorStore.setState({ ...arrival.snapshot, history: arrival.history, editingNodeId: null });
}

export const undo = (): void => go('undo');
export const redo = (): void => go('redo');
