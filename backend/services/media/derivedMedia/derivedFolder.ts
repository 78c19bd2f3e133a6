import { readdir } from 'node:fs/promises';
import { join } from 'node:path';
import { removeFolderWithRetry } from '@backend/utils/files/renameWithRetry';
import { readDerivedFrom } from '@shared/media/manifest';
import type { MediaItem } from '@shared/media/mediaItem';
import { errorCode } from '@shared/utils/errorName';
import { holdsMaster } from '../item/itemFolders';
import { readManifestIfPresent } from '../item/mediaPackage';
import { mediaIndexRowToItem } from '../mediaIndex/indexRecords';
import { withMediaIndex } from '../mediaIndex/MediaIndex';
import type { MediaLibrary } from '../mediaLibrary';

const ID_TAKEN = 'A different library item already uses this id';

/** Removes what a crash left of an edited copy, which can always be made again, and nothing else. */
async function clearLeftoverDerivedFolder(itemDir: string): Promise<void> {
  const names = await readdir(itemDir).catch((error: unknown) => {
    if (errorCode(error) !== 'ENOENT') throw error;
  });
  if (!names) return;

  const manifest = await readManifestIfPresent(itemDir);
  const isLeftover = manifest ? readDerivedFrom(manifest) : names.every((name) => name.startsWith('.'));
  if (!isLeftover) throw new Error(ID_TAKEN);

  await removeFolderWithRetry(itemDir);
}

/** The copy that the library already has of a recipe, or else null and a free place for it. */
export async function reuseOrClearDerivedFolder(
  library: MediaLibrary,
  recipe: string,
): Promise<MediaItem | null> {
  const itemDir = join(library.root, recipe);
  const row = withMediaIndex(library.index, 'read', (index) => index.get(recipe));

  if (row && !row.broken) {
    if (!row.derivedFrom) throw new Error(ID_TAKEN);
    if (await holdsMaster(itemDir)) return mediaIndexRowToItem(row);
  }

  await clearLeftoverDerivedFolder(itemDir);
  return null;
}
