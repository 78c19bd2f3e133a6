import type { CanvasSize } from '@shared/presets/canvas';
import type { Box, MediaFit } from '@shared/presets/node';
import type { Crop } from '@shared/presets/style/crop';
import { useEffect, useEffectEvent } from 'react';
import { useMediaPlacement } from '@/hooks/playback/useMediaPlacement';
import { decodedPictures } from '@/services/playback/decoding/DecodedPictures';
import { CANVAS_DRAWN_ATTRIBUTE, CANVAS_DRAWN_EVENT } from '@/services/playback/mediaReadiness';
import { createRendererLogger } from '@/utils/logger';

interface CanvasBackgroundImageProps {
  /** A loadable address. */
  src: string;
  box: Box;
  fit: MediaFit;
  rotation?: number;
  crop?: Crop;
  isPreview: boolean;
  onReady(): void;
  onDecodeError(): void;
}

const logger = createRendererLogger('CanvasBackgroundImage');

/** Both leave room to grow while the picture shows: a window on its way to full screen, a panel that is widened. */
const LEAST_DENSITY = { output: 1, preview: 0.5 };

/** Above 1 on an output that is larger than the design canvas. */
function screenPixelsPerCanvasPixel(canvas: HTMLCanvasElement): number {
  const { width, height } = canvas.getBoundingClientRect();
  const scale = Math.hypot(width, height) / Math.hypot(canvas.offsetWidth, canvas.offsetHeight);

  return scale * (canvas.ownerDocument.defaultView?.devicePixelRatio ?? 1) || 1;
}

function paint(canvas: HTMLCanvasElement, bitmap: ImageBitmap, shown: CanvasSize): void {
  const context = canvas.getContext('2d');
  if (!context) throw new Error('no-2d-context');

  // The bitmap may have been decoded for a larger screen.
  const scale = Math.min(1, Math.max(shown.width / bitmap.width, shown.height / bitmap.height));
  canvas.width = Math.max(1, Math.round(bitmap.width * scale));
  canvas.height = Math.max(1, Math.round(bitmap.height * scale));
  context.drawImage(bitmap, 0, 0, canvas.width, canvas.height);
  canvas.setAttribute(CANVAS_DRAWN_ATTRIBUTE, '1');
  canvas.dispatchEvent(new Event(CANVAS_DRAWN_EVENT));
}

const drawnSizeOf = (canvas: HTMLCanvasElement) =>
  canvas.hasAttribute(CANVAS_DRAWN_ATTRIBUTE) ? canvas : null;

/** A large still background. Unlike an image element, a canvas can say exactly when it is on screen. */
export function CanvasBackgroundImage({
  src,
  box,
  fit,
  rotation,
  crop,
  isPreview,
  onReady,
  onDecodeError,
}: CanvasBackgroundImageProps) {
  const { ref, style } = useMediaPlacement<HTMLCanvasElement>({
    box,
    fit,
    rotation,
    crop,
    resetKey: src,
    readNaturalSize: drawnSizeOf,
    transformPrefix: 'translateZ(0)',
  });
  const { width, height, objectFit } = style;

  const draw = useEffectEvent(
    async (canvas: HTMLCanvasElement, shown: CanvasSize, shownFit: MediaFit, signal: AbortSignal) => {
      try {
        const bitmap = await decodedPictures.get(src, shown, shownFit);
        if (signal.aborted) return;

        paint(canvas, bitmap, shown);
        onReady();
      } catch (error) {
        if (signal.aborted) return;

        logger.warn('Canvas bg path failed — falling back to <img>', error);
        // Whoever waits for this canvas must not wait for its time limit.
        canvas.dispatchEvent(new Event(CANVAS_DRAWN_EVENT));
        onDecodeError();
      }
    },
  );

  useEffect(() => {
    const canvas = ref.current;
    if (!canvas) return;

    const density = Math.max(
      screenPixelsPerCanvasPixel(canvas),
      LEAST_DENSITY[isPreview ? 'preview' : 'output'],
    );
    const drawing = new AbortController();
    void draw(canvas, { width: width * density, height: height * density }, objectFit, drawing.signal);
    return () => drawing.abort();
  }, [ref, width, height, objectFit, isPreview]);

  // Left to the garbage collector, the pixels of many past photos would pile up.
  useEffect(() => {
    const canvas = ref.current;
    return () => {
      if (canvas && !canvas.isConnected) canvas.width = 0;
    };
  }, [ref]);

  return <canvas ref={ref} data-bg-canvas="1" style={{ ...style, pointerEvents: 'none' }} />;
}
