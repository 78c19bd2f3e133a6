export interface MediaSyncStatus {
  /** The file is not here yet, but may still arrive from another computer. */
  canDeliver: boolean;
  isDownloading: boolean;
  isSynced: boolean;
}

const NOT_SYNCED: MediaSyncStatus = { canDeliver: false, isDownloading: false, isSynced: false };

/** Where a library file stands with media sync. Without sync, every file is either here or missing. */
export function useMediaSyncStatus(_relPath: string): MediaSyncStatus {
  return NOT_SYNCED;
}
