import { boxToFractions, type CanvasSize } from '@shared/presets/canvas';
import { type Box, DEFAULT_FONT_FAMILY, mintNodeId, type Point, type PresetNode } from '@shared/presets/node';
import { roleFieldsOf, type TextRole } from '@shared/presets/roles/textRole';
import { randomTag } from '@shared/utils/randomTag';
import { nodeContentSignature } from './nodeLabels';

/** How far a duplicate or a pasted copy lies from its original, in canvas pixels. */
const COPY_OFFSET_PX = 20;

export function mintSharedId(prefix: 'group' | 'link'): string {
  return `${prefix}-${Date.now()}-${randomTag(9)}`;
}

/** A box of a size in canvas pixels in the middle of the canvas, as fractions. */
export function centredBox({ width, height }: CanvasSize, canvas: CanvasSize): Box {
  return boxToFractions(
    { x: (canvas.width - width) / 2, y: (canvas.height - height) / 2, width, height },
    canvas,
  );
}

export function makeRoleTextNode(role: TextRole, canvas: CanvasSize, text = ''): PresetNode {
  return {
    id: mintNodeId(),
    type: 'text',
    ...centredBox({ width: 800, height: 100 }, canvas),
    ...roleFieldsOf(role),
    text,
    fontSize: 48,
    fontFamily: DEFAULT_FONT_FAMILY,
    fill: '#FFFFFF',
    align: 'center',
    verticalAlign: 'middle',
  };
}

export function makeSquare(canvas: CanvasSize): PresetNode {
  return {
    id: mintNodeId(),
    type: 'shape',
    ...centredBox({ width: 200, height: 200 }, canvas),
    shapeType: 'rectangle',
    fill: '#FFFFFF',
    cornerRadius: 0,
  };
}

/**
 * Copies that belong to no link, moved by `shift` in fractions. Nodes of one group form a new group, so a
 * copy never joins the group of its original.
 */
export function copiesOf(nodes: readonly PresetNode[], shift: Point = { x: 0, y: 0 }): PresetNode[] {
  const groups = Map.groupBy(nodes, (node) => node.groupId);
  const newGroupIds = new Map(
    [...groups].map(([groupId, members]) => [
      groupId,
      groupId && members.length > 1 ? mintSharedId('group') : undefined,
    ]),
  );

  return nodes.map(({ linkId, streamBackgroundKind, streamBandPosition, ...node }) => ({
    ...node,
    id: mintNodeId(),
    groupId: newGroupIds.get(node.groupId),
    x: node.x + shift.x,
    y: node.y + shift.y,
  }));
}

export function copyShiftOn(canvas: CanvasSize): Point {
  return { x: COPY_OFFSET_PX / canvas.width, y: COPY_OFFSET_PX / canvas.height };
}

/** Copies keep the place of their originals, but for a page on which they would cover something just like them. */
export function shiftBeside(
  page: readonly PresetNode[],
  copied: readonly PresetNode[],
  canvas: CanvasSize,
): Point {
  const isCovered = (node: PresetNode) =>
    copied.some(
      (copy) =>
        copy.x === node.x && copy.y === node.y && nodeContentSignature(copy) === nodeContentSignature(node),
    );
  return page.some(isCovered) ? copyShiftOn(canvas) : { x: 0, y: 0 };
}
