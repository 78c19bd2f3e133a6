import { readdir } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { removeFolderWithRetry } from '@backend/utils/files/renameWithRetry';
import { createLogger } from '@backend/utils/logger';
import { runMigrationOnce } from '@backend/utils/runMigrationOnce';
import { errorFields } from '@shared/utils/errorName';
import { listItemFolders } from '../item/itemFolders';
import { rowsById, walkLibrary } from '../libraryWalk';
import type { MediaImportService } from '../MediaImportService';
import type { MediaIndex } from '../mediaIndex/MediaIndex';
import type { MediaLibrary } from '../mediaLibrary';
import { migrateMediaLibraryLayoutIfChanged } from './layoutMigration';
import type { SyncedItems } from './pruneOrphanMediaRows';
import { retagBundledSamplePhotos } from './sampleOrigin';

const MEDIA_INDEX_MIGRATION_NAME = 'media-index-v1';

const log = createLogger('MediaLibrary');

async function backfillMediaIndex(root: string, index: MediaIndex): Promise<boolean> {
  const walked = await walkLibrary(root, await listItemFolders(root), rowsById(index.getAll()));
  index.reconcile(walked.map(({ entry }) => entry));

  if (walked.length > 0) log.info('Media index seeded from disk', { count: walked.length });
  return true;
}

/**
 * A quit in the middle of an import leaves half a copy, which may be gigabytes. While a folder is no item, the listing
 * also takes the index for outdated, and reads the whole library from the disk.
 */
async function clearCutOffImports(root: string, index: MediaIndex): Promise<void> {
  const known = index.getIds();

  for (const id of (await listItemFolders(root)).filter((name) => !known.has(name))) {
    const names = await readdir(join(root, id));
    if (names.every((name) => name.startsWith('.'))) await removeFolderWithRetry(join(root, id));
  }
}

function reportFailure(message: string): (error: unknown) => false {
  return (error) => {
    log.error(message, errorFields(error));
    return false;
  };
}

/** The one-time work of a launch. A step that fails runs again at the next one and stops nothing now. */
export async function prepareLibrary(
  library: MediaLibrary,
  importer: MediaImportService,
  sampleDir: string,
  synced: SyncedItems | null = null,
): Promise<{ migrated: boolean }> {
  const { root, index } = library;
  if (!index) return { migrated: false };

  const userDataPath = dirname(root);

  const migrated = await migrateMediaLibraryLayoutIfChanged(
    root,
    index,
    (path) => importer.importFromPath(path),
    synced,
  ).catch(reportFailure('[setupRegistry] Media library layout migration failed:'));

  await runMigrationOnce(userDataPath, MEDIA_INDEX_MIGRATION_NAME, () =>
    backfillMediaIndex(root, index).catch(reportFailure('Media index backfill failed')),
  );

  await clearCutOffImports(root, index).catch(reportFailure('Cut-off imports could not be cleared away'));

  await runMigrationOnce(userDataPath, 'media-sample-retag-v1', async () => {
    return (await retagBundledSamplePhotos(library, sampleDir)).failed === 0;
  });

  return { migrated };
}
