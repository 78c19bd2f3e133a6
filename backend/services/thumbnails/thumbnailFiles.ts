import { existsSync, statSync } from 'node:fs';
import { readdir, rm } from 'node:fs/promises';
import { join } from 'node:path';
import { createLogger } from '@backend/utils/logger';
import { isAbsenceError } from '@backend/utils/pathExists';
import { isPresetFileId } from '@shared/presets/document';
import { isThumbnailVariant } from '@shared/thumbnails/addresses';
import { errorFields } from '@shared/utils/errorName';

/** In the order in which they are looked for. */
export const THUMBNAIL_EXTENSIONS = ['jpg', 'jpeg', 'webp', 'png', 'mp4'];
/** Anything smaller is a torn write. */
const SMALLEST_PICTURE_BYTES = 100;

const log = createLogger('ThumbnailService');

/** The one place where an id and a variant become a path. Neither can hold a dot or a separator. */
export function getThumbnailPathFor(
  folder: string,
  presetId: string,
  extension: string,
  variant?: string,
): string {
  if (!isPresetFileId(presetId) || (variant && !isThumbnailVariant(variant))) {
    throw new Error('Thumbnail path escapes the thumbnails directory');
  }
  return join(folder, [presetId, variant, extension].filter(Boolean).join('.'));
}

/** The one answer to where a preset's picture is. The path in the index goes stale when the data folder moves. */
export function findThumbnailFile(folder: string, presetId: string, variant?: string): string | null {
  if (!isPresetFileId(presetId)) return null;

  const candidates = THUMBNAIL_EXTENSIONS.map((extension) =>
    getThumbnailPathFor(folder, presetId, extension, variant),
  );
  return candidates.find(existsSync) ?? null;
}

/** When a preset's picture was taken, in whole milliseconds; null without a usable one. */
export function readThumbnailUpdatedAt(folder: string, presetId: string, variant?: string): number | null {
  const path = findThumbnailFile(folder, presetId, variant);
  const stats = path && statSync(path, { throwIfNoEntry: false });
  return stats && stats.size >= SMALLEST_PICTURE_BYTES ? Math.floor(stats.mtimeMs) : null;
}

/** Answers whether all of them are gone. Never throws. */
export async function deleteThumbnailFiles(
  folder: string,
  isDoomed: (name: string) => boolean,
): Promise<boolean> {
  try {
    const names = await readdir(folder);
    await Promise.all(names.filter(isDoomed).map((name) => rm(join(folder, name), { force: true })));
    return true;
  } catch (error) {
    if (isAbsenceError(error)) return true;

    log.warn('Could not delete stale thumbnails', errorFields(error));
    return false;
  }
}
