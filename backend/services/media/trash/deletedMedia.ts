/*
 * Reads a trash folder back into the entries of a Recently Deleted list. The ids of the item
 * folders are gathered first, then each folder is read by itself, with at most FOLDERS_AT_ONCE in
 * progress. Every read gives a list of one entry or none, and these are flattened and sorted by
 * time of deletion. A folder that fails to read costs only its own entry, and nothing here changes
 * the disk.
 */
import { lstat, readdir, readFile, stat } from 'node:fs/promises';
import { join, relative } from 'node:path';
import { pathExists } from '@backend/utils/files/pathExists';
import { toPosixRelPath } from '@backend/utils/files/pathSecurity';
import { createLogger } from '@backend/utils/logger';
import { isHiddenFromChurch } from '@shared/media/mediaOrigin';
import type { RecentlyDeletedEntry } from '@shared/trash/trashTypes';
import { errorFields } from '@shared/utils/errorName';
import pLimit from 'p-limit';
import { z } from 'zod';
import { FOLDERS_AT_ONCE, isSafeMediaId, listItemFolders } from '../item/itemFolders';
import { readMediaItemInfo } from '../item/mediaItemInfo';

export const STAGING_DIR_NAME = '.undo-staging';
export const RECENTLY_DELETED_DIR_NAME = '.recently-deleted';
export const DELETED_MARKER_FILE = 'deleted.json';

const markerSchema = z.object({ deletedAt: z.number() });

const log = createLogger('MediaTrash');

export async function listDeletedMediaIds(trashDir: string): Promise<string[]> {
  // A trash folder that cannot be listed counts as empty. The filter runs before an id is joined
  // into a path.
  return (await listItemFolders(trashDir).catch(() => [])).filter(isSafeMediaId);
}

/** The marker's time, or else the folder's. */
async function readDeletedAt(itemDir: string): Promise<number> {
  try {
    return markerSchema.parse(JSON.parse(await readFile(join(itemDir, DELETED_MARKER_FILE), 'utf8')))
      .deletedAt;
  } catch {
    // Reached when the marker is absent, is not JSON or has no numeric deletedAt. If this call
    // fails too, the error ends in readEntry, which drops the entry.
    return (await stat(itemDir)).mtimeMs;
  }
}

/** Links are neither followed nor counted, and what cannot be read counts as nothing. */
export async function dirSizeBytes(dir: string): Promise<number> {
  let total = 0;

  for (const name of await readdir(dir).catch(() => [])) {
    const entry = await lstat(join(dir, name)).catch(() => null);
    // lstat describes a link itself, so for a link both tests are false. That also keeps the
    // recursion from running in circles.
    if (entry?.isFile()) total += entry.size;
    if (entry?.isDirectory()) total += await dirSizeBytes(join(dir, name));
  }

  return total;
}

/** Newest first. Store media and edited copies are left out unless `includeHidden` is set. */
export async function listDeletedMedia(
  trashDir: string,
  userDataPath: string,
  { includeHidden = false } = {},
): Promise<RecentlyDeletedEntry[]> {
  const relPathOf = (path: string) => toPosixRelPath(relative(userDataPath, path));

  async function readEntry(id: string): Promise<RecentlyDeletedEntry[]> {
    const itemDir = join(trashDir, id);

    try {
      const info = await readMediaItemInfo(itemDir, id);
      // An item without readable info is skipped without a warning, unlike one that throws.
      if (!info || (isHiddenFromChurch(info) && !includeHidden)) return [];

      return [
        {
          kind: 'media',
          id,
          name: info.name,
          mediaType: info.type,
          deletedAt: await readDeletedAt(itemDir),
          sizeBytes: await dirSizeBytes(itemDir),
          relPath: relPathOf(info.originalPath),
          ...((await pathExists(info.thumbPath)) && { thumbRelPath: relPathOf(info.thumbPath) }),
        },
      ];
    } catch (error) {
      log.warn('Recently Deleted item unreadable', { id, ...errorFields(error) });
      return [];
    }
  }

  const entries = await pLimit(FOLDERS_AT_ONCE).map(await listDeletedMediaIds(trashDir), readEntry);
  return entries.flat().sort((first, second) => second.deletedAt - first.deletedAt);
}
