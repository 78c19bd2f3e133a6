import { setTimeout as sleep } from 'node:timers/promises';
import type { MediaLocalSupply } from '@backend/services/media/access/cloudSupply';
import { noteLostMasters } from '@backend/services/media/item/noteLostMasters';
import { pruneOrphanMediaRows } from '@backend/services/media/startup/pruneOrphanMediaRows';
import { createLogger } from '@backend/utils/logger';
import type { LastChanges } from '@shared/bridge/sync';
import type { LibraryChangedPayload } from '@shared/sync/library';
import type { CloudOnlyMedia, MediaLibraryTotals, MediaReadiness } from '@shared/sync/media';
import { createBurstTimer } from '../../burstTimer';
import { isCloudDeletedRow, isRemovedRow, type LibrarySyncStateRow } from '../../ledger/librarySyncRow';
import { onlyWhileCurrent } from '../../onlyWhileCurrent';
import { PassQueue } from '../../PassQueue';
import { isAuthRequired, stopWhenSignedOut, watchForSignedOut } from '../../status/syncAuthLatch';
import { recordCycleSucceeded } from '../../status/syncHealth';
import type { MediaTransport } from '../../transport/mediaEndpoints';
import { applyCloudRow, followWaitingDisplays } from '../cloudList/applyCloudRow';
import type { CloudMedia } from '../cloudList/CloudMedia';
import { CloudMediaList } from '../cloudList/CloudMediaList';
import { type Binding, readBindings, settleBindings } from '../cloudList/settleBindings';
import { queueDisplay } from '../display/displayOutbox';
import { sendDisplay } from '../display/sendDisplay';
import { FailedDownloads } from '../download/FailedDownloads';
import { sweepDownloads } from '../download/sweepDownloads';
import { listOwedToService, noteToldUnconverted, readToldUnconverted } from '../upload/owedToService';
import { offerOneParked } from '../upload/parkedUploads';
import { sendRenditions } from '../upload/renditions';
import { belongsInCloud, queueOwedUploads, queueUpload, sendQueued } from '../upload/sendQueued';
import type { MediaContext, MediaData, MediaSurroundings } from './MediaContext';
import { MediaNeeds } from './MediaNeeds';
import { enqueueDelete } from './mediaLedger';
import { readMediaOnDisk } from './mediaOnDisk';
import {
  DISABLED_MEDIA_CLOUD_ONLY_LIST,
  DISABLED_MEDIA_LIBRARY_TOTALS,
  DISABLED_MEDIA_READINESS_REPORT,
  listCloudOnly,
  reportLocalSupply,
  reportReadiness,
  reportTotals,
} from './mediaReports';
import { bindMediaToTeam } from './teamBinding';

const logger = createLogger('MediaSyncEngine');

const DRAIN_TIMES = { quietMs: 2000, longestMs: 60_000 };
const DISPLAY_TIMES = { quietMs: 1000, longestMs: 5000 };
const RETRY_INTERVAL_MS = 15_000;
/** How soon a computer that is about to close notices that the service's files have gone up. */
const SEND_CHECK_MS = 100;
const EVERYTHING_KEY = 'mediaDownloadEverything';
/** Rows of the cloud's list that are applied without letting anything else run. */
const ROWS_AT_ONCE = 50;

interface MediaSyncEngineOptions extends MediaData, MediaSurroundings {
  transport: MediaTransport;
  getScope(): { teamId: string; canEditLibrary: boolean };
  hasAuthToken(): boolean;
  isOnline(): boolean;
  isMediaSyncEnabled(): boolean;
  /** Transfers then wait, but for what the service needs. */
  isShowUnderWay(): boolean;
  /** Asks for the whole list of the church's media, once. */
  requestManifestSeed(onSeeded: () => void): void;
  broadcast(payload: LibraryChangedPayload): void;
}

/** One run, from a start to the next stop. */
interface Run {
  ctx: MediaContext;
  /** What somebody has clicked, by its id in the cloud. It comes even during a show. */
  requested: Set<string>;
  /** Files that the queue has forgotten are to be looked for. */
  owesReview: boolean;
  /** Files may have gone from their folders. */
  owesFileCheck: boolean;
  failedDownloads: FailedDownloads;
  /** What was in the cloud before its list was asked for. */
  boundBefore: readonly Binding[];
  end(): void;
}

/**
 * Keeps the church's photos and videos in the cloud, and on this computer those that it shows. Files go up and come down
 * side by side, so that a long upload never holds up what Sunday's service needs.
 */
export class MediaSyncEngine {
  private run: Run | null = null;
  private readonly outgoing = new PassQueue('media');
  private readonly incoming = new PassQueue('media');
  private readonly display = new PassQueue('media');
  private readonly drainTimer = createBurstTimer(() => void this.syncNow(), DRAIN_TIMES);
  private readonly displayTimer = createBurstTimer(() => void this.sendDisplayNow(), DISPLAY_TIMES);
  private retryTimer: NodeJS.Timeout | undefined;
  private downloadTimer: NodeJS.Timeout | undefined;
  private toldBefore: ReadonlySet<string> | undefined;

  constructor(private readonly options: MediaSyncEngineOptions) {}

  /** Starts when there is a church, a working sign-in, and media sync is switched on. Answers whether the engine runs. */
  start(): boolean {
    if (this.run) return true;

    const { getScope, hasAuthToken, isMediaSyncEnabled, transport } = this.options;
    const { teamId } = getScope();
    if (!teamId) return this.rest('no-team', 'Media sync idle: no team scope yet');
    if (!hasAuthToken()) return this.rest('no-token', 'Media sync idle: waiting for auth token');
    if (isAuthRequired()) return this.rest('signed-out', 'Media sync idle: signed out');
    if (!isMediaSyncEnabled()) return this.rest('off', 'Media sync idle: switched off');

    bindMediaToTeam(this.options, transport, teamId);
    const run: Run = {
      ctx: this.createContext(teamId),
      requested: new Set(),
      owesReview: true,
      owesFileCheck: true,
      failedDownloads: new FailedDownloads(),
      boundBefore: readBindings(this.options),
      end: stopWhenSignedOut(() => this.stop()),
    };
    this.run = run;
    logger.change('gate', 'running', 'info', 'Media sync started');

    void this.outgoing.run(async () => {
      await pruneOrphanMediaRows(this.options.library, this.options.state);
    });
    this.requestWholeList(run);
    return true;
  }

  /** What is queued stays queued, and a part that has gone up is not sent again. */
  stop(): void {
    if (!this.run) return;

    this.run.end();
    this.run = null;
    this.drainTimer.cancel();
    this.displayTimer.cancel();
    clearTimeout(this.retryTimer);
    clearTimeout(this.downloadTimer);
    logger.change('gate', 'stopped', 'info', 'Media sync stopped');
    this.options.showChanged();
  }

  isRunning(): boolean {
    return this.run !== null;
  }

  /** The church, the sign-in or the switch may have changed. */
  syncScope(): void {
    const { getScope, isMediaSyncEnabled } = this.options;
    if (this.run && (this.run.ctx.teamId !== getScope().teamId || !isMediaSyncEnabled())) this.stop();
    this.start();
  }

  /** Moves whatever is to go up or to come down. */
  async syncNow(): Promise<void> {
    this.drainTimer.cancel();
    await Promise.all([
      this.outgoing.runOnce(() => this.pass((run) => this.send(run))),
      this.incoming.runOnce(() => this.pass((run) => this.receive(run))),
      this.sendDisplayNow(),
    ]);
  }

  /**
   * For a computer that is about to close: ends once the cloud has every file that the service shows, however much else is
   * to go up. During a show nothing goes up, and nobody else waits for it. Nor does anybody for a video of which an earlier
   * launch has told already that it is still to be converted.
   */
  async sendService(limitMs: number): Promise<LastChanges> {
    const { run } = this;
    const deadline = performance.now() + limitMs;
    this.toldBefore ??= readToldUnconverted(this.options);
    const { toldBefore } = this;
    const isOwed = ({ ctx }: Run) => listOwedToService(ctx, toldBefore).length > 0;

    this.options.outbox.makeDue();
    void this.syncNow();
    while (run?.ctx.isCurrent() && !this.options.isShowUnderWay() && isOwed(run)) {
      // A computer that only changes its seat runs on, and a video may take hours to be converted.
      if (performance.now() >= deadline) {
        if (run.ctx.isOnline()) noteToldUnconverted(run.ctx);
        return 'left-behind';
      }
      await sleep(SEND_CHECK_MS);
    }
    return 'sent';
  }

  retryWaiting(): void {
    const { outbox, displayOutbox } = this.options;
    const hadFailed = this.run?.failedDownloads.clear();
    if (!this.run || (outbox.size() + displayOutbox.size() === 0 && !hadFailed)) return;

    outbox.makeDue();
    displayOutbox.makeDue();
    void this.syncNow();
  }

  async whenIdle(): Promise<void> {
    await Promise.all([this.outgoing.whenIdle(), this.incoming.whenIdle(), this.display.whenIdle()]);
  }

  /** Rows of the cloud's list that are new or have changed. */
  notifyMediaManifest(items: readonly CloudMedia[]): void {
    const { run } = this;
    if (!run || items.length === 0) return;

    run.ctx.cloud.take(items);
    run.ctx.needs.noteFilesChanged();
    void this.incoming.run(async () => {
      // By its turn, another church's run may have begun.
      if (this.run === run) await this.pass(() => this.applyRows(run, items));
    });
    this.drainTimer.noteChange();
  }

  /** Runs with every look at the cloud: room, a role or a file may have appeared that nobody told of. */
  notePullCycle(): void {
    if (!this.run) return;

    const { ctx, failedDownloads } = this.run;
    Object.assign(this.run, { owesReview: true, owesFileCheck: true });
    failedDownloads.clear();
    ctx.needs.noteLibraryChanged();
    offerOneParked(ctx, this.options.getScope());
    this.drainTimer.noteChange();
  }

  notifyMediaImported(localId: string): void {
    if (!this.run) return;
    const { ctx } = this.run;
    const row = ctx.state.getByLocalId('media', localId);
    const local = ctx.library.index.get(localId);

    if (local && belongsInCloud(local) && !row?.itemId && !isKeptHere(row)) {
      queueUpload(ctx, local);
      ctx.showChanged();
    }
    ctx.needs.noteFilesChanged();
    this.drainTimer.noteChange();
  }

  /** Whoever imports a file wants the church to have it, also when it was once deleted in the cloud. */
  notifyMediaChosen(localId: string): void {
    const { state } = this.options;
    if (!isCloudDeletedRow(state.getByLocalId('media', localId))) return;

    state.deleteByLocalId('media', localId);
    this.notifyMediaImported(localId);
  }

  notifyMediaThumbReady(_localId: string): void {
    if (this.run) this.drainTimer.noteChange();
  }

  notifyMediaProxyReady(_localId: string): void {
    if (this.run) this.drainTimer.noteChange();
  }

  /** Noted while sync rests too, or the cloud would later undo what was set meanwhile. */
  notifyMediaDisplayChanged(localId: string, { onlyIfUnset }: { onlyIfUnset: boolean }): void {
    if (!this.options.state.getByLocalId('media', localId)?.itemId) return;

    queueDisplay(this.options, { localId, onlyIfUnset });
    if (this.run) this.displayTimer.noteChange();
  }

  /** Noted while sync rests too, or the file would come back from the cloud. */
  notifyMediaDeleted(localId: string): void {
    const { state, sessions, onMediaCloudIdsChanged } = this.options;
    const row = state.getByLocalId('media', localId);
    if (!row) return;

    if (row.itemId || row.state === 'uploading' || sessions.read(localId)) {
      enqueueDelete(this.options, { op: 'delete', localId, itemId: row.itemId });
    }
    state.deleteByLocalId('media', localId);
    state.noteDeleted('media', localId);
    onMediaCloudIdsChanged();
    this.run?.ctx.needs.noteFilesChanged();
    if (this.run) this.drainTimer.noteChange();
  }

  /** The church keeps its copy, and this computer fetches it again when it is needed. */
  notifyMediaLost(localId: string): void {
    const { state, onMediaCloudIdsChanged } = this.options;
    if (!state.getByLocalId('media', localId)) return;

    state.deleteByLocalId('media', localId);
    onMediaCloudIdsChanged();
    this.run?.ctx.needs.noteFilesChanged();
    if (this.run) this.drainTimer.noteChange();
  }

  notifyMediaMoved(): void {
    if (!this.run) return;
    Object.assign(this.run, { owesReview: true, owesFileCheck: true });
    this.drainTimer.noteChange();
  }

  notifyPinsMayHaveChanged(): void {
    this.run?.ctx.needs.noteServiceChanged();
    if (this.run) this.drainTimer.noteChange();
  }

  notifyPresentationEnded(): void {
    // During the show, only what it needed was planned.
    this.run?.ctx.needs.noteFilesChanged();
    if (this.run) this.drainTimer.noteChange();
  }

  /** Fetches what the service lacks at once, or the one file that is asked for. */
  downloadMediaNow(itemId?: string): boolean {
    if (!this.run) return false;

    if (itemId) this.run.requested.add(itemId);
    this.run.owesFileCheck = true;
    this.run.failedDownloads.clear();
    this.run.ctx.needs.noteFilesChanged();
    if (!this.run.ctx.cloud.isComplete) this.requestWholeList(this.run);
    this.options.showChanged();
    void this.syncNow();
    return true;
  }

  /** "unknown" until the cloud's list has arrived. */
  cloudDerivedCopyState(recipe: string): 'present' | 'absent' | 'unknown' {
    if (!this.run) return 'absent';
    const { cloud } = this.run.ctx;
    if (cloud.find(recipe)?.derivedFrom) return 'present';
    return cloud.isComplete ? 'absent' : 'unknown';
  }

  getReadinessReport(): MediaReadiness {
    return this.run ? reportReadiness(this.run.ctx) : DISABLED_MEDIA_READINESS_REPORT;
  }

  getLibraryTotals(): MediaLibraryTotals {
    return this.run ? reportTotals(this.run.ctx) : DISABLED_MEDIA_LIBRARY_TOTALS;
  }

  getCloudOnlyMedia(): CloudOnlyMedia {
    return this.run ? listCloudOnly(this.run.ctx, this.run.requested) : DISABLED_MEDIA_CLOUD_ONLY_LIST;
  }

  getDownloadEverythingStatus(): { enabled: boolean; downloadEverything: boolean } {
    const enabled = this.isRunning();
    return { enabled, downloadEverything: enabled && this.wantsEverything() };
  }

  /** Turned off, it deletes nothing. */
  setDownloadEverything(wanted: boolean): boolean {
    if (!this.run) return false;
    this.options.state.setKv(EVERYTHING_KEY, String(wanted));
    this.run.ctx.needs.noteFilesChanged();
    this.drainTimer.noteChange();
    return true;
  }

  /** What can still arrive, for whoever misses a file. */
  getLocalSupply(): MediaLocalSupply {
    if (this.run) return reportLocalSupply(this.run.ctx);
    const online = this.options.isOnline();
    return { running: false, online, incomingLocalIds: [], checkingIds: [], listComplete: false };
  }

  private requestWholeList(run: Run): void {
    this.options.requestManifestSeed(() => void this.beginWithWholeList(run));
  }

  /** The rows of the list are applied first: they say which files the church has already. */
  private async beginWithWholeList(run: Run): Promise<void> {
    await this.incoming.run(async () => {
      if (this.run === run) await this.pass(({ ctx }) => settleBindings(ctx, run.boundBefore));
    });
    if (this.run !== run) return;

    run.ctx.cloud.isComplete = true;
    // An edited copy that the cloud lacks is made here, and is nothing to wait for.
    run.ctx.needs.noteServiceChanged();
    await this.syncNow();
  }

  private rest(gate: string, message: string): false {
    logger.change('gate', gate, 'info', message);
    return false;
  }

  private createContext(teamId: string): MediaContext {
    const { options } = this;
    const isCurrent = () => this.run?.ctx === ctx;

    const ctx: MediaContext = {
      ...options,
      teamId,
      transport: onlyWhileCurrent(watchForSignedOut(options.transport), isCurrent),
      cloud: new CloudMediaList(),
      needs: new MediaNeeds(options),
      isCurrent,
      mayTransfer: () => isCurrent() && options.isOnline() && !options.isShowUnderWay(),
      waitingDisplays: new Set(),
      toldWithoutRoom: new Set(),
      settledRenditions: new Set(),
      notices: { roleRefused: 0, takenDown: 0, isDiskFull: false },
    };
    return ctx;
  }

  private wantsEverything(): boolean {
    return this.options.state.getKv(EVERYTHING_KEY) === 'true';
  }

  private async pass(work: (run: Run) => Promise<void>): Promise<void> {
    const { run } = this;
    if (!run) return;

    try {
      await work(run);
    } finally {
      if (run.ctx.isCurrent()) this.tell(run.ctx);
    }
  }

  /** One notice for each pass, however many files it met. */
  private tell({ notices, showChanged }: MediaContext): void {
    const { roleRefused, takenDown, isDiskFull } = notices;
    Object.assign(notices, { roleRefused: 0, takenDown: 0, isDiskFull: false });

    if (roleRefused || takenDown || isDiskFull) {
      this.options.broadcast({
        kinds: [],
        ...(roleRefused && { roleRefusedCount: roleRefused }),
        ...(takenDown && { copyrightRemovedCount: takenDown }),
        ...(isDiskFull && { isDiskFull }),
      });
    }
    showChanged();
  }

  private async applyRows({ ctx }: Run, items: readonly CloudMedia[]): Promise<void> {
    const disk = readMediaOnDisk(ctx);
    for (const [position, item] of items.entries()) {
      await applyCloudRow(ctx, item, disk.isHere(item.localId));
      if (position % ROWS_AT_ONCE === 0) await new Promise((resolve) => setImmediate(resolve));
      if (!ctx.isCurrent()) return;
    }
  }

  private async send(run: Run): Promise<void> {
    const { ctx } = run;
    if (!ctx.isOnline()) this.tryAgainSoon();
    if (!ctx.mayTransfer()) return;

    // Without the cloud's list, every file would be offered that the church has long had.
    if (run.owesReview && ctx.cloud.isComplete) {
      run.owesReview = false;
      await queueOwedUploads(ctx);
    }

    const hadWork = ctx.outbox.size() > 0;
    if (!(await sendQueued(ctx))) {
      logger.change('gate', 'refused', 'info', 'Media sync stopped by the server');
      this.stop();
      return;
    }
    await sendRenditions(ctx);
    if (ctx.outbox.size() === 0) {
      if (hadWork) recordCycleSucceeded();
    } else if (!this.options.isShowUnderWay()) {
      this.tryAgainSoon();
    }
  }

  private tryAgainSoon(): void {
    clearTimeout(this.retryTimer);
    this.retryTimer = setTimeout(() => this.drainTimer.noteChange(), RETRY_INTERVAL_MS).unref();
  }

  private async receive(run: Run): Promise<void> {
    const { ctx, requested, failedDownloads } = run;
    await followWaitingDisplays(ctx);
    if (run.owesFileCheck) {
      run.owesFileCheck = false;
      if (await noteLostMasters(ctx.library)) ctx.needs.noteFilesChanged();
    }
    if (!ctx.isOnline()) return;

    await sweepDownloads(ctx, {
      requested,
      failed: failedDownloads,
      readEverything: () => this.wantsEverything(),
    });
    if (!ctx.isCurrent()) return;

    clearTimeout(this.downloadTimer);
    const dueAt = failedDownloads.nextDueAt();
    if (dueAt) this.downloadTimer = setTimeout(() => void this.syncNow(), dueAt - Date.now()).unref();
  }

  private sendDisplayNow(): Promise<void> {
    return this.display.runOnce(() =>
      this.pass(async ({ ctx }) => {
        if (ctx.isOnline()) await sendDisplay(ctx);
      }),
    );
  }
}

/** Deleted or taken down in the cloud: it is never sent again by itself. */
function isKeptHere(row: LibrarySyncStateRow | null): boolean {
  return isRemovedRow(row) || isCloudDeletedRow(row);
}
