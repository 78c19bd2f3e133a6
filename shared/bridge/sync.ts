import type { ChecklistEntry } from '@cloud/sync/timeline';
import { z } from 'zod';
import type {
  LibraryChangedPayload,
  LibraryLabelsSnapshot,
  LibrarySyncStatusSnapshot,
} from '../sync/library';
import type { CloudOnlyMedia, MediaLibraryTotals, MediaReadiness } from '../sync/media';
import type { SyncHealth, TimelineSyncStatus } from '../sync/status';
import type { GroupV3 } from '../timeline/group';
import type { SlideV3 } from '../timeline/slide';
import { invoke, push, send } from './contract';

interface Ok {
  ok: boolean;
}

/**
 * What a computer that is about to leave its seat could send. "left-behind" is what could still go up; "unclaimed" is that too,
 * but the cloud takes it only once the page has claimed the seat anew.
 */
export type LastChanges = 'sent' | 'left-behind' | 'unclaimed';

export interface ConflictedCopy {
  localId: string;
  /** The item it is a copy of; null when that one is not on this computer. */
  originalLocalId: string | null;
  conflictOfItemId: string;
}

/** The cloud's copy of the service, which replaces the page's. It has been checked. */
export interface TimelineChangedPayload {
  kind: 'replace';
  /** What brought it, for the log. */
  source: string;
  timelineId: string;
  contentHash: string;
  /** What is lost with the service on this computer, because the cloud never got it. */
  replaces: 'nothing' | 'edits' | 'whole-service';
  /** Whether the service on this computer is another seat's, and must not come into this one by an undo. */
  replacesOtherSeat: boolean;
  timelineOrder: readonly string[];
  slides: [string, SlideV3][];
  groups: [string, GroupV3][];
  checklist: readonly ChecklistEntry[];
}

export const timelineSyncChannels = {
  onTimelineChanged: push<TimelineChangedPayload>('sync:timeline-changed'),
  /** The page works on the copy with this hash now, and has saved it. Until then it does not count as taken. */
  confirmTimeline: send('sync:timeline-confirmed', z.string()),
  onTimelineStatusChanged: push<TimelineSyncStatus>('sync:timeline-status-changed'),
  getTimelineStatus: invoke('sync:timeline-status').returns<TimelineSyncStatus>(),
  /** The cloud takes no service from this computer, since its claim of the seat is no longer the valid one. */
  onSeatClaimLost: push<undefined>('sync:seat-claim-lost'),
};

const kind = z.string();
const localId = z.string();
const presetId = z.string().nullable();

/** Cloud sync as a whole, and the library's items one by one. */
export const librarySyncChannels = {
  /** Whether anything is on its way to or from the cloud. */
  onSyncActivityChanged: push<{ active: boolean }>('sync:activity-changed'),
  getSyncActivity: invoke('sync:get-activity').returns<{ active: boolean }>(),
  /** Whether sync rests until someone signs in again. */
  onSyncAuthStatusChanged: push<{ authRequired: boolean }>('sync:auth-status-changed'),
  getSyncAuthStatus: invoke('sync:auth-status').returns<{ authRequired: boolean }>(),
  onSyncHealthChanged: push<SyncHealth>('sync:health-changed'),
  getSyncHealth: invoke('sync:health').returns<SyncHealth>(),

  /** A pass has changed items on this computer. */
  onLibraryChanged: push<LibraryChangedPayload>('sync:library-changed'),
  onLibraryStatusChanged: push<LibrarySyncStatusSnapshot>('sync:library-status-changed'),
  getLibraryStatus: invoke('sync:library-status').returns<LibrarySyncStatusSnapshot>(),
  onLibraryLabelsChanged: push<LibraryLabelsSnapshot>('sync:library-labels-changed'),
  getLibraryLabels: invoke('sync:library-labels').returns<LibraryLabelsSnapshot>(),

  /** Where the church's photos and videos are has changed: in the cloud, or on this computer. */
  onMediaSyncChanged: push<undefined>('sync:media-changed'),
  getMediaReadiness: invoke('sync:media-readiness').returns<MediaReadiness>(),
  getMediaLibraryTotals: invoke('sync:media-library-totals').returns<MediaLibraryTotals>(),
  getCloudOnlyMedia: invoke('sync:media-cloud-only').returns<CloudOnlyMedia>(),
  /** By these the service's slides are drawn whose own design is not here. */
  reportDefaultDesigns: send(
    'sync:default-designs',
    z.object({ songDefaultPresetId: presetId, slideDefaultPresetId: presetId, scripturePresetId: presetId }),
  ),
  /** Fetches the file with this id in the cloud, or else what the service lacks. */
  downloadMediaNow: invoke('sync:media-download-now', z.string().optional()).returns<Ok>(),
  getDownloadEverything: invoke('sync:media-download-everything').returns<{
    enabled: boolean;
    downloadEverything: boolean;
  }>(),
  setDownloadEverything: invoke('sync:media-set-download-everything', z.boolean()).returns<Ok>(),

  /** Answers as soon as the work has begun. Not ok so soon after the last time, or when no sync runs. */
  syncNow: invoke('sync:now', z.object({ includeTimeline: z.boolean().optional() }).optional()).returns<Ok>(),
  restartSync: invoke('sync:restart').returns<Ok>(),
  /** Before this computer gives up its seat. Resolves once the cloud has the last changes, or after a few seconds. */
  sendLastChanges: invoke('sync:send-last-changes').returns<LastChanges>(),
  /** The page has heard from the cloud again, so that nothing need wait for it any longer. */
  retryWaiting: send('sync:retry-waiting'),
  /** Resolves once the library has been compared. */
  pullNow: invoke('sync:library-pull-now').returns(),
  retryItem: invoke('sync:retry-item', kind, localId).returns<Ok>(),
  keepBothConflict: invoke('sync:keep-both-conflict', kind, localId).returns<Ok>(),
  listConflictedCopies: invoke('sync:list-conflicted-copies', kind).returns<ConflictedCopy[]>(),
  listSyncedItemIds: invoke('sync:list-synced-item-ids', kind).returns<
    { localId: string; itemId: string }[]
  >(),
};
