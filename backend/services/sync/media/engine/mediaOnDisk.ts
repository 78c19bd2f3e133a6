import { readdirSync } from 'node:fs';
import { join } from 'node:path';
import { RECENTLY_DELETED_DIR_NAME, STAGING_DIR_NAME } from '@backend/services/media/trash/deletedMedia';
import type { CloudMedia } from '../cloudList/CloudMedia';
import type { MediaData } from './MediaContext';
import { hasQueuedDelete } from './mediaLedger';

export interface MediaOnDisk {
  /** The library has the file itself, not only what was known of it. */
  isHere(localId: string): boolean;
  /** The church has a file that this computer lacks, and that is not on its way out of the cloud. */
  lacks(item: CloudMedia): boolean;
}

/** As it stands now: the folders are the truth, and the index knows which of them have lost their file. */
export function readMediaOnDisk(data: MediaData): MediaOnDisk {
  const { root, index } = data.library;
  const folders = new Set(namesIn(root));
  const broken = new Set(index.listBrokenIds());
  const trashed = new Set(
    [STAGING_DIR_NAME, RECENTLY_DELETED_DIR_NAME].flatMap((name) => namesIn(join(root, name))),
  );
  const isHere = (localId: string) => folders.has(localId) && !broken.has(localId);

  return {
    isHere,
    lacks(item) {
      const isDeleted = trashed.has(item.localId) && !folders.has(item.localId);
      return !isHere(item.localId) && !(isDeleted && isLeavingCloud(data, item));
    },
  };
}

/** Its row goes when the delete is queued. What is in the cloud after that, somebody has put there anew. */
function isLeavingCloud(data: MediaData, { localId, itemId }: CloudMedia): boolean {
  const row = data.state.getByLocalId('media', localId);
  return hasQueuedDelete(data, localId) || (row?.itemId === itemId && row.localHash !== null);
}

function namesIn(dir: string): string[] {
  try {
    return readdirSync(dir);
  } catch {
    return [];
  }
}
