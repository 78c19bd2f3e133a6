/*
 * Changes what is selected and which layout is open, by writing straight to the editor store. The
 * selection is a list of node ids that other commands read back from there. Switching layouts
 * empties it, so a node is selected after its layout is opened, not before.
 */
import { currentNodes } from '@/stores/editor/editorSelectors';
import { useEditorStore } from '@/stores/editor/editorStore';

export function selectNodes(selectedIds: readonly string[]): void {
  useEditorStore.setState({ selectedIds });
}

export const clearSelection = (): void => selectNodes([]);

export function selectAll(): void {
  // Locked nodes are passed over here, though selectNeighbour can still reach them.
  selectNodes(currentNodes().flatMap((node) => (node.locked ? [] : node.id)));
}

/** The next or the previous node of the page, round and round. */
export function selectNeighbour(step: 1 | -1): void {
  const nodes = currentNodes();
  const [selectedId] = useEditorStore.getState().selectedIds;
  const index = nodes.findIndex((node) => node.id === selectedId);
  // With four nodes, a step on from index 3 gives 4 % 4 = 0, and a step back from 0 gives -1,
  // which at() reads as the last. With nothing selected, it starts from the end that the step
  // comes from. On an empty page at() gives undefined, and the selection stays.
  const neighbour = index < 0 ? nodes.at(step === 1 ? 0 : -1) : nodes.at((index + step) % nodes.length);

  if (neighbour) selectNodes([neighbour.id]);
}

export function setActiveLayout(activeLayout: string): void {
  // Opening the layout that is open already must not cost the selection or the text being edited.
  if (activeLayout === useEditorStore.getState().activeLayout) return;

  useEditorStore.setState(({ history }) => ({
    activeLayout,
    selectedIds: [],
    editingNodeId: null,
    history: { ...history, lastPushAt: null },
  }));
}

export function showNode(layout: string, id: string): void {
  // The order matters: a change of layout clears the selection, and would take this id with it.
  setActiveLayout(layout);
  selectNodes([id]);
}
