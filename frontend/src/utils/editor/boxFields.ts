import { type CanvasSize, toFractionX, toFractionY, toPixelsX, toPixelsY } from '@shared/presets/canvas';
import type { PresetNode } from '@shared/presets/node';
import { isCroppableNode } from '@shared/presets/style/crop';
import type { NodeChanges } from './document/links';
import { frameChanges, frameOf } from './geometry/frame';
import { normalizeAngle } from './geometry/snapping';

/** A photo or a video is never stretched. */
export const keepsProportions = isCroppableNode;

/** The change for a typed angle. It turns the box about its centre, as the handle does. */
export function turnedTo(node: PresetNode, degrees: number, canvas: CanvasSize): NodeChanges {
  return frameChanges(node, { ...frameOf(node, canvas), rotation: normalizeAngle(degrees) }, canvas);
}

/** The change for a typed width or height in pixels. With `inProportion`, the other side follows. */
export function resizedTo(
  node: PresetNode,
  side: 'width' | 'height',
  pixels: number,
  inProportion: boolean,
  canvas: CanvasSize,
): Partial<PresetNode> {
  const isWidth = side === 'width';
  const typed = isWidth ? { width: toFractionX(pixels, canvas) } : { height: toFractionY(pixels, canvas) };
  const hasProportions = toPixelsX(node.width, canvas) > 0 && toPixelsY(node.height, canvas) > 0;
  if (!inProportion || !hasProportions) return typed;

  const ratio = (node.width * canvas.width) / (node.height * canvas.height);
  const exact = isWidth ? pixels / ratio : pixels * ratio;
  const other = keepsProportions(node) ? exact : Math.max(1, Math.round(exact));

  return {
    ...typed,
    ...(isWidth ? { height: toFractionY(other, canvas) } : { width: toFractionX(other, canvas) }),
  };
}
