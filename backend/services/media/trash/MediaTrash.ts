import { mkdirSync, readdirSync } from 'node:fs';
import { mkdir, utimes } from 'node:fs/promises';
import { basename, dirname, join } from 'node:path';
import { pathExists } from '@backend/utils/files/pathExists';
import {
  removeFolderWithRetry,
  removeWithRetry,
  renameWithRetry,
  renameWithRetrySync,
} from '@backend/utils/files/renameWithRetry';
import { createLogger } from '@backend/utils/logger';
import { expiryCutoff, MAX_TRASH_BYTES } from '@shared/config/recentlyDeletedRetention';
import { emptyResult, type RecentlyDeletedEntry, type TrashResult } from '@shared/trash/trashTypes';
import { errorFields, errorMessage } from '@shared/utils/errorName';
import { holdsMaster, isItemFolderGone, isSafeMediaId, resolveContainedItemDir } from '../item/itemFolders';
import { replaceItemFile } from '../item/replaceItemFile';
import {
  DELETED_MARKER_FILE,
  dirSizeBytes,
  listDeletedMedia,
  listDeletedMediaIds,
  RECENTLY_DELETED_DIR_NAME,
  STAGING_DIR_NAME,
} from './deletedMedia';

const log = createLogger('MediaTrash');

async function forEachId(ids: readonly string[], act: (id: string) => Promise<void>): Promise<TrashResult> {
  const result = emptyResult();

  for (const id of ids) {
    try {
      if (!isSafeMediaId(id)) throw new Error('Invalid media id');

      await act(id);
      result.ok.push(id);
    } catch (error) {
      result.failed.push({ id: String(id), error: errorMessage(error) });
    }
  }

  return result;
}

/** Without a marker an item ages from its folder's time, so a stale marker goes and that time is renewed. */
async function markDeleted(itemDir: string): Promise<void> {
  const markerPath = join(itemDir, DELETED_MARKER_FILE);
  const now = new Date();

  try {
    await replaceItemFile(markerPath, JSON.stringify({ deletedAt: now.getTime() }));
  } catch (error) {
    log.warn('Recently Deleted timestamp not written', { id: basename(itemDir), ...errorFields(error) });
    await removeFolderWithRetry(markerPath);
    await utimes(itemDir, now, now);
  }
}

/**
 * An item is live, staged while the page offers Undo, or in Recently Deleted. Each state is a folder and each
 * step one rename, so the item keeps its id and whatever refers to it works again after a restore.
 */
export class MediaTrash {
  private readonly stagingDir: string;
  private readonly recentlyDeletedDir: string;

  constructor(private readonly libraryRoot: string) {
    this.stagingDir = join(libraryRoot, STAGING_DIR_NAME);
    this.recentlyDeletedDir = join(libraryRoot, RECENTLY_DELETED_DIR_NAME);
  }

  ensureDirs(): void {
    for (const dir of [this.stagingDir, this.recentlyDeletedDir]) mkdirSync(dir, { recursive: true });
  }

  stage(ids: readonly string[]): Promise<TrashResult> {
    return this.moveBatch(ids, this.libraryRoot, this.stagingDir);
  }

  unstage(ids: readonly string[]): Promise<TrashResult> {
    return this.moveBatch(ids, this.stagingDir, this.libraryRoot);
  }

  /** The marker is written first, so that no fresh delete can arrive looking old enough to purge. */
  graduate(ids: readonly string[]): Promise<TrashResult> {
    return this.moveBatch(ids, this.stagingDir, this.recentlyDeletedDir, markDeleted);
  }

  async restore(ids: readonly string[]): Promise<TrashResult> {
    const result = await this.moveBatch(ids, this.recentlyDeletedDir, this.libraryRoot);

    await Promise.allSettled(
      result.ok.map((id) => removeWithRetry(join(this.libraryRoot, id, DELETED_MARKER_FILE))),
    );
    return result;
  }

  /** Whether the item lies in Recently Deleted with its file, from where the operator can have it back. */
  async keeps(id: string): Promise<boolean> {
    const itemDir = await resolveContainedItemDir(this.recentlyDeletedDir, id);
    return itemDir !== null && holdsMaster(itemDir);
  }

  /** Whether the item is in the library again, as when this week's pictures hold some of last week's deleted ones. */
  async isBack(id: string): Promise<boolean> {
    const itemDir = await resolveContainedItemDir(this.libraryRoot, id);
    return itemDir !== null && holdsMaster(itemDir);
  }

  /** Looks in Recently Deleted only. An id that is not there counts as purged. */
  purge(ids: readonly string[]): Promise<TrashResult> {
    return forEachId(ids, async (id) => {
      const itemDir = await resolveContainedItemDir(this.recentlyDeletedDir, id);
      if (itemDir) await removeFolderWithRetry(itemDir);
    });
  }

  /** Includes the items that the list hides. */
  async emptyAll(): Promise<TrashResult> {
    return this.purge(await listDeletedMediaIds(this.recentlyDeletedDir));
  }

  listDeleted(): Promise<RecentlyDeletedEntry[]> {
    return listDeletedMedia(this.recentlyDeletedDir, dirname(this.libraryRoot));
  }

  usageBytes(): Promise<number> {
    return dirSizeBytes(this.recentlyDeletedDir);
  }

  /**
   * Removes what has expired, and then the oldest items until the rest fit under the cap. The operator's newest is kept
   * whatever its size, and does not count, or one long video would take everything deleted before it along.
   */
  async purgeExpired(
    now = Date.now(),
    maxBytes = MAX_TRASH_BYTES,
  ): Promise<{ purged: number; freedBytes: number }> {
    const newestFirst = await listDeletedMedia(this.recentlyDeletedDir, dirname(this.libraryRoot), {
      includeHidden: true,
    });

    const [newest] = await this.listDeleted();

    let bytesSoFar = 0;
    const doomed = newestFirst.filter(({ id, deletedAt, sizeBytes }) => {
      if (id !== newest?.id) bytesSoFar += sizeBytes;
      return deletedAt < expiryCutoff(now) || (id !== newest?.id && bytesSoFar > maxBytes);
    });

    const purged = new Set((await this.purge(doomed.map(({ id }) => id))).ok);
    const freedBytes = doomed.reduce((sum, { id, sizeBytes }) => (purged.has(id) ? sum + sizeBytes : sum), 0);

    return { purged: purged.size, freedBytes };
  }

  /** At launch and at quit: whatever is still staged is a delete that the operator never confirmed. */
  restoreAllStagedSync(): number {
    let ids: string[];
    try {
      ids = readdirSync(this.stagingDir).filter(isSafeMediaId);
    } catch {
      return 0;
    }

    const restored = ids.filter((id) => {
      try {
        renameWithRetrySync(join(this.stagingDir, id), join(this.libraryRoot, id));
        return true;
      } catch {
        return false;
      }
    }).length;

    if (restored < ids.length)
      log.error('Staged media could not be restored', { count: ids.length - restored });
    return restored;
  }

  private async moveBatch(
    ids: readonly string[],
    fromDir: string,
    toDir: string,
    prepare?: (itemDir: string) => Promise<void>,
  ): Promise<TrashResult> {
    // What a hand has removed from the library can still leave its list, and come back to it.
    const isRestore = fromDir === this.recentlyDeletedDir;
    const gone = new Set<string>();
    for (const id of isRestore ? [] : ids) if (await isItemFolderGone(this.libraryRoot, id)) gone.add(id);
    await mkdir(toDir, { recursive: true });

    const result = await forEachId(ids, async (id) => {
      const source = await resolveContainedItemDir(fromDir, id);
      const target = join(toDir, id);

      if (!source) {
        if (!gone.has(id) && !(await pathExists(target))) throw new Error('Item not found');
        return;
      }

      // Ids are content hashes: a target with a master is this very item. Any other is a leftover.
      const twin = await resolveContainedItemDir(toDir, id);
      if (twin && (await holdsMaster(twin))) {
        await prepare?.(twin);
        await removeFolderWithRetry(source);
        return;
      }

      await prepare?.(source);
      if (twin) await removeFolderWithRetry(twin);
      await renameWithRetry(source, target);
    });

    if (result.failed.length > 0) {
      log.error('Media trash transition failed', { count: result.failed.length, total: ids.length });
    }
    return result;
  }
}
