import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { isDeepStrictEqual } from 'node:util';
import { getAppPaths } from '@backend/utils/appPaths';
import { createLogger } from '@backend/utils/logger';
import type { SyncHealth } from '@shared/sync/status';
import { ChangeListeners } from '@shared/utils/ChangeListeners';
import { errorFields } from '@shared/utils/errorName';
import { openSyncDatabase, SYNC_DB_FILENAME, type SyncValues, syncValues } from '../ledger/syncDatabase';

const logger = createLogger('syncHealth');

const LAST_SYNCED_KEY = 'sync.lastSyncedAt';
const STUCK_AFTER_MS = 6 * 60 * 60_000;

/** All changes that wait to go up, of every engine. */
export interface QueuedChanges {
  count: number;
  oldestCreatedAtMs: number | null;
}

export const syncHealthListeners = new ChangeListeners();

let health: SyncHealth | null = null;
let values: SyncValues | null = null;

export function getSyncHealth(): SyncHealth {
  health ??= { lastSyncedAt: readLastSyncedAt(), stuck: null, cloudLibraryPaused: false };
  return health;
}

/** An engine has finished a cycle in which nothing failed. */
export function recordCycleSucceeded(now = new Date()): void {
  const lastSyncedAt = now.toISOString();
  if (getSyncHealth().lastSyncedAt === lastSyncedAt) return;

  try {
    openValues().set(LAST_SYNCED_KEY, lastSyncedAt);
  } catch (error) {
    logger.warn('Sync health persist failed', errorFields(error));
  }
  change({ lastSyncedAt });
}

/** A write was refused because support has paused the church's cloud library. What waits for that is not stuck. */
export function noteCloudLibraryPaused(): void {
  change({ cloudLibraryPaused: true, stuck: null });
}

export function noteCloudLibraryWriteAccepted(): void {
  change({ cloudLibraryPaused: false });
}

/** Changes that wait while the computer is online are stuck after six hours. */
export function recomputeStuck(
  { count, oldestCreatedAtMs }: QueuedChanges,
  online: boolean,
  now = Date.now(),
): void {
  const cloudLibraryPaused = getSyncHealth().cloudLibraryPaused && count > 0;
  const isStuck =
    online && !cloudLibraryPaused && oldestCreatedAtMs !== null && now - oldestCreatedAtMs > STUCK_AFTER_MS;

  change({
    cloudLibraryPaused,
    stuck: isStuck ? { count, oldestAt: new Date(oldestCreatedAtMs).toISOString() } : null,
  });
}

function change(changes: Partial<SyncHealth>): void {
  const next = { ...getSyncHealth(), ...changes };
  if (isDeepStrictEqual(next, health)) return;

  health = next;
  syncHealthListeners.notify();
}

function readLastSyncedAt(): string | null {
  // A program that never syncs has no such file, and gets none by asking.
  if (!existsSync(healthPath())) return null;

  try {
    return openValues().get(LAST_SYNCED_KEY) || null;
  } catch (error) {
    logger.warn('Sync health hydration failed', errorFields(error));
    return null;
  }
}

function openValues(): SyncValues {
  values ??= syncValues(openSyncDatabase(healthPath()));
  return values;
}

function healthPath(): string {
  return join(getAppPaths().userData, SYNC_DB_FILENAME);
}
