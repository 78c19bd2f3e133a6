import type { LibraryTableTrash } from '@backend/db/libraryDb/LibraryTableTrash';
import { createLogger } from '@backend/utils/logger';
import { errorMessage } from '@shared/utils/errorName';
import type { MediaTrash } from '../media/trash/MediaTrash';

const logger = createLogger('RecentlyDeleted');

/** The trash of each library kind. */
export interface TrashStores {
  media: MediaTrash;
  slide: LibraryTableTrash;
  song: LibraryTableTrash;
}

/**
 * Enforces the retention window and the cap on media. It runs once at launch, after staged items have come
 * back, and never on a timer. Whatever a failure leaves is still restorable and is tried at the next launch.
 */
export async function runLaunchPurge({ media, slide, song }: TrashStores, now = Date.now()): Promise<number> {
  try {
    const { purged, freedBytes } = await media.purgeExpired(now);
    const count = purged + slide.purgeExpired(now) + song.purgeExpired(now);
    if (count > 0) logger.debug('Recently Deleted purged', { count, freedBytes });
    return count;
  } catch (error) {
    logger.error('Recently Deleted purge failed', { error: errorMessage(error) });
    return 0;
  }
}

/** Ends every open undo window as a delete that was never confirmed. Synchronous, since a quit cannot wait. */
export function restoreAllStaged({ media, slide, song }: TrashStores): number {
  const count = media.restoreAllStagedSync() + slide.restoreAllStaged() + song.restoreAllStaged();
  if (count > 0) logger.info('Restored items from an open undo window', { count });
  return count;
}
