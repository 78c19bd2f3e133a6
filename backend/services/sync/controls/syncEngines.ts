import type { OutboxQueue } from '@backend/services/outbox/OutboxQueue';
import type { LibraryBodyKind } from '@cloud/sync/limits';
import type { LastChanges } from '@shared/bridge/sync';
import type { DefaultSlots } from '@shared/presets/library/effectivePreset';
import type { LibraryLabelsSnapshot, LibrarySyncStatusSnapshot } from '@shared/sync/library';
import type { LibrarySyncStateDb } from '../ledger/LibrarySyncStateDb';
import type { TimelineSyncStateDb } from '../ledger/TimelineSyncStateDb';
import type { MediaSyncEngine } from '../media/engine/MediaSyncEngine';
import type { TimelineSyncEngine } from '../timeline/TimelineSyncEngine';

interface SyncEngine {
  isRunning(): boolean;
  stop(): void;
  /** Reads anew which church and seat this computer belongs to, and starts if it can. */
  syncScope(): void;
  /** One pass over everything that has changed on either side. */
  syncNow(): Promise<void>;
  /** The cloud can be reached again: what it could not be asked or given is tried at once, and nothing else. */
  retryWaiting(): void;
}

type Outbox = Pick<OutboxQueue<unknown>, 'size' | 'oldestCreatedAt'>;

interface LibrarySync {
  engine: SyncEngine & {
    sendNow(): Promise<LastChanges>;
    /** Like `syncNow`, but at most one such pass waits behind the one that runs. */
    requestPullNow(): Promise<void>;
    notifyLocalChange(kind: LibraryBodyKind, localId: string): void;
    notifyLocalDelete(kind: LibraryBodyKind, localId: string): void;
    getStatusSnapshot(): LibrarySyncStatusSnapshot;
    getLabelsSnapshot(): LibraryLabelsSnapshot;
    /** Sends the status of all items, media included, when it says something new. */
    refreshStatus(): void;
    requestMediaSeed(onSeeded: () => void): void;
  };
  state: LibrarySyncStateDb;
  outbox: Outbox;
}

interface MediaSync {
  engine: SyncEngine &
    Pick<
      MediaSyncEngine,
      | 'cloudDerivedCopyState'
      | 'downloadMediaNow'
      | 'getCloudOnlyMedia'
      | 'getDownloadEverythingStatus'
      | 'getLibraryTotals'
      | 'getLocalSupply'
      | 'getReadinessReport'
      | 'notePullCycle'
      | 'notifyMediaChosen'
      | 'notifyMediaDeleted'
      | 'notifyMediaDisplayChanged'
      | 'notifyMediaImported'
      | 'notifyMediaLost'
      | 'notifyMediaMoved'
      | 'notifyMediaManifest'
      | 'notifyMediaProxyReady'
      | 'notifyMediaThumbReady'
      | 'notifyPinsMayHaveChanged'
      | 'notifyPresentationEnded'
      | 'sendService'
      | 'setDownloadEverything'
    >;
  /** Its own connection to the ledger that it shares with the library. */
  state: LibrarySyncStateDb;
  outbox: Outbox;
  noteDefaultDesigns(slots: DefaultSlots): void;
}

/** The engines of this launch, each put here by the step that built it. One that could not be built is missing. */
export const syncEngines: {
  library?: LibrarySync;
  timeline?: {
    engine: SyncEngine &
      Pick<
        TimelineSyncEngine,
        'noteSaved' | 'confirmTimeline' | 'getAwaitedService' | 'getStatusSnapshot' | 'sendNow'
      >;
    state: Pick<TimelineSyncStateDb, 'listLive'>;
    outbox: Outbox;
  };
  media?: MediaSync;
} = {};
