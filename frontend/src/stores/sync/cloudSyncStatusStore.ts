import type { LibrarySyncStatusEntry } from '@shared/sync/library';
import type { SyncHealth, TimelineSyncStatus } from '@shared/sync/status';
import { create } from 'zustand';

interface CloudSyncStatus {
  /** Whether library sync runs for this computer. */
  enabled: boolean;
  /** Whether the last look at the church's library saw all of it. */
  isCompared: boolean;
  /** By kind, a colon and the item's id. Empty while library sync does not run. */
  items: ReadonlyMap<string, LibrarySyncStatusEntry>;
  timeline: TimelineSyncStatus;
  health: SyncHealth;
  /** Sync rests until someone signs in again. */
  authRequired: boolean;
  /** Something is on its way to or from the cloud. */
  cloudActivity: boolean;
}

/** The page's copy of how cloud sync fares, which stays as it is here while there is no cloud. */
export const useCloudSyncStatusStore = create<CloudSyncStatus>(() => ({
  enabled: false,
  isCompared: true,
  items: new Map(),
  timeline: { enabled: false, state: 'synced', lastError: null, timelineId: null },
  health: { lastSyncedAt: null, stuck: null, cloudLibraryPaused: false },
  authRequired: false,
  cloudActivity: false,
}));

const REST_MS = 1000;

let rest: ReturnType<typeof setTimeout> | undefined;

/** A first push is hundreds of transfers, one after the other. Whoever shows that something moves is told once for all of them. */
export function noteCloudActivity({ active }: { active: boolean }): void {
  clearTimeout(rest);
  if (!active) rest = setTimeout(() => useCloudSyncStatusStore.setState({ cloudActivity: false }), REST_MS);
  else if (!useCloudSyncStatusStore.getState().cloudActivity)
    useCloudSyncStatusStore.setState({ cloudActivity: true });
}
