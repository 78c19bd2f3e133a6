import { existsSync, statSync } from 'node:fs';
import { readdir } from 'node:fs/promises';
import { join } from 'node:path';
import { isAbsenceError } from '@backend/utils/files/pathExists';
import { removeWithRetry } from '@backend/utils/files/renameWithRetry';
import { createLogger } from '@backend/utils/logger';
import { isPresetFileId } from '@shared/presets/document';
import { isThumbnailVariant } from '@shared/thumbnails/addresses';
import { errorFields } from '@shared/utils/errorName';

/** In the order in which they are looked for. */
export const THUMBNAIL_EXTENSIONS = ['jpg', 'jpeg', 'webp', 'png', 'mp4'];
const VARIANT_FILE = new RegExp(`^([^.]+)\\.([a-z0-9-]{1,32})\\.(?:${THUMBNAIL_EXTENSIONS.join('|')})$`);
/** Anything smaller is a torn write. */
const SMALLEST_PICTURE_BYTES = 100;

const log = createLogger('ThumbnailService');

interface Deletion {
  deleted: number;
  complete: boolean;
}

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

/** Goes on past a file that cannot be deleted, logging `warning`. Throws when the folder cannot be listed. */
export async function deleteThumbnailFiles(
  folder: string,
  isDoomed: (name: string) => boolean,
  warning: string,
): Promise<Deletion> {
  const names = (await readdir(folder)).filter(isDoomed);
  let deleted = 0;

  for (const name of names) {
    try {
      await removeWithRetry(join(folder, name));
      deleted += 1;
    } catch (error) {
      log.warn(warning, { name, ...errorFields(error) });
    }
  }
  return { deleted, complete: deleted === names.length };
}

/** A preset's backgrounds and clip, but not its main picture. Answers how many there were. */
export async function deleteVariantFiles(folder: string, presetId: string): Promise<number> {
  const isVariant = (name: string) => name.match(VARIANT_FILE)?.[1] === presetId;

  return deleteThumbnailFiles(folder, isVariant, 'Could not delete stale thumbnail variant').then(
    ({ deleted }) => deleted,
    () => 0,
  );
}

/** The first generation of text-free backgrounds was taken before the page had finished drawing. */
export async function deleteLegacyVariantFiles(folder: string): Promise<Deletion> {
  const isLegacy = (name: string) => name.match(VARIANT_FILE)?.[2]?.startsWith('bg-') ?? false;

  try {
    return await deleteThumbnailFiles(folder, isLegacy, 'Failed to delete legacy baked background');
  } catch (error) {
    const complete = isAbsenceError(error);
    if (!complete) log.warn('Could not list thumbnails to retire v1 baked backgrounds', errorFields(error));
    return { deleted: 0, complete };
  }
}
