/**
 * Decides from the facts of a decoded picture whether its bytes stay as they are or are
 * re-encoded, without reading the file itself. Both caps are inclusive, and the encoders shrink to
 * the same long edge that is compared here.
 */
export const MAX_LONG_EDGE_PX = 3840;
export const MAX_KEEP_BYTES = 20 * 1024 ** 2;

const LOSSY_SOURCE_EXTENSIONS = ['jpg', 'jpeg', 'jfif', 'jpe', 'heic', 'heif', 'webp', 'avif'];

export interface ImageFacts {
  format: string;
  width: number;
  height: number;
  orientation?: number;
  isCmyk: boolean;
  is16Bit: boolean;
  isAnimated: boolean;
  /** The size of the operator's file. */
  byteLength: number;
}

export type ImageAction = 'keep' | 'static' | 'animated-gif' | 'animated-webp';

export function isLossySourceExt(ext: string): boolean {
  return LOSSY_SOURCE_EXTENSIONS.includes(ext);
}

export function decideImageAction(facts: ImageFacts): ImageAction {
  const { format, isAnimated } = facts;
  const isWithinCap =
    Math.max(facts.width, facts.height) <= MAX_LONG_EDGE_PX && facts.byteLength <= MAX_KEEP_BYTES;

  // The image library cannot write an animated PNG: a re-encode would keep only the first frame.
  if (isAnimated && format === 'png') return 'keep';
  if (isAnimated && (format === 'gif' || format === 'webp'))
    return isWithinCap ? 'keep' : `animated-${format}`;

  // HEIF, TIFF and still WebP or GIF are never plain, so they go to 'static' at any size.
  const isPlainFormat = format === 'jpeg' || (format === 'png' && !facts.is16Bit);
  // No recorded orientation counts as 1, which is upright.
  const isUpright = (facts.orientation ?? 1) === 1;

  const isCompliant = isPlainFormat && isWithinCap && isUpright && !facts.isCmyk;

  return isCompliant ? 'keep' : 'static';
}
