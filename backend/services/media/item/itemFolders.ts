import { lstat, readdir, realpath } from 'node:fs/promises';
import { join } from 'node:path';
import { isAbsenceError, pathExists } from '@backend/utils/files/pathExists';
import { isPathWithinBase } from '@backend/utils/files/pathSecurity';

/** How many folders are read side by side where a whole library is. */
export const FOLDERS_AT_ONCE = 16;

/** Holds no separator and no dot, so joining it to a folder cannot leave that folder. */
export function isSafeMediaId(value: unknown): value is string {
  return typeof value === 'string' && /^[A-Za-z0-9_-]{1,128}$/.test(value);
}

/** The real path of an item's folder, or null when it is absent or a link that leads out of `baseDir`. */
export async function resolveContainedItemDir(baseDir: string, id: unknown): Promise<string | null> {
  if (!isSafeMediaId(id)) return null;

  try {
    const [realBase, realItem] = await Promise.all([realpath(baseDir), realpath(join(baseDir, id))]);
    return realItem !== realBase && isPathWithinBase(realItem, realBase) ? realItem : null;
  } catch {
    return null;
  }
}

/** Whether somebody removed an item's folder by hand. A library that is absent as a whole has lost nothing. */
export async function isItemFolderGone(libraryRoot: string, id: string): Promise<boolean> {
  if (!isSafeMediaId(id) || !(await pathExists(libraryRoot))) return false;

  return lstat(join(libraryRoot, id)).then(() => false, isAbsenceError);
}

/** As `resolveContainedItemDir`, for a request that cannot go on without the item. */
export async function resolveExistingItemDir(libraryRoot: string, id: string): Promise<string> {
  if (!isSafeMediaId(id)) throw new Error('Invalid media id');

  const itemDir = await resolveContainedItemDir(libraryRoot, id);
  if (!itemDir) throw new Error('Unknown media item');
  return itemDir;
}

/** The folders that may be items. Those that begin with a dot hold the program's own state. */
export async function listItemFolders(dir: string): Promise<string[]> {
  const entries = await readdir(dir, { withFileTypes: true });

  return entries
    .filter((entry) => entry.isDirectory() && !entry.name.startsWith('.'))
    .map(({ name }) => name);
}

/** The masters among a folder's file names, in the same order on every computer. */
export function mastersAmong(fileNames: readonly string[]): string[] {
  return fileNames.filter((name) => name.startsWith('original.') && !name.endsWith('.part')).sort();
}

/** False also for a folder that is absent or cannot be listed. */
export async function holdsMaster(itemDir: string): Promise<boolean> {
  return mastersAmong(await readdir(itemDir).catch(() => [])).length > 0;
}
