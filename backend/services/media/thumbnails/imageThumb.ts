import { readFile } from 'node:fs/promises';
import { getImageLibrary } from '@backend/utils/imageLibrary';
import { createLogger } from '@backend/utils/logger';
import { errorCode } from '@shared/utils/errorName';
import { replaceItemFile } from '../item/replaceItemFile';
import { padToValidThumb } from './thumbFiles';

const log = createLogger('ImageThumb');

/** The one writer of photo thumbnails. On false, whatever stood at `destPath` is still there. */
export async function generateImageThumb(srcPath: string, destPath: string): Promise<boolean> {
  try {
    const sharp = await getImageLibrary();

    // Given a path, the library keeps the file open, and Windows then refuses to move its folder.
    const webp = await sharp(await readFile(srcPath), { failOn: 'error' })
      .autoOrient()
      .resize(320, 180, { fit: 'inside', withoutEnlargement: true })
      .webp({ quality: 80 })
      .toBuffer();

    await replaceItemFile(destPath, padToValidThumb(webp));
    return true;
  } catch (error) {
    log.error('Image thumbnail generation failed', { code: errorCode(error) });
    return false;
  }
}
