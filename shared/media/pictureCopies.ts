import { extOf } from './extensions';

/** The widths of the 16:9 frames that a photo's copies fill: a projector's, and that of a preview or a small screen. */
export const PICTURE_COPY_WIDTHS = [960, 1920] as const;

export type PictureCopyWidth = (typeof PICTURE_COPY_WIDTHS)[number];

const COPIED_EXTENSIONS = ['jpg', 'jpeg', 'png'];
const PARAMETER = 'copy';

/** Asks for a photo at the size at which it is shown. The master answers where it is small enough itself. */
export function withPictureCopy(url: string, width: PictureCopyWidth): string {
  return url.startsWith('media://') && COPIED_EXTENSIONS.includes(extOf(url))
    ? `${url}?${PARAMETER}=${width}`
    : url;
}

export function askedPictureCopy(url: string): PictureCopyWidth | undefined {
  const asked = Number(new URL(url).searchParams.get(PARAMETER));
  return PICTURE_COPY_WIDTHS.find((width) => width === asked);
}
