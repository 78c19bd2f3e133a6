import { join } from 'node:path';
import { pathExists } from '@backend/utils/files/pathExists';
import { MEDIA_MANIFEST_FILENAME } from '@shared/media/libraryLayout';
import type { MediaIndex } from '../mediaIndex/MediaIndex';
import { STAGING_DIR_NAME } from '../trash/deletedMedia';

/** Of the sync ledger: a row that outlives its file would have the cloud believe that the file is here. */
export interface SyncedItems {
  deleteByLocalId(kind: string, localId: string): void;
}

/** Forgets what is known of items that are gone. Answers how many those were. */
export async function pruneOrphanMediaRows(
  { root, index }: { root: string; index: MediaIndex },
  synced: SyncedItems | null,
): Promise<number> {
  let pruned = 0;

  for (const id of index.getIds()) {
    // A delete that can still be undone must find the item's row in the ledger once it is final.
    const homes = [join(root, id, MEDIA_MANIFEST_FILENAME), join(root, STAGING_DIR_NAME, id)];
    if ((await Promise.all(homes.map(pathExists))).includes(true)) continue;

    index.remove(id);
    synced?.deleteByLocalId('media', id);
    pruned += 1;
  }

  return pruned;
}
