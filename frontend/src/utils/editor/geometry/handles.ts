import type { CropEdge } from '@shared/presets/style/cropEditing';

/** Which sides of a box a handle moves: -1 the near one, 1 the far one, 0 neither. */
export interface Handle {
  id: string;
  x: -1 | 0 | 1;
  y: -1 | 0 | 1;
}

/** Edges first, so that the corners are drawn over them. */
export const HANDLES: readonly Handle[] = [
  { id: 'n', x: 0, y: -1 },
  { id: 'e', x: 1, y: 0 },
  { id: 's', x: 0, y: 1 },
  { id: 'w', x: -1, y: 0 },
  { id: 'nw', x: -1, y: -1 },
  { id: 'ne', x: 1, y: -1 },
  { id: 'se', x: 1, y: 1 },
  { id: 'sw', x: -1, y: 1 },
];

const CURSORS = ['ew-resize', 'nwse-resize', 'ns-resize', 'nesw-resize'];

export const isCorner = (handle: Handle): boolean => handle.x !== 0 && handle.y !== 0;

export function cursorOf(handle: Handle, rotation: number): string | undefined {
  const degrees = (Math.atan2(handle.y, handle.x) * 180) / Math.PI + rotation;
  return CURSORS.at(Math.round(degrees / 45) % CURSORS.length);
}

/** The picture's own edges under a handle. A mirrored picture shows its left edge on the right. */
export function cropEdgesOf(
  handle: Handle,
  isFlippedX: boolean,
  isFlippedY: boolean,
): { x?: CropEdge; y?: CropEdge } {
  return {
    ...(handle.x !== 0 && { x: handle.x < 0 !== isFlippedX ? 'left' : 'right' }),
    ...(handle.y !== 0 && { y: handle.y < 0 !== isFlippedY ? 'top' : 'bottom' }),
  };
}
