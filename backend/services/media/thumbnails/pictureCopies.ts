import { readFile, stat } from 'node:fs/promises';
import { basename, dirname, join } from 'node:path';
import { getImageLibrary } from '@backend/utils/imageLibrary';
import { createLogger } from '@backend/utils/logger';
import { extOf } from '@shared/media/extensions';
import { PICTURE_COPY_WIDTHS, type PictureCopyWidth } from '@shared/media/pictureCopies';
import { errorCode } from '@shared/utils/errorName';
import { isAnimatedPng, readPictureSize } from '../imageNormalize/imageSegments';
import { mastersAmong } from '../item/itemFolders';
import { replaceItemFile } from '../item/replaceItemFile';

/** A copy that is hardly smaller than its master would only cost a little of the picture. */
const WORTHWHILE_SCALE = 0.8;

/** The master may be a graphic, and subsampling fringes red and blue text. */
const JPEG_OPTIONS = { quality: 92, chromaSubsampling: '4:4:4' };

const log = createLogger('PictureCopies');
const underWay = new Map<string, Promise<boolean>>();

const heightOf = (width: PictureCopyWidth) => (width * 9) / 16;

async function isUpToDate(copyPath: string, masterPath: string): Promise<boolean> {
  const [copy, master] = await Promise.all([stat(copyPath).catch(() => null), stat(masterPath)]);
  return copy !== null && copy.mtimeMs >= master.mtimeMs;
}

/** Answers false where the master serves as well. */
async function makeCopy(masterPath: string, copyPath: string, width: PictureCopyWidth): Promise<boolean> {
  const master = await readFile(masterPath);
  const size = readPictureSize(master);
  if (!size || (extOf(masterPath) === 'png' && isAnimatedPng(master))) return false;

  const height = heightOf(width);
  if (Math.max(width / size.width, height / size.height) > WORTHWHILE_SCALE) return false;

  const sharp = await getImageLibrary();
  const smaller = sharp(master, { failOn: 'error' }).autoOrient().resize(width, height, { fit: 'outside' });
  const copy = extOf(masterPath) === 'png' ? smaller.png() : smaller.jpeg(JPEG_OPTIONS);
  await replaceItemFile(copyPath, await copy.toBuffer());
  return true;
}

/**
 * The file of a photo to draw on a screen of this width. Decoding a whole photo takes longer than a slide may
 * take to change, so a large one has smaller copies beside it, which are made when they are first asked for.
 */
export async function pictureFileFor(masterPath: string, width: PictureCopyWidth): Promise<string> {
  if (mastersAmong([basename(masterPath)]).length === 0) return masterPath;
  const copyPath = join(dirname(masterPath), `copy${width}.${extOf(masterPath)}`);

  try {
    if (await isUpToDate(copyPath, masterPath)) return copyPath;

    const making =
      underWay.get(copyPath) ??
      makeCopy(masterPath, copyPath, width).finally(() => underWay.delete(copyPath));
    underWay.set(copyPath, making);
    return (await making) ? copyPath : masterPath;
  } catch (error) {
    log.throttle('picture-copy-failed', 60_000, 'warn', 'A photo is drawn from its master', {
      code: errorCode(error),
    });
    return masterPath;
  }
}

/** For a photo that has just arrived, so that it is as quick as any other when its slide comes. */
export async function makePictureCopies(masterPath: string): Promise<void> {
  const [smallest, ...larger] = PICTURE_COPY_WIDTHS;
  const files = await Promise.all(larger.map((width) => pictureFileFor(masterPath, width)));
  if (files.some((file) => file !== masterPath)) await pictureFileFor(masterPath, smallest);
}
