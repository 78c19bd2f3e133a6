/*
 * Builds the library, timeline and media sync engines, each inside its own guard, and then
 * connects them to changes of companion scope and of sign-in token. Library and timeline share one
 * database path and one transport, while media takes the path alone. The library build goes first
 * because it yields the folder ledger that the media build refreshes through a callback. Built
 * engines are found through the shared syncEngines object: the timeline build fills its slot here,
 * and syncScopes reads the slots again on every change.
 */
import { join } from 'node:path';
import { timelineSyncChannels } from '@shared/bridge/sync';
import { errorFields } from '@shared/utils/errorName';
import { TimelineDatabase } from '../../db/timelineDb/TimelineDatabase';
import { orvaneApi } from '../../services/cloud/apiClient';
import { getCloudSettings } from '../../services/cloud/cloudSettings';
import { getCompanionScope, onCompanionScopeChange } from '../../services/cloud/companionScope';
import { addTokenChangeListener, getCurrentToken } from '../../services/cloud/idTokenBridge';
import { OutboxQueue } from '../../services/outbox/OutboxQueue';
import type { RemoteConfigService } from '../../services/remoteConfig/RemoteConfigService';
import type { ServiceLedger } from '../../services/serviceLedger/ServiceLedger';
import { syncEngines } from '../../services/sync/controls/syncEngines';
import { openSyncDatabase, SYNC_DB_FILENAME } from '../../services/sync/ledger/syncDatabase';
import { TimelineSyncStateDb } from '../../services/sync/ledger/TimelineSyncStateDb';
import type { MediaFolderLedger } from '../../services/sync/library/folders/MediaFolderLedger';
import { notifyMediaPinsChanged } from '../../services/sync/mediaSyncHooks';
import { onAuthTokenChanged } from '../../services/sync/status/syncAuthLatch';
import { toChecklistEntries } from '../../services/sync/timeline/checklist';
import { TIMELINE_OUTBOX_OPTIONS, type TimelinePushOp } from '../../services/sync/timeline/pushOp';
import { TimelineSyncEngine } from '../../services/sync/timeline/TimelineSyncEngine';
import { createSyncTransport, type SyncTransport } from '../../services/sync/transport/SyncTransport';
import { createLogger } from '../../utils/logger';
import { pushTo } from '../pushTo';
import type { IpcDependencies } from './dependencies';
import { type SyncedStores, setupLibrarySync } from './librarySync';
import type { MediaServices } from './mediaLibrary';
import { setupMediaSync } from './mediaSync';

const log = createLogger('SyncSetup');

/** What every engine is built from. */
interface SyncParts {
  dbPath: string;
  transport: SyncTransport;
}

/** What beside the stores could not be set up is null. */
interface SyncedServices {
  ledger: ServiceLedger | null;
  media: MediaServices | null;
  remoteConfig: RemoteConfigService | null;
}

/**
 * Builds the engines that keep this computer in step with its church. Each waits for a sign-in and for its church or
 * seat, which the page tells. Without a cloud there are none.
 */
export function setupSyncEngines(
  deps: IpcDependencies,
  stores: SyncedStores,
  { ledger, media, remoteConfig }: SyncedServices,
): void {
  // Leaving here also skips the two listeners at the end, so later sign-ins start no sync work.
  if (!getCloudSettings().webApiUrl) return;

  const parts = {
    dbPath: join(deps.paths.userData, SYNC_DB_FILENAME),
    transport: createSyncTransport(orvaneApi),
  };
  // Stays undefined when the library build throws, which is why the media callback below calls it
  // with a question mark.
  let mediaIds: MediaFolderLedger | undefined;
  buildGuarded('library', () => {
    mediaIds = setupLibrarySync(parts, deps, stores);
  });
  buildGuarded('timeline', () => setupTimelineSync(parts, deps, ledger));
  buildGuarded('media', () => {
    const { dbPath } = parts;
    // Reads mediaIds when media IDs change, not when this callback is made, and does nothing
    // without a ledger.
    const onMediaCloudIdsChanged = () => mediaIds?.refreshSoon();
    const { libraries } = stores;
    setupMediaSync({ dbPath, media, libraries, remoteConfig, onMediaCloudIdsChanged }, deps);
  });

  onCompanionScopeChange(syncScopes);
  // syncScopes is handed over, not called, so onAuthTokenChanged decides whether and when the
  // engines look at their scope again.
  addTokenChangeListener((token) => onAuthTokenChanged(token, syncScopes));
}

function syncScopes(): void {
  // A slot whose engine was not built is skipped, so this may run with some engines or none.
  for (const refs of [syncEngines.library, syncEngines.timeline, syncEngines.media]) refs?.engine.syncScope();
}

/** One engine that cannot be built leaves the others be. */
function buildGuarded(engine: string, build: () => void): void {
  // Catches what build throws while it runs. A rejected promise would slip past, so a build must
  // do its work synchronously.
  try {
    build();
  } catch (error) {
    log.error('Sync engine failed to initialize (sync disabled)', { engine, ...errorFields(error) });
  }
}

function setupTimelineSync(
  { dbPath, transport }: SyncParts,
  { shell, getMainWindow }: IpcDependencies,
  ledger: ServiceLedger | null,
): void {
  const outbox = new OutboxQueue<TimelinePushOp>({
    db: openSyncDatabase(dbPath),
    ...TIMELINE_OUTBOX_OPTIONS,
  });
  const state = new TimelineSyncStateDb(dbPath);

  const engine = new TimelineSyncEngine({
    state,
    outbox,
    transport,
    getScope: getCompanionScope,
    hasAuthToken: () => getCurrentToken() !== null,
    isOnline: () => shell.network.isOnline(),
    // getInstance may open the timeline database, whereas the peek below looks at an instance that
    // is already there and counts a missing one as not recovered.
    readLocalTimeline: () => TimelineDatabase.getInstance().loadTimeline(),
    isServiceRecovered: () => TimelineDatabase.peekInstance()?.isRecovered ?? false,
    // Without a ledger the checklist is made from an empty plan.
    readLocalChecklist: () => toChecklistEntries(ledger?.readPlanItems() ?? []),
    // The copy goes to the page, and nothing here writes it to the timeline database. Pins are
    // announced after the push.
    replacePageTimeline(copy) {
      pushTo(getMainWindow(), timelineSyncChannels.onTimelineChanged, copy);
      notifyMediaPinsChanged();
    },
    showStatus: (status) => pushTo(getMainWindow(), timelineSyncChannels.onTimelineStatusChanged, status),
    tellClaimLost: () => pushTo(getMainWindow(), timelineSyncChannels.onSeatClaimLost, undefined),
  });
  // Assigned last, so a throw while building leaves no half-made timeline entry for syncScopes to
  // find.
  syncEngines.timeline = { engine, state, outbox };
}
