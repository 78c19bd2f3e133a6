/*
 * Turns a data URL of the editor's stage into the thumbnail file of a preset. The picture is
 * encoded in memory and written atomically, and only then are superseded pictures of the same
 * preset deleted, so a failed encoding leaves the old ones in place. Failures are logged and
 * answered with undefined, not thrown.
 */
import { existsSync } from 'node:fs';
import { basename } from 'node:path';
import type { PresetFiles } from '@backend/db/presetDb/PresetFiles';
import { writeFileAtomic } from '@backend/utils/files/writeFileAtomic';
import { getImageLibrary } from '@backend/utils/imageLibrary';
import { createLogger } from '@backend/utils/logger';
import { isPresetFileId } from '@shared/presets/document';
import { errorFields } from '@shared/utils/errorName';
import { deleteThumbnailFiles, getThumbnailPathFor, THUMBNAIL_EXTENSIONS } from './thumbnailFiles';

interface ThumbnailConfig {
  width: number;
  height: number;
  quality: number;
  format: 'png' | 'jpeg' | 'webp';
  /**
   * Multiplies both sides: 400 by 300 at a ratio of 2 gives a file of 800 by 600 pixels.
   */
  pixelRatio: number;
}

const DEFAULT_THUMBNAIL_CONFIG: ThumbnailConfig = {
  width: 400,
  height: 300,
  quality: 90,
  format: 'png',
  pixelRatio: 2,
};

const FORMAT_OPTIONS = {
  png: { compressionLevel: 9, palette: false },
  jpeg: { progressive: true },
  webp: { lossless: false },
};

/**
 * Fully transparent. It fills the margins when the stage has another shape than the thumbnail,
 * since "contain" neither crops nor stretches.
 */
const CLEAR_WHITE = { r: 255, g: 255, b: 255, alpha: 0 };

const log = createLogger('ThumbnailService');

async function encodeStage(dataUrl: string, { width, height, quality, format, pixelRatio }: ThumbnailConfig) {
  // Looks at the prefix alone. Whatever follows the first comma is then decoded as base64, and the
  // image library has to make sense of it.
  if (!dataUrl.startsWith('data:image/')) throw new TypeError('Not a picture');

  const sharp = await getImageLibrary();
  return sharp(Buffer.from(dataUrl.slice(dataUrl.indexOf(',') + 1), 'base64'))
    .resize(width * pixelRatio, height * pixelRatio, { fit: 'contain', background: CLEAR_WHITE })
    .toFormat(format, { quality, ...FORMAT_OPTIONS[format] })
    .toBuffer();
}

/** Pictures were once numbered. But "hymn-1.png" may just as well be the picture of the preset "hymn-1". */
function isNumberedPictureOf(files: PresetFiles, presetId: string, format: string, name: string): boolean {
  // "hymn_v2.png" gives the base name "hymn_v2", the owner "hymn" and the extension "png". A name
  // of another form leaves them undefined, and if a preset "hymn_v2" exists, the picture is taken
  // to be its own.
  const [, baseName, ownerId, extension] = name.match(/^((.+)[_-]v?\d+)\.(\w+)$/) ?? [];
  return (
    baseName !== undefined &&
    ownerId === presetId &&
    extension === format &&
    !existsSync(files.presetFilePath(baseName))
  );
}

/** Makes a preset's picture from a data URL of the editor's stage. Answers its path, or none on failure. */
export async function generateWithVersion(
  files: PresetFiles,
  presetId: string,
  stageDataUrl: string,
  settings?: Partial<ThumbnailConfig>,
): Promise<string | undefined> {
  if (!isPresetFileId(presetId)) {
    log.warn('Refused to generate a thumbnail: invalid preset id');
    return undefined;
  }

  try {
    const config = { ...DEFAULT_THUMBNAIL_CONFIG, ...settings };
    const path = getThumbnailPathFor(files.thumbnailsDir, presetId, config.format);
    await writeFileAtomic(path, await encodeStage(stageDataUrl, config));

    // An older picture in a format that is looked for first would hide this one.
    const rivals = THUMBNAIL_EXTENSIONS.map((extension) => `${presetId}.${extension}`);
    // After "hymn.png" is written, "hymn.jpg" and "hymn.mp4" go, but a variant such as
    // "hymn.bg-x.jpg" matches neither test and stays.
    const isSuperseded = (name: string) =>
      name !== basename(path) &&
      (rivals.includes(name) || isNumberedPictureOf(files, presetId, config.format, name));
    // A file that cannot be deleted is logged and passed over, and the new path is still answered.
    await deleteThumbnailFiles(files.thumbnailsDir, isSuperseded, 'Could not delete an older thumbnail');
    return path;
  } catch (error) {
    log.error('The picture of a preset could not be made', errorFields(error));
    return undefined;
  }
}
