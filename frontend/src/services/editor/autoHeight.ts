/*
 * Decides whether a change to a text box needs a new height, and measures one if so. The change is
 * merged into the node first, so the measuring sees the box as it will be, and the caller gets
 * back changes that it still has to apply.
 */
import { type CanvasSize, toFractionY } from '@shared/presets/canvas';
import { type PresetNode, textResizeMode } from '@shared/presets/node';
import { roleAllowsAutoHeight } from '@shared/presets/roles/textRole';
import { measureTextNodeHeight } from '@/utils/drawing/text/measureText';
import type { NodeChanges } from '@/utils/editor/document/links';

const FIELDS_AFFECTING_HEIGHT = [
  'text',
  'width',
  'fontSize',
  'fontFamily',
  'fontWeight',
  'fontStyle',
  'textTransform',
  'lineHeight',
  'letterSpacing',
  'resizeMode',
] satisfies (keyof PresetNode)[];

export function growsWithText(node: PresetNode): boolean {
  return (
    node.type === 'text' &&
    roleAllowsAutoHeight(node) &&
    textResizeMode(node.resizeMode, node.autoHeight) === 'auto-height'
  );
}

/** The changes, with the new height of a box that grows with its text. */
export function withAutoHeight(node: PresetNode, changes: NodeChanges, canvas: CanvasSize): NodeChanges {
  const changed = { ...node, ...changes };
  // A move such as `{ x: 0.5 }` touches none of these fields and returns before any text is
  // measured.
  const affectsHeight = FIELDS_AFFECTING_HEIGHT.some((field) => changed[field] !== node[field]);
  if (!affectsHeight || !growsWithText(changed)) return changes;

  return { ...changes, height: toFractionY(measureTextNodeHeight(changed, canvas), canvas) };
}
