/** How cloud sync fares as a whole. */
export interface SyncHealth {
  /** The end of the last clean cycle (ISO 8601), or null before the first. */
  lastSyncedAt: string | null;
  /** Set while changes have waited too long. */
  stuck: { count: number; oldestAt: string } | null;
  /** Support has paused the church's cloud library, so changes wait. */
  cloudLibraryPaused: boolean;
}

/** Where the working service stands. */
export interface TimelineSyncStatus {
  enabled: boolean;
  /** `pending` while it has yet to go up. `error` when nothing waits, but the last look at the cloud or the last push failed. */
  state: 'synced' | 'pending' | 'error';
  /** Why it waits or failed: a short code, never a message. */
  lastError: string | null;
  timelineId: string | null;
}
