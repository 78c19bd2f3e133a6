import { existsSync } from 'node:fs';
import type { PresetFiles } from '@backend/db/presetDb/PresetFiles';
import { createLogger } from '@backend/utils/logger';
import { writeFileAtomic } from '@backend/utils/writeFileAtomic';
import { errorFields } from '@shared/utils/errorName';
import { encodePicture, THUMBNAIL_SIZE } from './encodePicture';
import { deleteThumbnailFiles, getThumbnailPathFor } from './thumbnailFiles';

const log = createLogger('ThumbnailService');

/** Pictures were once numbered. But "hymn-1.png" may just as well be the picture of the preset "hymn-1". */
function isNumberedPictureOf(files: PresetFiles, presetId: string, name: string): boolean {
  const [, baseName, ownerId] = name.match(/^((.+)[_-]v?\d+)\.png$/) ?? [];
  return baseName !== undefined && ownerId === presetId && !existsSync(files.pathOf(baseName));
}

/** Makes a preset's picture from a data URL of the editor's stage. Answers its path, or none on failure. */
export async function saveStagePicture(
  files: PresetFiles,
  presetId: string,
  dataUrl: string,
): Promise<string | undefined> {
  try {
    const path = getThumbnailPathFor(files.thumbnailsDir, presetId, 'jpg');
    if (!dataUrl.startsWith('data:image/')) throw new TypeError('Not a picture');

    const stage = Buffer.from(dataUrl.slice(dataUrl.indexOf(',') + 1), 'base64');
    await writeFileAtomic(path, await encodePicture(stage, THUMBNAIL_SIZE, 'contain'));
    await deleteThumbnailFiles(files.thumbnailsDir, (name) => isNumberedPictureOf(files, presetId, name));
    return path;
  } catch (error) {
    log.warn('The picture of a preset could not be made', errorFields(error));
    return undefined;
  }
}
