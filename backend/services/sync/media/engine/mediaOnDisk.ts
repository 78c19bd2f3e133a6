import { readdirSync } from 'node:fs';
import { join } from 'node:path';
import { RECENTLY_DELETED_DIR_NAME, STAGING_DIR_NAME } from '@backend/services/media/trash/deletedMedia';
import type { MediaData } from './MediaContext';

export interface MediaOnDisk {
  /** The library has the file itself, not only what was known of it. */
  isHere(localId: string): boolean;
  /** The operator deleted it, and may still bring it back. */
  isInTrash(localId: string): boolean;
}

/** As it stands now: the folders are the truth, and the index knows which of them have lost their file. */
export function readMediaOnDisk({ library: { root, index } }: Pick<MediaData, 'library'>): MediaOnDisk {
  const folders = new Set(namesIn(root));
  const broken = new Set(index.listBrokenIds());
  const trashed = new Set(
    [STAGING_DIR_NAME, RECENTLY_DELETED_DIR_NAME].flatMap((name) => namesIn(join(root, name))),
  );

  return {
    isHere: (localId) => folders.has(localId) && !broken.has(localId),
    isInTrash: (localId) => trashed.has(localId) && !folders.has(localId),
  };
}

function namesIn(dir: string): string[] {
  try {
    return readdirSync(dir);
  } catch {
    return [];
  }
}
