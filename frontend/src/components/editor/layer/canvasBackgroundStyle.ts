import { isUnsetCanvasBackground, outputCanvasBackground } from '@shared/presets/style/canvasBackground';
import type { CSSProperties } from 'react';

/** A canvas without a colour is black on an output, and a checkerboard wherever it is being designed. */
export function canvasBackgroundStyle(
  color: string | undefined,
  variant: 'normal' | 'small' = 'normal',
  mode: 'preview' | 'output' = 'preview',
): CSSProperties {
  const tile = variant === 'small' ? 10 : 20;
  const background =
    mode === 'output' || !isUnsetCanvasBackground(color)
      ? outputCanvasBackground(color)
      : `repeating-conic-gradient(#1a1a1a 0 25%, #252525 0 50%) 0 0 / ${tile}px ${tile}px`;

  // A contrast theme of the system recolours the program, never a design.
  return { background, forcedColorAdjust: 'none' };
}
