/*
 * Decides whether a single node hides the canvas behind it. Visibility, area, opacity and kind are
 * checked first, and the rotated corners only for a node that passes all of those.
 */
import type { CanvasSize } from './canvas';
import { nodeTypeOf, type PresetNode } from './node';
import { fillCss } from './style/fill';

const NEARLY_ALL = 0.9;
const CORNER_TOLERANCE_PX = 2;

function isOpaqueFill(fill: string | undefined): boolean {
  if (!fill || !fillCss(fill) || fill === 'transparent') return false;

  const components = /^(?:rgba|hsla)\((.*)\)$/i.exec(fill.trim())?.[1]?.split(',');
  // The fourth component is the alpha: 'rgba(0, 0, 0, 0.5)' gives 0.5 and fails, while a fill
  // without one counts as 1.
  const alpha = Number.parseFloat(components?.[3] ?? '1');
  return Number.isNaN(alpha) || alpha >= NEARLY_ALL;
}

function isOpaqueKind(node: PresetNode): boolean {
  const type = nodeTypeOf(node);
  return type === 'shape' ? isOpaqueFill(node.fill) : type !== 'text';
}

function coversEveryCorner(node: PresetNode, canvas: CanvasSize): boolean {
  const halfWidth = (node.width * canvas.width) / 2;
  const halfHeight = (node.height * canvas.height) / 2;
  const centreX = node.x * canvas.width + halfWidth;
  const centreY = node.y * canvas.height + halfHeight;
  const radians = ((node.rotation ?? 0) * Math.PI) / 180;
  const cos = Math.cos(radians);
  const sin = Math.sin(radians);

  // Each canvas corner is measured from the node's centre and turned back by its rotation, so that
  // it can be held against the half sizes of an upright box.
  return [-centreX, canvas.width - centreX].every((dx) =>
    [-centreY, canvas.height - centreY].every(
      (dy) =>
        Math.abs(dx * cos + dy * sin) <= halfWidth + CORNER_TOLERANCE_PX &&
        Math.abs(-dx * sin + dy * cos) <= halfHeight + CORNER_TOLERANCE_PX,
    ),
  );
}

/** Whether a stored node hides the whole canvas. */
export function isFullCoverNode(node: PresetNode, canvas: CanvasSize): boolean {
  // Area alone is not enough: a node of 1 by 0.95 passes that test, yet leaves a strip open and
  // fails at the corners.
  return (
    node.visible !== false &&
    node.width * node.height >= NEARLY_ALL &&
    (node.opacity ?? 1) >= NEARLY_ALL &&
    isOpaqueKind(node) &&
    coversEveryCorner(node, canvas)
  );
}
