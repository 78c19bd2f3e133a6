import type { LibraryBodyKind } from '@cloud/sync/limits';

/** What a pass of library sync changed on this computer, told once at its end. Ids and counts only. */
export interface LibraryChangedPayload {
  kinds: LibraryBodyKind[];
  /** Cloud ids of items that now exist in two versions. */
  conflictItemIds?: string[];
  /** Changes that the person's role did not allow. */
  roleRefusedCount?: number;
  copyrightRemovedCount?: number;
  /** Photos or videos could not come down. */
  isDiskFull?: boolean;
  /** The church's folder list was refused for good: it is full, or there is another reason. */
  foldersRefused?: 'limit' | 'other';
}

export type LibraryItemSyncStatus =
  | 'removed'
  | 'role_refused'
  | 'error'
  | 'too_large'
  | 'storage_full'
  /** A photo or video of the cloud that does not fit on this computer. */
  | 'no_room'
  | 'conflict'
  | 'awaiting_thumb'
  | 'pending'
  /** A photo or video that is on its way to this computer. */
  | 'incoming'
  | 'synced';

export interface LibrarySyncStatusEntry {
  kind: string;
  localId: string;
  status: LibraryItemSyncStatus;
  /** The church has a version of it, perhaps an older one. */
  isInCloud: boolean;
  /** A short code, by which the page chooses its words. */
  lastError: string | null;
}

/** Not enabled while library sync does not run: the page then shows no symbols at all. */
export interface LibrarySyncStatusSnapshot {
  enabled: boolean;
  /** Whether the last look at the church's library saw all of it. */
  isCompared: boolean;
  items: LibrarySyncStatusEntry[];
}

export interface TeamLabel {
  labelId: string;
  name: string;
  color: string;
  icon?: string;
  sortOrder: number;
}

export interface LibraryLabelsSnapshot {
  enabled: boolean;
  labelsRevision: number;
  /** In the order in which the church arranged them. */
  labels: TeamLabel[];
  assignments: { kind: string; localId: string; labelIds: string[] }[];
}
