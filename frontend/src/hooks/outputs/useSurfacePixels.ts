import type { CanvasSize } from '@shared/presets/canvas';
import { use } from 'react';
import { OwnerDocumentContext } from './ownerDocumentContext';
import { SurfaceContext } from './surfaceContext';

/** A preview is laid out like a whole screen and shown much smaller. */
const PREVIEW_PIXELS: CanvasSize = { width: 960, height: 540 };

/** How many pixels a slide gets where this is drawn. Null outside screens and their previews. */
export function useSurfacePixels(): CanvasSize | null {
  const surface = use(SurfaceContext);
  const density = use(OwnerDocumentContext).defaultView?.devicePixelRatio ?? 1;
  if (!surface) return null;

  return surface.kind === 'preview'
    ? PREVIEW_PIXELS
    : { width: surface.width * density, height: surface.height * density };
}
