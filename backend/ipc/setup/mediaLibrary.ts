/*
 * Builds the media library's services at startup and registers the channels that serve them.
 * Staged deletes are undone first, then the index, the folders and the sync ledger are opened,
 * each of which may fail and leave null in its place. The library is prepared next, and the
 * handlers are registered only after that. The returned bundle is what the later setup steps for
 * media processing, media sync and the store take their library from.
 */
import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { MEDIA_LIBRARY_DIRNAME } from '@shared/media/libraryLayout';
import { errorFields } from '@shared/utils/errorName';
import { libraryDatabasePath, openLibraryDatabase } from '../../db/libraryDb/libraryDatabase';
import { createCloudSupplyReader } from '../../services/media/access/cloudSupply';
import type { PresenceSources } from '../../services/media/access/mediaFilePresence';
import { MediaImportService } from '../../services/media/MediaImportService';
import { MediaFolderService } from '../../services/media/mediaFolders/MediaFolderService';
import { MediaFolderStore } from '../../services/media/mediaFolders/MediaFolderStore';
import { MediaIndex } from '../../services/media/mediaIndex/MediaIndex';
import { MediaSha256Hasher } from '../../services/media/mediaIndex/MediaSha256Hasher';
import type { MediaLibrary } from '../../services/media/mediaLibrary';
import { prepareLibrary } from '../../services/media/startup/prepareLibrary';
import { MediaTrash } from '../../services/media/trash/MediaTrash';
import { LibrarySyncStateDb } from '../../services/sync/ledger/LibrarySyncStateDb';
import { SYNC_DB_FILENAME } from '../../services/sync/ledger/syncDatabase';
import { getMediaLocalSupply } from '../../services/sync/mediaSyncHooks';
import { createLogger } from '../../utils/logger';
import { MediaFoldersHandler } from '../handlers/media/MediaFoldersHandler';
import { MediaHandler } from '../handlers/media/MediaHandler';
import { SampleServiceHandler } from '../handlers/SampleServiceHandler';
import type { IPCRegistry } from '../IPCRegistry';
import type { IpcDependencies } from './dependencies';

const log = createLogger('MediaSetup');

export interface MediaServices {
  library: MediaLibrary;
  trash: MediaTrash;
  importer: MediaImportService;
  handler: MediaHandler;
  /**
   * Null when the index or the folder store could not be opened. The folder channels are
   * registered even then, and their handler is given the null.
   */
  folders: MediaFolderService | null;
  /** For the missing-media check. */
  presence: PresenceSources;
}

/** For what the library can work without. */
function orWithout<Built>(loss: string, build: () => Built): Built | null {
  try {
    // `build` has to do its work synchronously: a promise would be returned as it is, and its
    // rejection would pass this catch by.
    return build();
  } catch (error) {
    log.error(loss, errorFields(error));
    return null;
  }
}

function openMediaIndex({ paths, onQuit }: IpcDependencies): MediaIndex {
  const index = new MediaIndex(openLibraryDatabase(libraryDatabasePath(paths.userData)));
  const hasher = new MediaSha256Hasher(index, paths.userData);

  hasher.start();
  onQuit('media index', () => {
    // The hasher works on the index, so it is stopped before the database under it is closed.
    hasher.stop();
    index.close();
  });
  return index;
}

/** A program that never syncs has none, and gets none by being started. */
function openSyncLedger(userData: string): LibrarySyncStateDb | null {
  const dbPath = join(userData, SYNC_DB_FILENAME);
  return existsSync(dbPath) ? new LibrarySyncStateDb(dbPath) : null;
}

/** Whatever repairs, migrates or seeds the library ends before its channels exist, so no page sees it half done. */
export async function setupMediaLibrary(
  registry: IPCRegistry,
  deps: IpcDependencies,
): Promise<MediaServices> {
  const { shell, paths, getMainWindow } = deps;
  const root = join(paths.userData, MEDIA_LIBRARY_DIRNAME);
  const sampleDir = join(paths.appRoot, 'data', 'sample-service');

  const trash = new MediaTrash(root);
  trash.ensureDirs();
  // Done before the index is opened and the library prepared, so that both find the restored files
  // back in place.
  const restored = trash.restoreAllStagedSync();
  if (restored > 0) log.info(`Restored ${restored} interrupted media delete(s)`);

  const index = orWithout('[setupRegistry] Media index unavailable (media library unaffected):', () =>
    openMediaIndex(deps),
  );
  // The folders live in the index's database. Without an index this yields null at once, with no
  // second error in the log.
  const folders =
    index &&
    orWithout(
      'Media folders unavailable (media library unaffected)',
      () => new MediaFolderService(new MediaFolderStore(index.database)),
    );

  const library = { root, index };
  const importer = new MediaImportService(library);
  const ledger = orWithout('Sync ledger unavailable (media library unaffected)', () =>
    openSyncLedger(paths.userData),
  );
  const { migrated } = await prepareLibrary(library, importer, sampleDir, ledger);
  // The ledger serves only the preparation above; media sync opens its own connection later.
  ledger?.close();
  const handler = new MediaHandler({ shell, getMainWindow, library, importer, migrated });

  registry.register(handler);
  registry.register(new SampleServiceHandler(sampleDir, importer, getMainWindow));
  registry.register(new MediaFoldersHandler(folders, getMainWindow));

  // The hook is passed uncalled, since media sync is set up from this function's result and cannot
  // be there yet.
  const presence = { index, cloud: createCloudSupplyReader(getMediaLocalSupply) };
  return { library, trash, importer, handler, folders, presence };
}
