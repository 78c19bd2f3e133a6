import { CLOUD_LIBRARY_PAUSED_CODE, type LibraryBodyKind, ROLE_FORBIDDEN_CODE } from '@cloud/sync/limits';

export const ALL_LIBRARY_SYNC_ROW_STATES = [
  /** Waits to go up. For media also: a file that is in the cloud but not on this computer yet. */
  'dirty',
  'uploading',
  'synced',
  /** Cannot go up as it is. */
  'too_large',
  /** The church's cloud storage is full. Offered again with every pull. */
  'storage_full',
  /** Refused. `lastError` says why. */
  'error',
  /** A video in the cloud whose poster is not there yet. */
  'awaiting_thumb',
  /** A video and its poster in the cloud, without the smaller copy for playing. */
  'awaiting_proxy',
  /** Taken down after a copyright complaint. It stays here and is never sent again. */
  'removed',
  /** Media deleted in the cloud for another reason while its file is still here. */
  'cloud_deleted',
] as const;

export type LibrarySyncRowState = (typeof ALL_LIBRARY_SYNC_ROW_STATES)[number];

/** Given up until a person acts. */
export const TERMINAL_LIBRARY_SYNC_STATES: ReadonlySet<string> = new Set<LibrarySyncRowState>([
  'error',
  'too_large',
]);

/** What library sync writes as `lastError`. Beside these stand the codes that the server gave. */
export const LIBRARY_ERROR_CODES = {
  BODY_TOO_LARGE: 'BODY_TOO_LARGE',
  CANONICALIZE_FAILED: 'CANONICALIZE_FAILED',
  DELETE_HANDLING_FAILED: 'DELETE_HANDLING_FAILED',
  RESULT_HANDLING_FAILED: 'RESULT_HANDLING_FAILED',
  BODY_INVALID: 'BODY_INVALID',
  STORAGE_FULL: 'STORAGE_FULL',
  /** A file of the cloud does not fit on this computer. */
  DISK_FULL: 'DISK_FULL',
  ROLE_FORBIDDEN: ROLE_FORBIDDEN_CODE,
  CLOUD_LIBRARY_PAUSED: CLOUD_LIBRARY_PAUSED_CODE,
} as const;

/** Where one library item of this computer stands against its copy in the cloud. */
export interface LibrarySyncStateRow {
  kind: string;
  localId: string;
  /** The item's id in the cloud; null until both are bound. */
  itemId: string | null;
  /** The revision that the next push is based on. */
  serverRevision: number;
  teamRevision: number;
  /** Of the version on which this computer and the cloud last agreed. */
  lastSyncedHash: string | null;
  localHash: string | null;
  state: LibrarySyncRowState;
  /** Set on a conflicted copy: the cloud id of the version that won. */
  conflictOf: string | null;
  conflictAnnounced: boolean;
  /** A short code, never a message. */
  lastError: string | null;
  /** Holds back a refused poster or playing copy until then. */
  nextRetryAt: number | null;
  updatedAt: number;
}

export const STANDING_FIELDS = [
  'kind',
  'localId',
  'itemId',
  'localHash',
  'state',
  'conflictOf',
  'lastError',
] as const;

/** What tells how an item stands, without what is needed to move it. */
export type LibrarySyncStanding = Pick<LibrarySyncStateRow, (typeof STANDING_FIELDS)[number]>;

/** An item of this computer that the ledger has not met yet. */
export function newRow(kind: LibraryBodyKind, localId: string): LibrarySyncStateRow {
  return {
    kind,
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
    updatedAt: Date.now(),
  };
}

/** The version of a song on which both sides last agreed, from which a merge starts. */
export interface LibrarySyncBaseRow {
  kind: string;
  localId: string;
  itemId: string;
  revision: number;
  body: string;
}

export function isRemovedRow(row: Pick<LibrarySyncStateRow, 'state'> | null): boolean {
  return row?.state === 'removed';
}

export function isCloudDeletedRow(row: Pick<LibrarySyncStateRow, 'state'> | null): boolean {
  return row?.state === 'cloud_deleted';
}

/** A photo or video of the cloud that this computer keeps and does not have yet. */
export function isIncomingRow({ kind, itemId, localHash }: LibrarySyncStanding): boolean {
  return kind === 'media' && itemId !== null && localHash === null;
}
