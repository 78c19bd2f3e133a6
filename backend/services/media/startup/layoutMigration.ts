import { mkdir, readdir, rmdir } from 'node:fs/promises';
import { basename, dirname, join } from 'node:path';
import { copyFileFlushed } from '@backend/utils/files/copyFileFlushed';
import { pathExists } from '@backend/utils/files/pathExists';
import {
  removeFolderWithRetry,
  removeWithRetry,
  renameWithRetry,
} from '@backend/utils/files/renameWithRetry';
import { createLogger } from '@backend/utils/logger';
import { MEDIA_MANIFEST_FILENAME } from '@shared/media/libraryLayout';
import { errorCode, errorFields } from '@shared/utils/errorName';
import { listItemFolders, mastersAmong } from '../item/itemFolders';
import type { MediaIndex } from '../mediaIndex/MediaIndex';
import { RECENTLY_DELETED_DIR_NAME } from '../trash/deletedMedia';
import { pruneOrphanMediaRows, type SyncedItems } from './pruneOrphanMediaRows';

// Layout 1 kept `meta.json` beside each master; layout 2 keeps `item.json`. Old masters are moved aside and
// imported afresh. Every step is safe to repeat, so a run that was cut short simply runs again.

const MEDIA_LAYOUT_META_KEY = 'layoutVersion';
const MEDIA_LIBRARY_LAYOUT_VERSION = '2';

/** Inside the library, so that moving a master there is a rename. */
const V1_STAGING_DIRNAME = '.migrate-v1';

const log = createLogger('MediaLayoutMigration');

type ImportFromPath = (path: string) => Promise<unknown>;

/** The folders without a manifest, with their masters. One that cannot be listed is left alone. */
async function listV1Folders(parentDir: string): Promise<{ dir: string; masters: string[] }[]> {
  const folders = [];

  for (const name of await listItemFolders(parentDir).catch(() => [])) {
    const dir = join(parentDir, name);
    const fileNames = await readdir(dir).catch(() => null);

    if (fileNames && !fileNames.includes(MEDIA_MANIFEST_FILENAME))
      folders.push({ dir, masters: mastersAmong(fileNames) });
  }

  return folders;
}

async function stageMaster(source: string, stagingDir: string): Promise<void> {
  // A file that an earlier run staged under this name is never overwritten; the import sorts out twins.
  let targetDir = join(stagingDir, basename(dirname(source)));
  while (await pathExists(join(targetDir, basename(source)))) targetDir += '_';

  const target = join(targetDir, basename(source));
  await mkdir(targetDir, { recursive: true });

  try {
    await renameWithRetry(source, target);
  } catch (error) {
    if (errorCode(error) !== 'EXDEV') throw error;

    const partial = `${target}.part`;
    await copyFileFlushed(source, partial);
    await renameWithRetry(partial, target);
    await removeWithRetry(source);
  }
}

/** A live folder goes only once its masters have left it. An old item in Recently Deleted is given up. */
async function removeV1Directories(libRoot: string): Promise<number> {
  const emptied = (await listV1Folders(libRoot)).filter(({ masters }) => masters.length === 0);
  const trashed = await listV1Folders(join(libRoot, RECENTLY_DELETED_DIR_NAME));

  const outcomes = await Promise.allSettled(
    [...emptied, ...trashed].map(({ dir }) => removeFolderWithRetry(dir)),
  );
  const failed = outcomes.filter(({ status }) => status === 'rejected').length;

  if (failed > 0)
    log.warn('Some media item directories could not be removed during the layout migration', { failed });
  return outcomes.length - failed;
}

/** Tries each item, so that one that fails holds up no other. Answers how many failed. */
async function tryEach(paths: string[], step: string, act: (path: string) => Promise<void>): Promise<number> {
  let failed = 0;

  for (const path of paths) {
    await act(path).catch((error: unknown) => {
      failed += 1;
      log.throttle(step, 60_000, 'warn', 'A master stays behind in the old layout', {
        step,
        ...errorFields(error),
      });
    });
  }

  return failed;
}

async function mastersIn(parentDir: string): Promise<string[]> {
  return (await listV1Folders(parentDir))
    .flatMap(({ dir, masters }) => masters.map((file) => join(dir, file)))
    .sort();
}

async function reimportStaged(stagingDir: string, importFromPath: ImportFromPath) {
  const staged = await mastersIn(stagingDir);

  // A staged master goes only after its import, so its bytes are never missing from both places.
  const failed = await tryEach(staged, 'import', async (path) => {
    await importFromPath(path);
    await removeWithRetry(path);
  });

  for (const { dir, masters } of await listV1Folders(stagingDir)) {
    if (masters.length === 0) await removeFolderWithRetry(dir);
  }
  await rmdir(stagingDir).catch(() => {});

  return { reimported: staged.length - failed, refused: failed };
}

/** True when items were re-imported. While any master stays behind, the next launch tries it again. */
export async function migrateMediaLibraryLayoutIfChanged(
  libRoot: string,
  index: MediaIndex,
  importFromPath: ImportFromPath,
  synced: SyncedItems | null,
): Promise<boolean> {
  if (index.getMeta(MEDIA_LAYOUT_META_KEY) === MEDIA_LIBRARY_LAYOUT_VERSION) return false;

  const stagingDir = join(libRoot, V1_STAGING_DIRNAME);
  const unstaged = await tryEach(await mastersIn(libRoot), 'stage', (path) => stageMaster(path, stagingDir));
  const removedDirectories = await removeV1Directories(libRoot);
  const prunedRows = await pruneOrphanMediaRows({ root: libRoot, index }, synced);
  const { reimported, refused } = await reimportStaged(stagingDir, importFromPath);

  if (unstaged + refused === 0) index.setMeta(MEDIA_LAYOUT_META_KEY, MEDIA_LIBRARY_LAYOUT_VERSION);

  const counts = { reimported, removedDirectories, prunedRows, unstaged, refused };
  if (Object.values(counts).some((count) => count > 0)) log.info('Media library layout migrated', counts);

  return reimported > 0;
}
