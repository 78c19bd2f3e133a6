import type { Box } from '@shared/presets/node';

/** Places a box of the canvas in an unscaled overlay, where lines and handles keep their size at any zoom. */
export function screenBoxStyle({ x, y, width, height }: Box, scale: number) {
  return { left: x * scale, top: y * scale, width: width * scale, height: height * scale };
}
