import type { LibrarySyncStatusSnapshot } from '@shared/sync/library';
import type { LibrarySyncStateDb } from '../../ledger/LibrarySyncStateDb';
import { isCloudDeletedRow } from '../../ledger/librarySyncRow';
import { classifyItemSyncStatus } from './rowRules';

export const NO_STATUS: LibrarySyncStatusSnapshot = { enabled: false, isCompared: true, items: [] };

/** The symbol of every item, media included. A file that the cloud deleted is only here, and has none. */
export function readStatusSnapshot(
  state: LibrarySyncStateDb,
  isCompared: boolean,
): LibrarySyncStatusSnapshot {
  const rows = state.listStandings().filter((row) => !isCloudDeletedRow(row));

  return {
    enabled: true,
    isCompared,
    items: rows.map((row) => ({
      kind: row.kind,
      localId: row.localId,
      status: classifyItemSyncStatus(row),
      isInCloud: row.itemId !== null,
      lastError: row.lastError,
    })),
  };
}

/** Sends a snapshot on when it says something new, in whatever order it lists things. */
export function createSnapshotSender<Snapshot extends object>(send: (snapshot: Snapshot) => void) {
  let lastSent: string | null = null;

  return (snapshot: Snapshot) => {
    const signature = Object.values(snapshot)
      .map((value) => (Array.isArray(value) ? value.map((entry) => JSON.stringify(entry)).sort() : value))
      .join('\n');
    if (signature === lastSent) return;

    lastSent = signature;
    send(snapshot);
  };
}
