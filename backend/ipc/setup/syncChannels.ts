/*
 * Connects the page to sync in both directions: changes in activity, sign-in and health are pushed
 * to it, and its questions and commands are answered. Status questions go to the engines in
 * `syncEngines`, with a fixed answer for an engine that is missing, while commands go to the
 * shared sync controls. Two triggers that need no page are set up as well, for the cloud's return
 * and for sleep.
 */
import { librarySyncChannels, timelineSyncChannels } from '@shared/bridge/sync';
import {
  keepBothConflict,
  listConflictedCopies,
  listSyncedItemIds,
  retryItem,
} from '../../services/sync/controls/itemControls';
import {
  pullLibraryNow,
  restartSync,
  retryWaiting,
  sendBeforeSleep,
  sendLastChanges,
  syncNow,
} from '../../services/sync/controls/syncControls';
import { syncEngines } from '../../services/sync/controls/syncEngines';
import { NO_STATUS } from '../../services/sync/library/engine/statusSnapshots';
import {
  DISABLED_MEDIA_CLOUD_ONLY_LIST,
  DISABLED_MEDIA_LIBRARY_TOTALS,
  DISABLED_MEDIA_READINESS_REPORT,
} from '../../services/sync/media/engine/mediaReports';
import { cloudReturnListeners } from '../../services/sync/status/cloudReach';
import { isSyncActive, syncActivityListeners } from '../../services/sync/status/syncActivity';
import { isAuthRequired, subscribeAuthRequired } from '../../services/sync/status/syncAuthLatch';
import { getSyncHealth, syncHealthListeners } from '../../services/sync/status/syncHealth';
import { handle } from '../handlerEntry';
import type { IPCRegistry } from '../IPCRegistry';
import { pushTo } from '../pushTo';
import type { IpcDependencies } from './dependencies';

/**
 * The answer while there is no library engine. It has the shape of a real snapshot, so the page
 * needs no special case and tells the difference by `enabled`.
 */
const NO_LABELS = { enabled: false, labelsRevision: 0, labels: [], assignments: [] };
/**
 * `as const` keeps `state` as the literal 'synced' and not a plain string, as a status type with
 * fixed values requires. With `enabled` false it does not mean that anything was synced.
 */
const NO_TIMELINE = { enabled: false, state: 'synced', lastError: null, timelineId: null } as const;

/** What the page asks and is told about sync. All of it answers, whether or not an engine could be built. */
export function registerSyncChannels(registry: IPCRegistry, { getMainWindow, shell }: IpcDependencies): void {
  const channels = librarySyncChannels;
  // Used both for the push and for the page's own question, so the two cannot differ in shape. The
  // same holds for the sign-in status below.
  const getActivity = () => ({ active: isSyncActive() });
  const getAuthStatus = () => ({ authRequired: isAuthRequired() });

  // The window is looked up at each event and not kept, so a main window that was created later is
  // reached too.
  syncActivityListeners.add(() => pushTo(getMainWindow(), channels.onSyncActivityChanged, getActivity()));
  subscribeAuthRequired(() => pushTo(getMainWindow(), channels.onSyncAuthStatusChanged, getAuthStatus()));
  syncHealthListeners.add(() => pushTo(getMainWindow(), channels.onSyncHealthChanged, getSyncHealth()));

  // What was left waiting is tried again when the cloud can be reached once more, by the same
  // function that the page can call through its channel.
  cloudReturnListeners.add(retryWaiting);
  sendBeforeSleep(shell.power);

  // Each entry looks up its engine when it is called, so the channels can be bound before the
  // engines are built, and an engine that is set later is used from then on. Without one, a
  // question gets its fixed answer and a command reports failure: `downloadMediaNow` with no media
  // engine gives undefined, which becomes `ok: false`. Default designs reported in that time are
  // dropped, and confirming a timeline returns undefined.
  const entries = [
    handle(channels.getSyncActivity, getActivity),
    handle(channels.getSyncAuthStatus, getAuthStatus),
    handle(channels.getSyncHealth, getSyncHealth),
    handle(channels.getLibraryStatus, () => syncEngines.library?.engine.getStatusSnapshot() ?? NO_STATUS),
    handle(channels.getLibraryLabels, () => syncEngines.library?.engine.getLabelsSnapshot() ?? NO_LABELS),
    handle(
      timelineSyncChannels.getTimelineStatus,
      () => syncEngines.timeline?.engine.getStatusSnapshot() ?? NO_TIMELINE,
    ),
    handle(timelineSyncChannels.confirmTimeline, (_event, contentHash) =>
      syncEngines.timeline?.engine.confirmTimeline(contentHash),
    ),

    handle(
      channels.getMediaReadiness,
      () => syncEngines.media?.engine.getReadinessReport() ?? DISABLED_MEDIA_READINESS_REPORT,
    ),
    handle(
      channels.getMediaLibraryTotals,
      () => syncEngines.media?.engine.getLibraryTotals() ?? DISABLED_MEDIA_LIBRARY_TOTALS,
    ),
    handle(
      channels.getCloudOnlyMedia,
      () => syncEngines.media?.engine.getCloudOnlyMedia() ?? DISABLED_MEDIA_CLOUD_ONLY_LIST,
    ),
    handle(channels.reportDefaultDesigns, (_event, slots) => syncEngines.media?.noteDefaultDesigns(slots)),
    handle(channels.downloadMediaNow, (_event, itemId) => ({
      ok: syncEngines.media?.engine.downloadMediaNow(itemId) ?? false,
    })),
    handle(
      channels.getDownloadEverything,
      () =>
        syncEngines.media?.engine.getDownloadEverythingStatus() ?? {
          enabled: false,
          downloadEverything: false,
        },
    ),
    handle(channels.setDownloadEverything, (_event, wanted) => ({
      ok: syncEngines.media?.engine.setDownloadEverything(wanted) ?? false,
    })),

    handle(channels.syncNow, (_event, options) => ({ ok: syncNow(options) })),
    handle(channels.restartSync, () => ({ ok: restartSync() })),
    handle(channels.sendLastChanges, sendLastChanges),
    handle(channels.retryWaiting, retryWaiting),
    handle(channels.pullNow, pullLibraryNow),
    handle(channels.retryItem, (_event, kind, localId) => ({ ok: retryItem(kind, localId) })),
    handle(channels.keepBothConflict, (_event, kind, localId) => ({ ok: keepBothConflict(kind, localId) })),
    handle(channels.listConflictedCopies, (_event, kind) => listConflictedCopies(kind)),
    handle(channels.listSyncedItemIds, (_event, kind) => listSyncedItemIds(kind)),
  ];
  // A new channel only has to be added to the list above to be bound.
  for (const entry of entries) registry.bind(entry);
}
