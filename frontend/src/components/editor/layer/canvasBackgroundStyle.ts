import type { CSSProperties } from 'react';

const PLACEHOLDER_COLORS = ['transparent', 'gray', 'grey', '#808080'];

/** A canvas without a colour is black on an output, and a checkerboard wherever it is being designed. */
export function canvasBackgroundStyle(
  color: string | undefined,
  variant: 'normal' | 'small' = 'normal',
  mode: 'preview' | 'output' = 'preview',
): CSSProperties {
  if (color && !PLACEHOLDER_COLORS.includes(color)) return { background: color };
  if (mode === 'output') return { background: '#000000' };

  const tile = variant === 'small' ? 10 : 20;
  return { background: `repeating-conic-gradient(#1a1a1a 0 25%, #252525 0 50%) 0 0 / ${tile}px ${tile}px` };
}
