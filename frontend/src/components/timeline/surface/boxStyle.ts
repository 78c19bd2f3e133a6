import type { Box } from '@shared/presets/node';
import type { CSSProperties } from 'react';

/** Places an element at a box of the layout, grown by `outset` on every side. */
export function boxStyle({ x, y, width, height }: Box, outset = 0): CSSProperties {
  return {
    position: 'absolute',
    left: x - outset,
    top: y - outset,
    width: width + 2 * outset,
    height: height + 2 * outset,
  };
}
