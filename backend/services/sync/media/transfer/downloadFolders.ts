import { readdir, stat } from 'node:fs/promises';
import { join } from 'node:path';
import { listItemFolders } from '@backend/services/media/item/itemFolders';
import { removeFolderWithRetry } from '@backend/utils/files/renameWithRetry';
import { DAY_MS } from '@shared/utils/durations';

/** Inside the media library, so that a finished download takes its place by a rename. */
export const DOWNLOAD_STAGING_DIRNAME = '.downloading';

/** The beginning of a file that is on its way. Its digest names it, so that only the same bytes go on from there. */
export function partPathOf(stagingDir: string, sha256: string): string {
  return join(stagingDir, `${sha256}.part`);
}

/** A computer may be on for an hour on Sundays only, and goes on there with what it has fetched. */
const UNFINISHED_KEPT_MS = 30 * DAY_MS;

/** Inside the media library: packages of the preset store, each in a folder of its own until its import. */
export const STORE_PACKAGE_DIRNAME = '.store-packages';
export const STORE_PACKAGE_DIR_PREFIX = 'store-';

/**
 * Clears away what downloads of an earlier launch have left and nobody goes on with, and answers how much that was. Only
 * for the start: later, the files may belong to a download that runs.
 */
export async function sweepStalePartFiles(libraryRoot: string): Promise<number> {
  const packagesDir = join(libraryRoot, STORE_PACKAGE_DIRNAME);
  const packages = (await namesIn(packagesDir)).filter((name) => name.startsWith(STORE_PACKAGE_DIR_PREFIX));
  const stagingDir = join(libraryRoot, DOWNLOAD_STAGING_DIRNAME);
  const staged = (await namesIn(stagingDir)).map((name) => join(stagingDir, name));
  const isAbandoned = await Promise.all(staged.map(isLongUntouched));
  let removed = await removeAll([
    ...packages.map((name) => join(packagesDir, name)),
    ...staged.filter((_, position) => isAbandoned[position]),
  ]);

  for (const folder of await listItemFolders(libraryRoot).catch(() => [])) {
    const dir = join(libraryRoot, folder);
    const parts = (await namesIn(dir)).filter((name) => name.endsWith('.part'));
    removed += await removeAll(parts.map((name) => join(dir, name)));
  }
  return removed;
}

async function isLongUntouched(path: string): Promise<boolean> {
  const { mtimeMs } = await stat(path);
  // A clock that is set back must not keep it for ever.
  return Math.abs(Date.now() - mtimeMs) > UNFINISHED_KEPT_MS;
}

function namesIn(dir: string): Promise<string[]> {
  return readdir(dir).catch(() => []);
}

async function removeAll(paths: readonly string[]): Promise<number> {
  const outcomes = await Promise.allSettled(paths.map((path) => removeFolderWithRetry(path)));
  return outcomes.filter(({ status }) => status === 'fulfilled').length;
}
