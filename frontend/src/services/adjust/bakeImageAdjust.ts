/*
 * Bakes slider values into a picture file: decodes it, shrinks it to what the GPU can draw, runs
 * it through the adjust renderer off screen and encodes the result. A failed step rejects, so no
 * caller gets an unadjusted picture. The bitmap and the renderer are let go in `finally` blocks,
 * on failure as well.
 */
import type { AdjustValues } from '@shared/media/adjust/adjustValues';
import { mimeForMediaExt } from '@shared/media/extensions';
import { createAdjustRenderer } from './adjustRenderer';
import { probeAdjustSupport } from './adjustSupport';

const QUALITY = 0.9;
const SCAN_ROWS = 256;
/**
 * Turns the pixels as the photo's orientation says, and leaves colours unmultiplied by alpha, as
 * the shader expects.
 */
const DECODING: ImageBitmapOptions = { imageOrientation: 'from-image', premultiplyAlpha: 'none' };

interface BakedImage {
  blob: Blob;
  mimeType: string;
  extension: 'jpg' | 'png' | 'webp';
  width: number;
  height: number;
}

async function decodeWithin(blob: Blob, maxSide: number): Promise<ImageBitmap> {
  const picture = await createImageBitmap(blob, DECODING);
  const factor = maxSide / Math.max(picture.width, picture.height);
  if (factor >= 1) return picture;

  // With a limit of 8192, a picture of 12000 × 6000 becomes 8192 × 4096. The floor of 1 keeps a
  // very thin one from losing a side.
  const scaled = (side: number) => Math.max(1, Math.round(side * factor));
  const size = { resizeWidth: scaled(picture.width), resizeHeight: scaled(picture.height) };
  // Closed before the second decoding, so that both bitmaps are not held at once.
  picture.close();

  return createImageBitmap(blob, { ...DECODING, ...size, resizeQuality: 'high' });
}

/** In strips, so that a large photo is never held twice. */
function hasTransparency(picture: ImageBitmap): boolean {
  const { width, height } = picture;
  const context = new OffscreenCanvas(width, Math.min(height, SCAN_ROWS)).getContext('2d', {
    willReadFrequently: true,
  });
  if (!context) throw new Error('adjust-bake-no-2d-context');

  for (let top = 0; top < height; top += SCAN_ROWS) {
    // Clears the strip before. Otherwise its opaque pixels would show through a transparent one
    // and hide it from the scan.
    context.reset();
    context.drawImage(picture, 0, -top);

    const { data } = context.getImageData(0, 0, width, Math.min(SCAN_ROWS, height - top));
    for (let alpha = 3; alpha < data.length; alpha += 4) if (data[alpha] !== 255) return true;
  }

  return false;
}

async function drawAndEncode(picture: ImageBitmap, values: AdjustValues, type: string): Promise<Blob> {
  const canvas = new OffscreenCanvas(picture.width, picture.height);
  // The drawing buffer is preserved because `convertToBlob` reads it after the drawing is done.
  const renderer = createAdjustRenderer(canvas, { preserveDrawingBuffer: true, requireFullSize: true });
  if (!renderer) throw new Error('adjust-unsupported');

  try {
    if (!renderer.render(picture, values)) throw new Error('adjust-context-lost');

    const blob = await canvas.convertToBlob({ type, quality: QUALITY }).catch(() => null);
    if (!blob) throw new Error('adjust-bake-encode-failed');
    // A browser that cannot encode the type gives a PNG instead, which would not match the
    // extension.
    if (blob.type !== type) throw new Error('adjust-bake-encode-unsupported');
    return blob;
  } finally {
    renderer.dispose();
  }
}

/** The picture with the values applied: a PNG when any of it shows through, else a JPEG, unless WebP is asked for. */
export async function bakeImageAdjust(
  source: Blob,
  values: AdjustValues,
  { format }: { format?: 'webp' } = {},
): Promise<BakedImage> {
  const { supported, maxCanvasSize } = probeAdjustSupport();
  if (!supported) throw new Error('adjust-unsupported');

  const picture = await decodeWithin(source, maxCanvasSize);

  try {
    // JPEG has no alpha, so the scan is skipped for it, as it is when a format is asked for.
    const extension = format ?? (source.type !== 'image/jpeg' && hasTransparency(picture) ? 'png' : 'jpg');
    const mimeType = mimeForMediaExt(extension);
    const blob = await drawAndEncode(picture, values, mimeType);

    return { blob, mimeType, extension, width: picture.width, height: picture.height };
  } finally {
    picture.close();
  }
}
