/*
 * Makes a function that draws each frame with the adjustments onto one canvas, which is reused. A
 * returned picture therefore holds only until the next call.
 */
import type { AdjustValues } from '@shared/media/adjust/adjustValues';
import type { VideoSample } from 'mediabunny';
import { createAdjustRenderer } from '@/services/adjust/adjustRenderer';

/** Draws each frame with the values applied. Its context goes when the worker is terminated. */
export function createFrameProcessor(values: AdjustValues): (frame: VideoSample) => OffscreenCanvas {
  const canvas = new OffscreenCanvas(1, 1);
  const renderer = createAdjustRenderer(canvas, { preserveDrawingBuffer: true, premultipliedAlpha: true });
  if (!renderer) throw new Error('adjust-webgl2-unavailable');

  return (frame) => {
    // Setting a canvas size clears its buffer even when the value is the same, so it is set only
    // on a change.
    if (canvas.width !== frame.displayWidth) canvas.width = frame.displayWidth;
    if (canvas.height !== frame.displayHeight) canvas.height = frame.displayHeight;

    const picture = frame.toVideoFrame();
    try {
      if (!renderer.render(picture, values)) throw new Error('adjust-context-lost');
      return canvas;
    } finally {
      // Frees the frame's memory at once, also when drawing throws.
      picture.close();
    }
  };
}
