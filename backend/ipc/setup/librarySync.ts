/*
 * Assembles library sync from its state database, an outbox, a ledger of media folders and the
 * stores it brings together, then publishes the result in `syncEngines`. The engine works through
 * callbacks: it asks for scope, token and network state when it needs them, and reports changes,
 * status and labels to the main window's page. The ledger is shared with folder sync, the folder
 * service and the caller.
 */
import type { ThumbnailService } from '@backend/services/thumbnails/ThumbnailService';
import { librarySyncChannels as channels } from '@shared/bridge/sync';
import { UnifiedPresetDatabase } from '../../db/presetDb/UnifiedPresetDatabase';
import { getCompanionScope } from '../../services/cloud/companionScope';
import { getCurrentToken } from '../../services/cloud/idTokenBridge';
import type { MediaFolderService } from '../../services/media/mediaFolders/MediaFolderService';
import { OutboxQueue } from '../../services/outbox/OutboxQueue';
import { getOutboxHealthSnapshot } from '../../services/sync/controls/syncDiagnostics';
import { syncEngines } from '../../services/sync/controls/syncEngines';
import { LibrarySyncStateDb } from '../../services/sync/ledger/LibrarySyncStateDb';
import { openSyncDatabase } from '../../services/sync/ledger/syncDatabase';
import type { LibraryOutboxOp } from '../../services/sync/library/engine/EngineContext';
import {
  LIBRARY_OUTBOX_OPTIONS,
  LibrarySyncEngine,
} from '../../services/sync/library/engine/LibrarySyncEngine';
import { FolderSync } from '../../services/sync/library/folders/FolderSync';
import { MediaFolderLedger } from '../../services/sync/library/folders/MediaFolderLedger';
import { createLibraryStoreAccess } from '../../services/sync/library/store/LibraryStoreAccess';
import { toMediaManifestItem } from '../../services/sync/media/cloudList/CloudMedia';
import type { SyncTransport } from '../../services/sync/transport/SyncTransport';
import { pushTo } from '../pushTo';
import type { IpcDependencies } from './dependencies';
import type { Libraries } from './libraryHandlers';

/** Whose records library sync brings together. What could not be opened is left out. */
export interface SyncedStores {
  /**
   * Null leaves out songs and slides together, as the two libraries come as a pair or not at all.
   */
  libraries: Libraries | null;
  folders: MediaFolderService | null;
  thumbnails: ThumbnailService | null;
}

export function setupLibrarySync(
  { dbPath, transport }: { dbPath: string; transport: SyncTransport },
  { shell, getMainWindow, isShowUnderWay, onQuit }: IpcDependencies,
  { libraries, folders, thumbnails }: SyncedStores,
): MediaFolderLedger {
  const state = new LibrarySyncStateDb(dbPath);
  const outbox = new OutboxQueue<LibraryOutboxOp>({
    db: openSyncDatabase(dbPath),
    ...LIBRARY_OUTBOX_OPTIONS,
  });
  // Without a folder service the unbound places are simply ignored.
  const mediaIds = new MediaFolderLedger(state, (unbound) => folders?.keepPlaces(unbound));

  const engine = new LibrarySyncEngine({
    state,
    outbox,
    transport,
    stores: createLibraryStoreAccess({
      // Getters, so that the stores are looked up when sync needs them. A library that could not
      // be opened is answered with null.
      getSongLibrary: () => libraries?.songs ?? null,
      getSlideLibrary: () => libraries?.slides ?? null,
      getPresetDb: () => UnifiedPresetDatabase.getInstance(),
      invalidateContentVariants: async (presetId) => thumbnails?.invalidateContentVariants(presetId),
    }),
    folders: folders ? new FolderSync(folders.store, mediaIds) : undefined,
    getScope: getCompanionScope,
    // Tells only that a token is present, not that the cloud would still accept it.
    hasAuthToken: () => getCurrentToken() !== null,
    isOnline: () => shell.network.isOnline(),
    isShowUnderWay,
    readQueuedChanges: getOutboxHealthSnapshot,
    // The media engine is looked up at each cycle, since it may be absent at this point. The
    // ledger is refreshed either way.
    onPullCycle() {
      syncEngines.media?.engine.notePullCycle();
      mediaIds.refresh();
    },
    // A row that cannot be converted becomes an empty list, which `flatMap` drops: three rows with
    // one unusable among them pass on two items.
    onMediaManifestItems: (rows) =>
      syncEngines.media?.engine.notifyMediaManifest(rows.flatMap((row) => toMediaManifestItem(row) ?? [])),
    // These pushes do nothing when the main window is gone, so the engine can report without
    // checking for one.
    broadcastChanged: (payload) => pushTo(getMainWindow(), channels.onLibraryChanged, payload),
    broadcastStatus: (snapshot) => pushTo(getMainWindow(), channels.onLibraryStatusChanged, snapshot),
    broadcastLabels: (snapshot) => pushTo(getMainWindow(), channels.onLibraryLabelsChanged, snapshot),
  });

  folders?.setLedger(mediaIds);
  // One change in the ledger has two audiences: the folder service, which tells its own listeners,
  // and the engine.
  mediaIds.onChanged(() => {
    folders?.notifyChanged();
    engine.notifyMediaLedgerChanged();
  });
  // Comes after the ledger is handed over and the listener is added, so that whatever this first
  // refresh finds reaches both.
  mediaIds.refresh();

  syncEngines.library = { engine, state, outbox };
  onQuit('library sync', () => {
    // The ledger stops first, because its listener calls the engine.
    mediaIds.stop();
    engine.stop();
  });
  return mediaIds;
}
