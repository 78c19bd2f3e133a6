/*
 * Computes position changes that align nodes or space them evenly, and leaves applying them to the
 * caller. Nodes are measured by their visual bounds in canvas pixels, so a turned node counts with
 * the upright box it covers. The shift found for those bounds is then applied to the node's own
 * stored position, as a fraction of the canvas.
 */
import type { CanvasSize } from '@shared/presets/canvas';
import type { PresetNode } from '@shared/presets/node';
import { frameOf, unionOf, visualBounds } from './frame';

type Axis = 'x' | 'y';

/** Along which axis, and at which fraction of the boxes. */
const ALIGNMENTS = {
  left: ['x', 0],
  centerX: ['x', 0.5],
  right: ['x', 1],
  top: ['y', 0],
  centerY: ['y', 0.5],
  bottom: ['y', 1],
} as const;

export type Alignment = keyof typeof ALIGNMENTS;

const EXTENT = { x: 'width', y: 'height' } as const;

function measured(nodes: readonly PresetNode[], canvas: CanvasSize) {
  return nodes.map((node) => {
    const frame = frameOf(node, canvas);
    return { node, bounds: visualBounds(frame) };
  });
}

function moved(node: PresetNode, axis: Axis, pixels: number, canvas: CanvasSize) {
  const side = canvas[EXTENT[axis]];
  // On a side of 1920, a node at 0.25 that moves 30 pixels gets (480 + 30) / 1920 = 0.265625.
  return { id: node.id, changes: { [axis]: (Math.round(node[axis] * side) + pixels) / side } };
}

/** Several nodes align to the box around them all, a single one to the canvas. */
export function alignNodes(nodes: readonly PresetNode[], alignment: Alignment, canvas: CanvasSize) {
  const [axis, at] = ALIGNMENTS[alignment];
  const extent = EXTENT[axis];
  const targets = measured(nodes, canvas);
  const reference =
    targets.length > 1 ? unionOf(targets.map(({ bounds }) => bounds)) : { x: 0, y: 0, ...canvas };
  // For right, a reference at 100 with an extent of 400 puts the line at 500.
  const line = reference[axis] + reference[extent] * at;

  return targets.map(({ node, bounds }) =>
    moved(node, axis, line - bounds[axis] - bounds[extent] * at, canvas),
  );
}

/** Evens out the gaps between three or more nodes. */
export function distributeNodes(nodes: readonly PresetNode[], axis: Axis, canvas: CanvasSize) {
  if (nodes.length < 3) return [];

  const extent = EXTENT[axis];
  const targets = measured(nodes, canvas).sort((a, b) => a.bounds[axis] - b.bounds[axis]);
  const span = unionOf(targets.map(({ bounds }) => bounds));
  const filled = targets.reduce((sum, { bounds }) => sum + bounds[extent], 0);
  // Sizes of 100, 50 and 100 in a span of 400 leave gaps of 75. A negative gap makes crowded nodes
  // overlap evenly.
  const gap = (span[extent] - filled) / (targets.length - 1);
  let position = span[axis];

  return targets.map(({ node, bounds }) => {
    const update = moved(node, axis, position - bounds[axis], canvas);
    position += bounds[extent] + gap;
    return update;
  });
}
