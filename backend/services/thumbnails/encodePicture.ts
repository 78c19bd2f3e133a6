import { getImageLibrary } from '@backend/utils/imageLibrary';
import type { CanvasSize } from '@shared/presets/canvas';

export const THUMBNAIL_SIZE: CanvasSize = { width: 640, height: 360 };

const DEFAULT_JPEG_QUALITY = 85;

interface Encoding extends CanvasSize {
  format?: 'jpeg' | 'png';
  quality?: number;
}

/** Scales a picture to a size, showing all of it, and encodes it. */
export async function encodePicture(
  picture: Uint8Array,
  { width, height, format = 'jpeg', quality = DEFAULT_JPEG_QUALITY }: Encoding,
  fit: 'fill' | 'contain' = 'fill',
): Promise<Uint8Array> {
  const sharp = await getImageLibrary();
  const resized = sharp(picture).resize(Math.round(width), Math.round(height), { fit });

  return (format === 'png' ? resized.png() : resized.jpeg({ quality })).toBuffer();
}
