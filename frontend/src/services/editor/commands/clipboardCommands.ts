import { toFractionY } from '@shared/presets/canvas';
import type { Point, PresetNode } from '@shared/presets/node';
import { currentNodes } from '@/stores/editor/editorSelectors';
import { useEditorStore } from '@/stores/editor/editorStore';
import { measureTextNodeHeight } from '@/utils/drawing/text/measureText';
import { copiesOf, copyShiftOn, makeRoleTextNode } from '@/utils/editor/document/newNodes';
import { centreOf, unionOf } from '@/utils/editor/geometry/frame';
import { addNodes, deleteNodes } from './nodeCommands';

/** Outlives the editor, so that nodes can be carried from one preset to another. */
let clipboard: readonly PresetNode[] = [];

export const hasClipboard = (): boolean => clipboard.length > 0;

export function copyNodes(ids = useEditorStore.getState().selectedIds): void {
  const copied = currentNodes().filter((node) => ids.includes(node.id));
  if (copied.length === 0) return;

  clipboard = copied;
  // Text on the system clipboard wins a paste, and must not be older than these nodes.
  navigator.clipboard.writeText('').catch(() => {});
}

export function cutNodes(ids = useEditorStore.getState().selectedIds): void {
  copyNodes(ids);
  deleteNodes(ids);
}

function textBoxOf(text: string): PresetNode {
  const { canvasSize } = useEditorStore.getState();
  const box = makeRoleTextNode('plain-text', canvasSize, text.trim().replace(/\r\n?/g, '\n'));
  const height = toFractionY(measureTextNodeHeight(box, canvasSize), canvasSize);

  return { ...box, y: (1 - height) / 2, height };
}

/** Pastes the system clipboard's text as a text box, else the copied nodes. `at` is in canvas pixels. */
export function paste(systemText: string, at?: Point): void {
  const nodes = systemText.trim() ? [textBoxOf(systemText)] : clipboard;
  const { canvasSize } = useEditorStore.getState();
  const centre = centreOf(unionOf(nodes));
  const shift = at
    ? { x: at.x / canvasSize.width - centre.x, y: at.y / canvasSize.height - centre.y }
    : copyShiftOn(canvasSize);

  addNodes(copiesOf(nodes, shift));
}
