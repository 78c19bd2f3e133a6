/*
 * Builds the media sync engine and connects it to the library, the trash, the open service, the
 * remote configuration and the page. The engine gets nearly everything as functions, so it sees
 * the current window, settings and services at each call. Once built it is published in
 * `syncEngines.media`, where the sync channels look it up. It reaches the library and timeline
 * engines through the same object, and does without them while they are not there.
 */
import { join } from 'node:path';
import { mediaLibraryChannels } from '@shared/bridge/media';
import { librarySyncChannels } from '@shared/bridge/sync';
import type { MediaItem } from '@shared/media/mediaItem';
import { emptyTimeline } from '@shared/timeline/timeline';
import { errorFields } from '@shared/utils/errorName';
import { UnifiedPresetDatabase } from '../../db/presetDb/UnifiedPresetDatabase';
import { TimelineDatabase } from '../../db/timelineDb/TimelineDatabase';
import { orvaneApi } from '../../services/cloud/apiClient';
import { getCompanionScope } from '../../services/cloud/companionScope';
import { getCurrentToken } from '../../services/cloud/idTokenBridge';
import { indexNewItem } from '../../services/media/item/indexNewItem';
import { OutboxQueue } from '../../services/outbox/OutboxQueue';
import type { RemoteConfigService } from '../../services/remoteConfig/RemoteConfigService';
import { createBurstTimer } from '../../services/sync/burstTimer';
import { syncEngines } from '../../services/sync/controls/syncEngines';
import { LibrarySyncStateDb } from '../../services/sync/ledger/LibrarySyncStateDb';
import { openSyncDatabase } from '../../services/sync/ledger/syncDatabase';
import { DesignMedia } from '../../services/sync/media/engine/DesignMedia';
import type { MediaDisplayOp, MediaOutboxOp } from '../../services/sync/media/engine/MediaContext';
import { MediaSyncEngine } from '../../services/sync/media/engine/MediaSyncEngine';
import {
  MEDIA_DISPLAY_OUTBOX_OPTIONS,
  MEDIA_OUTBOX_OPTIONS,
} from '../../services/sync/media/engine/mediaLedger';
import { libraryMediaIds, serviceMediaIds } from '../../services/sync/media/engine/pinnedMedia';
import { sweepStalePartFiles } from '../../services/sync/media/transfer/downloadFolders';
import { UPLOAD_SESSIONS_DIRNAME, UploadSessions } from '../../services/sync/media/upload/UploadSessions';
import { cloudDerivedCopyState } from '../../services/sync/mediaSyncHooks';
import { createMediaTransport } from '../../services/sync/transport/mediaEndpoints';
import { createLogger } from '../../utils/logger';
import { pushTo } from '../pushTo';
import type { IpcDependencies } from './dependencies';
import type { Libraries } from './libraryHandlers';
import type { MediaServices } from './mediaLibrary';

const log = createLogger('SyncSetup');

const CHANGE_TIMES = { quietMs: 100, longestMs: 1000 };

interface MediaSyncParts {
  dbPath: string;
  /**
   * Null, or a library without an index, makes the setup throw.
   */
  media: MediaServices | null;
  /**
   * Null is tolerated: the songs then add nothing to the library's media ids, while the presets
   * still count.
   */
  libraries: Libraries | null;
  /**
   * Null leaves media sync switched off, because the flag must be read as exactly true.
   */
  remoteConfig: RemoteConfigService | null;
  /** Rebuilds the map between this computer's files and the cloud's. */
  onMediaCloudIdsChanged(): void;
}

export function setupMediaSync(
  { dbPath, media, libraries, remoteConfig, onMediaCloudIdsChanged }: MediaSyncParts,
  { shell, paths, getMainWindow, isShowUnderWay, onQuit }: IpcDependencies,
): void {
  // The empty object lets the destructuring run when `media` is null, and the check below then
  // covers a missing bundle, root and index in one error.
  const { root, index } = media?.library ?? {};
  if (!media || !root || !index) throw new Error('media index unavailable');

  const state = new LibrarySyncStateDb(dbPath);
  // This queue and the display queue below are opened on the same database path as the state, and
  // are told apart by their options.
  const outbox = new OutboxQueue<MediaOutboxOp>({ db: openSyncDatabase(dbPath), ...MEDIA_OUTBOX_OPTIONS });

  const showArrived = (item: MediaItem) => pushTo(getMainWindow(), mediaLibraryChannels.onMediaArrived, item);

  // Files change state in quick succession, and each time the page is sent the state of the whole library.
  const changes = createBurstTimer(() => {
    // The library's status is refreshed before the page is told, so that a page which asks on
    // hearing of the change gets the new one.
    syncEngines.library?.engine.refreshStatus();
    pushTo(getMainWindow(), librarySyncChannels.onMediaSyncChanged, undefined);
  }, CHANGE_TIMES);

  const designs = new DesignMedia(UnifiedPresetDatabase.getInstance(), index, cloudDerivedCopyState);
  const engine = new MediaSyncEngine({
    state,
    outbox,
    displayOutbox: new OutboxQueue<MediaDisplayOp>({
      db: openSyncDatabase(dbPath),
      ...MEDIA_DISPLAY_OUTBOX_OPTIONS,
    }),
    sessions: new UploadSessions(join(paths.userData, UPLOAD_SESSIONS_DIRNAME)),
    library: { root, index },
    transport: createMediaTransport(orvaneApi),
    getScope: getCompanionScope,
    hasAuthToken: () => getCurrentToken() !== null,
    isOnline: () => shell.network.isOnline(),
    // Read at each call, so a change takes effect without a restart. A missing service or an unset
    // flag counts as off.
    isMediaSyncEnabled: () => remoteConfig?.get().mediaSyncEnabled === true,
    isShowUnderWay,
    getServiceMediaIds() {
      // The operator can open the service that waits for the end of a show at any time.
      const waiting = syncEngines.timeline?.engine.getAwaitedService() ?? emptyTimeline();
      // The service now open and the one held back both count. An error while loading the timeline
      // goes on to the engine and is not taken for a service without media.
      const services = [TimelineDatabase.getInstance().loadTimeline(), waiting];
      const behind = designs.readerForService();
      // The set drops files used by both services: ids a, b in one and b, c in the other give a,
      // b, c.
      return [...new Set(services.flatMap((service) => serviceMediaIds(service, behind)))];
    },
    getLibraryMediaIds: () =>
      libraryMediaIds(
        libraries?.songs.getAll() ?? [],
        UnifiedPresetDatabase.getInstance().getAllUserPresetDocuments(),
      ),
    async restoreLocalMedia(localId) {
      // The trash reports failures in its result and not by throwing. Without the check below, an
      // item that was never restored would be indexed and shown.
      const { failed } = await media.trash.restore([localId]);
      if (failed.length > 0) throw new Error('Not in Recently Deleted');
      // The page hears of the item only once it is indexed, since the indexing returns what is
      // sent.
      showArrived(await indexNewItem(media.library, localId));
    },
    applyCloudMeta: (localId, changes) => media.handler.applyCloudMeta(localId, changes),
    showArrived,
    showChanged: () => changes.noteChange(),
    onMediaCloudIdsChanged,
    requestManifestSeed: (onSeeded) => syncEngines.library?.engine.requestMediaSeed(onSeeded),
    broadcast: (change) => pushTo(getMainWindow(), librarySyncChannels.onLibraryChanged, change),
  });

  syncEngines.media = {
    engine,
    state,
    outbox,
    noteDefaultDesigns(slots) {
      // Set before the engine is notified, so that pins worked out in answer to the call already
      // take the new designs into account.
      designs.defaults = slots;
      engine.notifyPinsMayHaveChanged();
    },
  };
  onQuit('media sync', () => engine.stop());
  // The switch for media sync is part of the remote configuration, so each change has the engine
  // look at its scope again.
  remoteConfig?.onChange(() => engine.syncScope());

  // Nothing downloads yet, so what lies there is what an earlier launch has left.
  sweepStalePartFiles(root).then(
    (removed) => removed > 0 && log.info('Removed unfinished downloads', { removed }),
    (error: unknown) => log.warn('Unfinished downloads could not be removed', errorFields(error)),
  );
}
