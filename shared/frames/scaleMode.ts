import type { CanvasSize } from '../presets/canvas';

const SCALE_MODES = ['fit', 'fill', 'stretch'] as const;

/** How a slide is fitted to a screen of another shape: with bars, cropped, or distorted. */
export type ScaleMode = (typeof SCALE_MODES)[number];

export const DEFAULT_SCALE_MODE: ScaleMode = 'fit';

export interface Placement {
  left: number;
  top: number;
  scaleX: number;
  scaleY: number;
}

/** Where a design canvas lies on a surface. Every layer of a surface uses this, so they all line up. */
export function placeCanvas(
  canvas: CanvasSize,
  surface: CanvasSize,
  mode: ScaleMode = DEFAULT_SCALE_MODE,
): Placement {
  const across = surface.width / canvas.width;
  const down = surface.height / canvas.height;
  if (mode === 'stretch') return { left: 0, top: 0, scaleX: across, scaleY: down };

  const scale = mode === 'fill' ? Math.max(across, down) : Math.min(across, down);
  return {
    left: (surface.width - canvas.width * scale) / 2,
    top: (surface.height - canvas.height * scale) / 2,
    scaleX: scale,
    scaleY: scale,
  };
}
