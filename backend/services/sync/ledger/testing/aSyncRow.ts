import type { LibrarySyncStateRow } from '../librarySyncRow';

/** The ledger's row of a song that has not been synced yet. */
export function aSyncRow(localId: string, fields: Partial<LibrarySyncStateRow> = {}): LibrarySyncStateRow {
  return {
    kind: 'song',
    localId,
    itemId: null,
    serverRevision: 0,
    teamRevision: 0,
    lastSyncedHash: null,
    localHash: null,
    state: 'dirty',
    conflictOf: null,
    conflictAnnounced: false,
    lastError: null,
    nextRetryAt: null,
    updatedAt: 1,
    ...fields,
  };
}
