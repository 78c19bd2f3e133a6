import { existsSync, statSync } from 'node:fs';
import { join } from 'node:path';
import { getImageLibrary } from '@backend/utils/imageLibrary';
import { createLogger } from '@backend/utils/logger';
import { writeFileAtomic } from '@backend/utils/writeFileAtomic';
import { isPresetFileId } from '@shared/presets/document';
import { errorFields } from '@shared/utils/errorName';

const THUMBNAIL_EXTENSIONS = ['jpg', 'jpeg', 'webp', 'png', 'mp4'];
/** Anything smaller is a torn write. */
const SMALLEST_PICTURE_BYTES = 100;

const log = createLogger('Thumbnails');

/** The one answer to where a preset's picture is. The path in the index goes stale when the data folder moves. */
export function findThumbnailFile(folder: string, presetId: string): string | null {
  if (!isPresetFileId(presetId)) return null;
  return (
    THUMBNAIL_EXTENSIONS.map((extension) => join(folder, `${presetId}.${extension}`)).find(existsSync) ?? null
  );
}

/** When a preset's picture was taken, in whole milliseconds; null without a usable one. */
export function readThumbnailUpdatedAt(folder: string, presetId: string): number | null {
  const path = findThumbnailFile(folder, presetId);
  const stats = path && statSync(path, { throwIfNoEntry: false });
  return stats && stats.size >= SMALLEST_PICTURE_BYTES ? Math.floor(stats.mtimeMs) : null;
}

/** Makes a preset's picture from a data URL of the editor's stage. Answers its path, or none on failure. */
export async function saveStagePicture(
  folder: string,
  presetId: string,
  dataUrl: string,
): Promise<string | undefined> {
  try {
    if (!isPresetFileId(presetId)) throw new Error('Invalid preset id');

    const sharp = await getImageLibrary();
    const stage = Buffer.from(dataUrl.slice(dataUrl.indexOf(',') + 1), 'base64');
    const path = join(folder, `${presetId}.jpg`);
    await writeFileAtomic(path, await sharp(stage).resize(640, 360).jpeg().toBuffer());
    return path;
  } catch (error) {
    log.warn('The picture of a preset could not be made', errorFields(error));
    return undefined;
  }
}
