import { type LibrarySyncStateRow, newRow } from '../librarySyncRow';

/** The ledger's row of a song that has not been synced yet. */
export function aSyncRow(localId: string, fields: Partial<LibrarySyncStateRow> = {}): LibrarySyncStateRow {
  return { ...newRow('song', localId), updatedAt: 1, ...fields };
}
