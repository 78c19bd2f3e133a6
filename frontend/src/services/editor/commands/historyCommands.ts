import type { PresetLayoutSet } from '@shared/presets/document';
import { type EditorSnapshot, useEditorStore } from '@/stores/editor/editorStore';
import { recordStep, type StepKind, travel } from '@/utils/editor/document/history';
import { withBandsFollowing } from '@/utils/editor/document/streamBackground';

function currentSnapshot(): EditorSnapshot {
  const { layouts, activeLayout, selectedIds } = useEditorStore.getState();
  return { layouts, activeLayout, selectedIds };
}

interface Commit {
  /** Where the change was made, if not on the layout being edited. Undoing it goes there. */
  layout?: string;
  step?: StepKind;
  select?: readonly string[];
}

/**
 * The one way in which the layouts change: with the undo step that takes the change back, and with the bands
 * that repeat a changed background.
 */
export function commitLayouts(
  layouts: PresetLayoutSet,
  { layout, step = 'merge', select }: Commit = {},
): void {
  const now = currentSnapshot();
  const isHere = layout === undefined || layout === now.activeLayout;
  const before = isHere ? now : { ...now, activeLayout: layout, selectedIds: [] };

  useEditorStore.setState(({ history, selectedIds, canvasBackground, canvasSize }) => ({
    layouts: withBandsFollowing(now.layouts, layouts, canvasBackground, canvasSize),
    selectedIds: (isHere && select) || selectedIds,
    history: recordStep(history, before, step, Date.now()),
  }));
}

function go(direction: 'undo' | 'redo'): void {
  const arrival = travel(useEditorStore.getState().history, direction, currentSnapshot());
  if (arrival)
    useEditorStore.setState({ ...arrival.snapshot, history: arrival.history, editingNodeId: null });
}

export const undo = (): void => go('undo');
export const redo = (): void => go('redo');
