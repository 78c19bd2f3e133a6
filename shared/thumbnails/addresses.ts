import { MEDIA_URL_PREFIX } from '../media/libraryLayout';
import { isPresetFileId } from '../presets/document';

/** Inside the data folder. Also a path in a clip's address, hence the forward slash. */
export const THUMBNAILS_RELATIVE_DIR = 'presets/thumbnails';

/** A changed clip format takes the next name. */
export const CLIP_VARIANT = 'clip1';

const THUMBNAIL_VARIANT_PATTERN = /^[a-z0-9-]{1,32}$/;

/** A variant is a second picture of a preset, such as a layout without its text. */
export function isThumbnailVariant(name: unknown): name is string {
  return typeof name === 'string' && THUMBNAIL_VARIANT_PATTERN.test(name);
}

/** Pages cache an address for a year, so a new picture reaches them only through a new timestamp. */
export function getThumbnailProtocolUrl(
  presetId: string,
  {
    variant,
    version = 0,
    timestamp = Date.now(),
  }: { variant?: string; version?: number; timestamp?: number } = {},
): string {
  return `thumbnail://${presetId}?${variant ? `variant=${variant}&` : ''}v=${version}&t=${Math.round(timestamp)}`;
}

/** A looping video seeks, which takes the ranges that only the media scheme serves. */
export function buildClipMediaUrl(presetId: string, timestamp: number): string {
  if (!isPresetFileId(presetId)) throw new Error('Invalid preset id');

  return `${MEDIA_URL_PREFIX}${THUMBNAILS_RELATIVE_DIR}/${presetId}.${CLIP_VARIANT}.mp4?v=${Math.round(timestamp)}`;
}

/** The preset that a picture's address names; none for any other address. */
export function presetIdOfThumbnailUrl(url: string | undefined): string | undefined {
  const id = url?.match(/^thumbnail:\/\/([^/?#]*)/i)?.[1];
  return isPresetFileId(id) ? id : undefined;
}
