import { join } from 'node:path';
import { removeFolderWithRetry, renameWithRetry } from '@backend/utils/files/renameWithRetry';
import type { IngestPackageResult } from '@shared/bridge/mediaPackages';
import { createSingleFlight } from '@shared/utils/singleFlight';
import { withMediaIndex } from '../mediaIndex/MediaIndex';
import type { MediaLibrary } from '../mediaLibrary';
import { indexNewItem } from './indexNewItem';
import { holdsMaster } from './itemFolders';
import { patchManifest, readManifestIfPresent } from './mediaPackage';

const moveOnce = createSingleFlight<IngestPackageResult>();

/** Makes a finished folder on the library's own drive the item `mediaId`, by one rename. */
export function moveIntoLibrary(
  library: MediaLibrary,
  folder: string,
  mediaId: string,
): Promise<IngestPackageResult> {
  return moveOnce(join(library.root, mediaId), () => move(library, folder, mediaId));
}

async function move(library: MediaLibrary, folder: string, mediaId: string): Promise<IngestPackageResult> {
  const itemDir = join(library.root, mediaId);
  const previous = await readManifestIfPresent(itemDir);
  if (previous && (await holdsMaster(itemDir))) return { status: 'duplicate', mediaId };

  // An item that lost its master gets it back, and keeps what the operator set on it.
  if (previous) {
    const { name, display, origin } = previous;
    await patchManifest(folder, (arrived) => ({ name: name || arrived.name, display, origin }));
  }

  // Anything else in the folder is what an interrupted write of these same bytes left.
  await removeFolderWithRetry(itemDir);
  await renameWithRetry(folder, itemDir);

  const addedAt = withMediaIndex(library.index, 'read', (index) => index.get(mediaId)?.addedAt);
  return { status: 'imported', mediaId, item: await indexNewItem(library, mediaId, addedAt) };
}
