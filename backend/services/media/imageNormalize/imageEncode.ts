import { getImageLibrary } from '@backend/utils/imageLibrary';
import { MAX_LONG_EDGE_PX } from './imageNormalizeRule';

export interface EncodedImage {
  buffer: Buffer;
  ext: string;
}

const WITHIN_CAP = {
  width: MAX_LONG_EDGE_PX,
  height: MAX_LONG_EDGE_PX,
  fit: 'inside',
  withoutEnlargement: true,
} as const;

const JPEG_OPAQUE_LOSSY_OPTIONS = { quality: 88, chromaSubsampling: '4:2:0' };

/** Lossless sources are often graphics, and subsampling fringes red and blue text. */
const JPEG_OPAQUE_LOSSLESS_OPTIONS = { quality: 90, chromaSubsampling: '4:4:4' };

/** Counts every frame, so the library's limit for one picture would refuse ordinary motion backgrounds. */
const MAX_ANIMATION_PIXELS = 2 ** 32;

/** Upright, in sRGB and without metadata: a PNG when any pixel shows through, else a JPEG. */
export async function encodeStatic(source: Buffer, lossless: boolean): Promise<EncodedImage> {
  const sharp = await getImageLibrary();
  const { data, info } = await sharp(source, { failOn: 'error' })
    .autoOrient()
    .resize(WITHIN_CAP)
    .toColourspace('srgb')
    .raw()
    .toBuffer({ resolveWithObject: true });

  const { width, height, channels } = info;
  const raster = () => sharp(data, { raw: { width, height, channels } });

  if (channels === 4 && !(await raster().stats()).isOpaque) {
    return { buffer: await raster().png().toBuffer(), ext: 'png' };
  }

  const options = lossless ? JPEG_OPAQUE_LOSSLESS_OPTIONS : JPEG_OPAQUE_LOSSY_OPTIONS;
  return { buffer: await raster().jpeg(options).toBuffer(), ext: 'jpg' };
}

export async function resizeAnimated(source: Buffer, ext: 'gif' | 'webp'): Promise<EncodedImage> {
  const sharp = await getImageLibrary();
  const frames = sharp(source, { animated: true, failOn: 'error', limitInputPixels: MAX_ANIMATION_PIXELS });

  return { buffer: await frames.resize(WITHIN_CAP).toFormat(ext).toBuffer(), ext };
}
