import type { MediaType } from './mediaItem';

/** How many leading bytes of a file every test here needs. */
export const SNIFF_BYTES = 16;

function hasSignature(bytes: Uint8Array, signature: string, offset = 0): boolean {
  return [...signature].every((character, index) => bytes[offset + index] === character.charCodeAt(0));
}

export function isWebpBytes(bytes: Uint8Array): boolean {
  return hasSignature(bytes, 'RIFF') && hasSignature(bytes, 'WEBP', 8);
}

export function isWebmBytes(bytes: Uint8Array): boolean {
  return hasSignature(bytes, '\x1a\x45\xdf\xa3');
}

const PHOTO_SIGNATURES = ['\xff\xd8\xff', '\x89PNG\r\n\x1a\n', 'GIF87a', 'GIF89a'];

/** What a file's first bytes really are, whatever its name claims. */
export function sniffMediaKind(bytes: Uint8Array, options: { allowWebm?: boolean } = {}): MediaType | null {
  if (isWebpBytes(bytes) || PHOTO_SIGNATURES.some((signature) => hasSignature(bytes, signature)))
    return 'photo';
  if (hasSignature(bytes, 'ftyp', 4) || (options.allowWebm && isWebmBytes(bytes))) return 'video';

  return null;
}
