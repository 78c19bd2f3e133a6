import type { LibraryItemSyncStatus } from '@shared/sync/library';
import {
  isIncomingRow,
  isRemovedRow,
  LIBRARY_ERROR_CODES,
  type LibrarySyncRowState,
  type LibrarySyncStanding,
  type LibrarySyncStateRow,
} from '../../ledger/librarySyncRow';

/** Nothing here has yet to go up. A body with members that this build does not know is stored under another hash. */
export function isLocallyClean(
  row: Pick<LibrarySyncStateRow, 'state' | 'localHash' | 'lastSyncedHash'>,
): boolean {
  return row.state === 'synced' || row.localHash === row.lastSyncedHash;
}

/** Taken down by support after a complaint. Any other reason, or none, is an ordinary delete. */
export function isCopyrightRemoval({ removedReason }: { removedReason?: string | null }): boolean {
  return removedReason === 'copyright';
}

const STATUS_OF_STATE: Partial<Record<LibrarySyncRowState, LibraryItemSyncStatus>> = {
  awaiting_thumb: 'awaiting_thumb',
  awaiting_proxy: 'pending',
  dirty: 'pending',
  uploading: 'pending',
};

/** The symbol on an item's card. */
export function classifyItemSyncStatus(row: LibrarySyncStanding): LibraryItemSyncStatus {
  const { state, lastError, conflictOf } = row;

  if (isRemovedRow(row)) return 'removed';
  if (state === 'dirty' && isIncomingRow(row)) return 'incoming';
  if (lastError === LIBRARY_ERROR_CODES.DISK_FULL) return 'no_room';
  if (state === 'error') return lastError === LIBRARY_ERROR_CODES.ROLE_FORBIDDEN ? 'role_refused' : 'error';
  if (state === 'too_large' || state === 'storage_full') return state;
  // A playing copy that was refused is offered again in a day. The video itself is in the cloud.
  if (state === 'awaiting_proxy' && lastError) return 'synced';
  return conflictOf ? 'conflict' : (STATUS_OF_STATE[state] ?? 'synced');
}
