/*
 * Reads the folder back, makes the pictures that a photo needs, and only then builds the index
 * entry. That order matters, because the entry records a thumbnail only if a valid one is already
 * on disk. A folder that is gone or holds no master ends the import with an error, before the
 * index is touched.
 */
import { join } from 'node:path';
import type { MediaItem } from '@shared/media/mediaItem';
import { mediaIndexRowToItem } from '../mediaIndex/indexRecords';
import { withMediaIndex } from '../mediaIndex/MediaIndex';
import type { MediaLibrary } from '../mediaLibrary';
import { generateImageThumb } from '../thumbnails/imageThumb';
import { makePictureCopies } from '../thumbnails/pictureCopies';
import { indexEntryOf } from './indexEntryOf';
import { findMediaItemInfo } from './mediaItemInfo';

/** Finishes an item whose folder was just written: a photo's thumbnail, and a row in place of any earlier one. */
export async function indexNewItem(
  library: MediaLibrary,
  id: string,
  addedAt = Date.now(),
): Promise<MediaItem> {
  const info = await findMediaItemInfo(join(library.root, id), id);
  if (!info) throw new Error('The item was removed while it was being imported');
  if (info.type === 'photo') {
    await Promise.all([
      generateImageThumb(info.originalPath, info.thumbPath),
      makePictureCopies(info.originalPath),
    ]);
  }

  // `addedAt` is always a number here, so the master's modification time is not used.
  const entry = await indexEntryOf(info, addedAt);
  withMediaIndex(library.index, 'upsert', (index) => {
    index.remove(id);
    index.upsert(entry);
  });

  return mediaIndexRowToItem(entry);
}
