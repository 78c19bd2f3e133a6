import type { Point, PresetNode } from '../node';

/** Applied about the centre of the node's box. */
export function cssTransformOf({
  rotation = 0,
  scaleX = 1,
  scaleY = 1,
}: Pick<PresetNode, 'rotation' | 'scaleX' | 'scaleY'>): string | undefined {
  const parts = [
    rotation !== 0 && `rotate(${rotation}deg)`,
    scaleX !== 1 && `scaleX(${scaleX})`,
    scaleY !== 1 && `scaleY(${scaleY})`,
  ];
  return parts.filter(Boolean).join(' ') || undefined;
}

/** A pointer movement on screen, as seen by a rotated or flipped node. */
export function toNodeFrameDelta(
  dx: number,
  dy: number,
  rotation: number,
  isFlippedX = false,
  isFlippedY = false,
): Point {
  const radians = ((rotation % 360) * Math.PI) / 180;
  const x = dx * Math.cos(radians) + dy * Math.sin(radians);
  const y = -dx * Math.sin(radians) + dy * Math.cos(radians);

  // Adding zero turns a negative zero into zero.
  return { x: (isFlippedX ? -x : x) + 0, y: (isFlippedY ? -y : y) + 0 };
}
