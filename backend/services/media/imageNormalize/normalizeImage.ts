import { logger } from '@backend/utils/logger';
import { type ConverterHost, decodeImageSource, systemConverterHost } from './imageDecode';
import { type EncodedImage, encodeStatic, resizeAnimated } from './imageEncode';
import { decideImageAction, isLossySourceExt } from './imageNormalizeRule';
import { stripJpegApp1 } from './imageSegments';

/**
 * The bytes that the library keeps of a photo: an upright JPEG or PNG of at most 3840 pixels, or an
 * animation in its own format. No JPEG keeps its EXIF block. The operator's file is never changed.
 */
export async function normalizeImage(
  srcPath: string,
  ext: string,
  host: ConverterHost = systemConverterHost,
): Promise<EncodedImage> {
  const { bytes, facts, converted } = await decodeImageSource(srcPath, ext, host);
  const action = converted ? 'static' : decideImageAction(facts);

  if (action === 'static') return encodeStatic(bytes, !isLossySourceExt(ext));
  if (action === 'animated-gif') return resizeAnimated(bytes, 'gif');
  if (action === 'animated-webp') return resizeAnimated(bytes, 'webp');
  if (facts.format !== 'jpeg') return { buffer: bytes, ext: facts.format };

  const stripped = stripJpegApp1(bytes);
  if (stripped) return { buffer: stripped, ext: 'jpg' };

  logger.warn('Kept JPEG failed the lossless EXIF strip; falling back to re-encode');
  return encodeStatic(bytes, false);
}
