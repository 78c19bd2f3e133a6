/*
 * Finds out whether WebGL2 works here and how large a picture it can draw. The measurement is kept
 * for the life of the module, with 0 for no support.
 */
import { createRendererLogger } from '@/utils/logger';
import { openAdjustContext, releaseContext } from './adjustContext';

const logger = createRendererLogger('Adjust');

let maxCanvasSize: number | undefined;

function measureMaxCanvasSize(): number {
  try {
    const gl = openAdjustContext(document.createElement('canvas'));
    if (!gl) return 0;

    // The viewport limit is a pair, width and height, hence the spread. The smallest limit counts.
    const size = Math.min(
      gl.getParameter(gl.MAX_TEXTURE_SIZE),
      gl.getParameter(gl.MAX_RENDERBUFFER_SIZE),
      ...gl.getParameter(gl.MAX_VIEWPORT_DIMS),
    );
    releaseContext(gl);
    return size;
  } catch {
    logger.warn('WebGL2 probe failed; Adjust is unavailable');
    return 0;
  }
}

/** `maxCanvasSize` is the longest side of a picture that this GPU can draw. */
export function probeAdjustSupport(): { supported: boolean; maxCanvasSize: number } {
  // A 0 is kept too, so a failed probe is not repeated.
  maxCanvasSize ??= measureMaxCanvasSize();

  return { supported: maxCanvasSize > 0, maxCanvasSize };
}

export function isAdjustSupported(): boolean {
  return probeAdjustSupport().supported;
}
