import { statSync } from 'node:fs';
import { join } from 'node:path';
import { removeWithRetry } from '@backend/utils/files/renameWithRetry';
import { WEBP_DATA_URL_PREFIX } from '@shared/media/libraryLayout';
import { isWebpBytes } from '@shared/media/mediaByteSniff';

const SUPERSEDED_THUMB_FILENAMES = ['thumb.webp', 'thumb2.webp', 'thumb3.webp'];

/** Anything smaller is a truncated write. */
const MIN_VALID_THUMB_BYTES = 100;
const MAX_VALID_THUMB_BYTES = 1_000_000;

/** Synchronous, because a listing asks thousands of times and a trip to the thread pool costs far more than the answer. */
export function isValidThumbFile(thumbPath: string): boolean {
  try {
    return statSync(thumbPath).size >= MIN_VALID_THUMB_BYTES;
  } catch {
    return false;
  }
}

/** The bytes of a thumbnail that a page made, or null when they are not plausibly one. */
export function decodeWebpThumbDataUrl(dataUrl: string): Buffer | null {
  const base64 = dataUrl.slice(WEBP_DATA_URL_PREFIX.length);
  if (!dataUrl.startsWith(WEBP_DATA_URL_PREFIX) || !/^[A-Za-z0-9+/]+={0,2}$/.test(base64)) return null;

  const bytes = Buffer.from(base64, 'base64');
  const plausibleSize = bytes.length >= MIN_VALID_THUMB_BYTES && bytes.length <= MAX_VALID_THUMB_BYTES;

  return plausibleSize && isWebpBytes(bytes) ? bytes : null;
}

export async function removeSupersededThumbs(itemDir: string): Promise<void> {
  await Promise.allSettled(SUPERSEDED_THUMB_FILENAMES.map((name) => removeWithRetry(join(itemDir, name))));
}

/**
 * A tiny plain picture compresses to less than counts as a whole file, and would be made again at every
 * listing. Readers ignore what follows the length that the container declares.
 */
export function padToValidThumb(webp: Buffer): Buffer {
  return webp.length < MIN_VALID_THUMB_BYTES ? Buffer.concat([webp], MIN_VALID_THUMB_BYTES) : webp;
}
