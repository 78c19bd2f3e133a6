import type { MediaIndex } from '@backend/services/media/mediaIndex/MediaIndex';
import type { OutboxQueue } from '@backend/services/outbox/OutboxQueue';
import type { MediaMetaChange } from '@shared/bridge/media';
import type { MediaItem } from '@shared/media/mediaItem';
import type { LibrarySyncStateDb } from '../../ledger/LibrarySyncStateDb';
import type { MediaTransport } from '../../transport/mediaEndpoints';
import type { CloudMediaList } from '../cloudList/CloudMediaList';
import type { UploadSessions } from '../upload/UploadSessions';
import type { MediaNeeds } from './MediaNeeds';

export type MediaOutboxOp =
  | { op: 'upload'; localId: string }
  /** `itemId` is null for a file that was deleted before all of it had gone up. */
  | { op: 'delete'; localId: string; itemId: string | null };

export interface MediaDisplayOp {
  localId: string;
  /** Fills only what the church has not set. */
  onlyIfUnset: boolean;
}

/** What media sync keeps, from one launch to the next. */
export interface MediaData {
  state: LibrarySyncStateDb;
  outbox: OutboxQueue<MediaOutboxOp>;
  displayOutbox: OutboxQueue<MediaDisplayOp>;
  sessions: UploadSessions;
  library: { root: string; index: MediaIndex };
}

/** What the rest of the program does for media sync. */
export interface MediaSurroundings {
  /** What the working service shows, in its order. */
  getServiceMediaIds(): string[];
  /** What songs and designs show beside it. Slow, since it reads them all. */
  getLibraryMediaIds(): string[];
  /** Brings back what was deleted here and may not be deleted in the cloud. Fails when it is gone for good. */
  restoreLocalMedia(localId: string): Promise<void>;
  applyCloudMeta(localId: string, changes: Omit<MediaMetaChange, 'mediaId'>): Promise<void>;
  /** Tells the page of a file that has arrived. */
  showArrived(item: MediaItem): void;
  /** A file has got, changed or lost its id in the cloud. */
  onMediaCloudIdsChanged(): void;
  /** Where files stand has changed, here or in the cloud. */
  showChanged(): void;
}

/** What every step of a pass works with, from one start of the engine to its next stop. */
export interface MediaContext extends MediaData, MediaSurroundings {
  teamId: string;
  /** Fails when the engine has moved on by the time of the answer. */
  transport: MediaTransport;
  cloud: CloudMediaList;
  needs: MediaNeeds;
  isCurrent(): boolean;
  isOnline(): boolean;
  isShowUnderWay(): boolean;
  /** Online, and no show is to be disturbed. */
  mayTransfer(): boolean;
  /** Local ids of files that the church shows otherwise since the show began. They may be on the screens. */
  waitingDisplays: Set<string>;
  /** Posters and playing copies that need not be offered again in this run, by `renditionKey`. */
  settledRenditions: Set<string>;
  /** Local ids of files that did not fit on this computer, of which the operator has heard. */
  toldWithoutRoom: Set<string>;
  /** For one notice at the end of a pass. */
  notices: { roleRefused: number; takenDown: number; isDiskFull: boolean };
}
