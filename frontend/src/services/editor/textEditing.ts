import { findNode } from '@/stores/editor/editorSelectors';
import { useEditorStore } from '@/stores/editor/editorStore';
import { findNodeElement } from '@/utils/editor/nodeElements';
import { updateNode } from './commands/nodeCommands';

/** Answers whether the node is a text that can be typed into. */
export function startTextEdit(id: string): boolean {
  const node = findNode(id);
  const canType = node?.type === 'text' && !node.locked;
  if (canType) useEditorStore.setState({ editingNodeId: id, selectedIds: [id] });

  return canType;
}

/** A field that is taken away hands over its text when another layout may be open already. */
export function commitTextEdit(layout: string, id: string, text: string): void {
  updateNode(id, { text }, 'own', layout);
}

export function exitTextEdit(id: string): void {
  if (useEditorStore.getState().editingNodeId === id) useEditorStore.setState({ editingNodeId: null });
}

/** Puts what is being typed, on the canvas or in a toolbar, into the design. A field does so when it loses the focus. */
export function finishTextEdit(): void {
  const field = document.activeElement;
  if (field instanceof HTMLInputElement) {
    field.blur();
    field.focus({ preventScroll: true });
  }

  const { editingNodeId } = useEditorStore.getState();
  if (editingNodeId) findNodeElement(editingNodeId)?.focus({ preventScroll: true });
}
