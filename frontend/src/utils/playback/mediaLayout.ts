import { normalizeRotation, rotatedFitSize, turnedSize } from '@shared/media/rotation';
import type { CanvasSize } from '@shared/presets/canvas';
import type { Box, MediaFit, PresetNode } from '@shared/presets/node';
import { type Crop, cropBoxRect, normalizedCrop, normalizedFit } from '@shared/presets/style/crop';
import type { CSSProperties } from 'react';

export interface LayoutBox extends CanvasSize {
  left: number;
  top: number;
}

export interface Turn {
  box: LayoutBox;
  from: string;
  /** The transform that the element ends with. */
  transform: string;
}

function centredOn(box: Box, { width, height }: CanvasSize): LayoutBox {
  return { left: box.x + (box.width - width) / 2, top: box.y + (box.height - height) / 2, width, height };
}

/** Where to lay an element out so that, turned about its centre, it covers the box. */
export function turnedLayoutBox(rotation: number | undefined, box: Box): LayoutBox {
  return centredOn(box, turnedSize(box, rotation));
}

/** Places the whole picture so that its crop fills the box. */
export function cropPlacementStyle(crop: Crop, box: Box) {
  const { x, y, width, height } = cropBoxRect(crop, box);
  return { left: box.x + x, top: box.y + y, width, height, objectFit: 'fill' } satisfies CSSProperties;
}

/** How a picture sits in its node's box, in percentages, so that it follows the box at any size. */
export function mediaFitStyle(node: Pick<PresetNode, 'fit' | 'crop'>) {
  const crop = normalizedCrop(node);
  const percentBox = { x: 0, y: 0, width: 100, height: 100 };
  const { x, y, width, height } = crop ? cropBoxRect(crop, percentBox) : percentBox;

  return {
    position: 'absolute',
    left: `${x}%`,
    top: `${y}%`,
    width: `${width}%`,
    height: `${height}%`,
    maxWidth: 'none',
    objectFit: crop ? 'fill' : normalizedFit(node.fit),
  } satisfies CSSProperties;
}

/** The shortest turn between two rotations, during which the picture also takes its new fitted size. */
export function turnBetween(
  from: number,
  to: number,
  natural: CanvasSize,
  box: Box,
  fit: MediaFit,
  prefix: string,
): Turn {
  const before = rotatedFitSize(natural, box, fit, from);
  const after = rotatedFitSize(natural, box, fit, to);
  const step = normalizeRotation(to - from);
  const startAngle = to - (step === 270 ? -90 : step);

  return {
    box: centredOn(box, after),
    from: `${prefix} rotate(${startAngle}deg) scale(${before.width / after.width}, ${before.height / after.height})`,
    transform: `${prefix} rotate(${to}deg) scale(1, 1)`,
  };
}
