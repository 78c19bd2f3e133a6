import { PICTURE_COPY_WIDTHS, withPictureCopy } from '@shared/media/pictureCopies';
import { normalizeRotation } from '@shared/media/rotation';
import type { CanvasSize } from '@shared/presets/canvas';
import type { Crop } from '@shared/presets/style/crop';
import { mediaUrlOf } from './mediaPaths';

interface ShownPicture {
  /** An address or a library path. */
  source: string;
  crop?: Crop;
  rotation?: number;
}

/**
 * The address of a picture that fills a screen of this many pixels. A photo comes as its smallest copy that
 * loses nothing there: a zoomed one needs more of its pixels, and a turned one other ones.
 */
export function pictureForScreen({ source, crop, rotation }: ShownPicture, screen: CanvasSize): string {
  const url = mediaUrlOf(source);
  if (normalizeRotation(rotation) % 180 !== 0) return url;

  const frameWidth = Math.max(screen.width, (screen.height * 16) / 9);
  const neededWidth = frameWidth / Math.min(crop?.width ?? 1, crop?.height ?? 1);
  const copyWidth = PICTURE_COPY_WIDTHS.find((width) => width >= Math.floor(neededWidth));
  return copyWidth ? withPictureCopy(url, copyWidth) : url;
}
