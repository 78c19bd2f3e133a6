/*
 * The last step of a capture, whether its picture is stored or answered as bytes.
 */
import { getImageLibrary } from '@backend/utils/imageLibrary';
import type { CanvasSize } from '@shared/presets/canvas';

const DEFAULT_JPEG_QUALITY = 85;

interface Encoding extends CanvasSize {
  format?: 'jpeg' | 'png';
  quality?: number;
}

/** Scales a picture to a size and encodes it. */
export async function encodePicture(
  picture: Uint8Array,
  { width, height, format = 'jpeg', quality = DEFAULT_JPEG_QUALITY }: Encoding,
): Promise<Uint8Array> {
  const sharp = await getImageLibrary();
  // `fill` neither crops nor adds bars, so a size of another shape distorts the picture.
  const resized = sharp(picture).resize(Math.round(width), Math.round(height), { fit: 'fill' });

  // Quality applies to JPEG only.
  return (format === 'png' ? resized.png() : resized.jpeg({ quality })).toBuffer();
}
