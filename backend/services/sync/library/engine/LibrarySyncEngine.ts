import { randomUUID } from 'node:crypto';
import type { OutboxQueue } from '@backend/services/outbox/OutboxQueue';
import { createLogger } from '@backend/utils/logger';
import type { LibraryManifestItem } from '@cloud/sync/library';
import type { LibraryBodyKind } from '@cloud/sync/limits';
import type { LastChanges } from '@shared/bridge/sync';
import type {
  LibraryChangedPayload,
  LibraryLabelsSnapshot,
  LibrarySyncStatusSnapshot,
} from '@shared/sync/library';
import { BACKGROUND_SLICE_MS, createPacer } from '@shared/utils/createPacer';
import { DAY_MS } from '@shared/utils/durations';
import { createBurstTimer } from '../../burstTimer';
import type { LibrarySyncStateDb } from '../../ledger/LibrarySyncStateDb';
import { backoffFor } from '../../ledger/outboxBackoff';
import { onlyWhileCurrent } from '../../onlyWhileCurrent';
import { PassQueue } from '../../PassQueue';
import { isAuthRequired, stopWhenSignedOut, watchForSignedOut } from '../../status/syncAuthLatch';
import { type QueuedChanges, recomputeStuck, recordCycleSucceeded } from '../../status/syncHealth';
import type { SyncTransport } from '../../transport/SyncTransport';
import type { FolderSync } from '../folders/FolderSync';
import { isMerged, runInitialMerge } from '../pull/initialMerge';
import { NO_LABELS, readLabelsSnapshot } from '../pull/labels';
import { fetchWholeManifest } from '../pull/manifest';
import { PullCursor } from '../pull/PullCursor';
import { repullItems } from '../pull/pullItems';
import { pullStep } from '../pull/pullStep';
import type { DrainSummary } from '../push/DrainSummary';
import { drainOutbox } from '../push/drainOutbox';
import type { LibraryStoreAccess } from '../store/LibraryStoreAccess';
import { type EngineContext, itemKey, type LibraryOutboxOp } from './EngineContext';
import { type LocalChange, LocalChangeInbox } from './LocalChangeInbox';
import { noteLocalDelete, noteLocalVersion, reviewLibrary } from './localChanges';
import { offerRefusedAgain, offerStorageFullAgain } from './parkedItems';
import { SyncPassNotifier } from './SyncPassNotifier';
import { createSnapshotSender, NO_STATUS, readStatusSnapshot } from './statusSnapshots';
import { bindToTeam } from './teamBindings';

const logger = createLogger('LibrarySyncEngine');

export const LIBRARY_OUTBOX_OPTIONS = {
  tableName: 'library_outbox',
  dedupColumn: 'op_id',
  cap: 2000,
  pruneAgeMs: 7 * DAY_MS,
  coalescing: true,
};

const PULL_INTERVAL_MS = 5 * 60_000;
const DRAIN_TIMES = { quietMs: 10_000, longestMs: 120_000 };
const FOLDER_TIMES = { quietMs: 1000, longestMs: 120_000 };
const DRAIN_LOG_WINDOW_MS = 60_000;
/** After each slice of work. A whole library then takes four times as long, and one song no longer than ever. */
const SHOW_REST_MS = 12;

interface LibrarySyncScope {
  /** Empty while nobody is signed in to a church. */
  teamId: string;
  seatName: string;
  canEditLibrary: boolean;
}

interface LibrarySyncEngineOptions {
  state: LibrarySyncStateDb;
  outbox: OutboxQueue<LibraryOutboxOp>;
  stores: LibraryStoreAccess;
  transport: SyncTransport;
  getScope(): LibrarySyncScope;
  hasAuthToken(): boolean;
  isOnline(): boolean;
  isShowUnderWay(): boolean;
  /** Of all three sync engines. */
  readQueuedChanges(): QueuedChanges;
  folders?: FolderSync;
  /** Runs between the pull and the push of every pass. */
  onPullCycle?(): void;
  onMediaManifestItems?(items: LibraryManifestItem[]): void;
  broadcastChanged(payload: LibraryChangedPayload): void;
  broadcastStatus(snapshot: LibrarySyncStatusSnapshot): void;
  broadcastLabels(snapshot: LibraryLabelsSnapshot): void;
}

/** One run, from a start to the next stop. */
interface Run {
  ctx: EngineContext;
  cursor: PullCursor;
  /** Edits made while sync was off are known to the ledger. */
  isLibraryReviewed: boolean;
  /** The cloud has not been seen whole since the last try. */
  owesPull: boolean;
  failedMerges: number;
  /** When what waits here may ask for the first merge again. */
  mergeDueAt: number;
  /** The cloud takes nothing from this person, as far as it has last been asked. */
  isDenied: boolean;
  end(): void;
}

/**
 * Keeps this computer's songs, decks and presets in step with the church's. The stores own their records: the engine only
 * compares them with its ledger, and an edit is never overwritten before it is safe in the cloud or in a copy.
 */
export class LibrarySyncEngine {
  private run: Run | null = null;
  private readonly passes = new PassQueue('library');
  private readonly drainTimer = createBurstTimer(() => void this.drainNow(), DRAIN_TIMES);
  private readonly folderTimer = createBurstTimer(() => void this.requestPullNow(), FOLDER_TIMES);
  private readonly inbox = new LocalChangeInbox(
    (change) => this.takeIn(change),
    () => this.afterLocalChanges(),
  );
  private readonly sendStatus: (snapshot: LibrarySyncStatusSnapshot) => void;
  private readonly sendLabels: (snapshot: LibraryLabelsSnapshot) => void;
  private retry: Promise<void> | null = null;
  private pendingMediaSeed: (() => void) | null = null;
  /** The role has begun to allow library edits, so what it refused is offered once more. */
  private offersRefusedAgain = false;
  private couldEditLibrary = false;

  constructor(private readonly options: LibrarySyncEngineOptions) {
    this.sendStatus = createSnapshotSender((snapshot) => options.broadcastStatus(snapshot));
    this.sendLabels = createSnapshotSender((snapshot) => options.broadcastLabels(snapshot));
  }

  /** Starts when there is a church, a sign-in and no sign that it is dead. Answers whether the engine runs. */
  start(): boolean {
    if (this.run) return true;

    const { getScope, hasAuthToken, state } = this.options;
    const { teamId } = getScope();
    if (!teamId) return this.rest('no-team', 'Library sync idle: no team scope yet');
    if (!hasAuthToken()) return this.rest('no-token', 'Library sync idle: waiting for auth token');
    if (isAuthRequired()) return this.rest('signed-out', 'Library sync idle: signed out');

    bindToTeam(this.options, teamId);
    const pullTimer = setInterval(() => this.pullIfOnline(), PULL_INTERVAL_MS).unref();
    const forgetLatch = stopWhenSignedOut(() => this.stop());
    const ignoreFolders = this.options.folders?.store.onLocalEdit(() => this.pushFoldersSoon());
    this.run = {
      ctx: this.createContext(teamId),
      cursor: new PullCursor(state),
      isLibraryReviewed: false,
      owesPull: true,
      failedMerges: 0,
      mergeDueAt: 0,
      isDenied: false,
      end() {
        clearInterval(pullTimer);
        forgetLatch();
        ignoreFolders?.();
      },
    };

    state.setKv('libraryEnabled', 'true');
    logger.change('gate', 'running', 'info', 'Library sync started');
    this.emitSnapshots();
    void this.syncNow();
    return true;
  }

  /** What is queued stays queued. A pass in flight writes nothing more. */
  stop(): void {
    this.run?.end();
    this.run = null;
    this.drainTimer.cancel();
    this.folderTimer.cancel();
    this.inbox.clear();
    this.emitSnapshots();
    logger.change('gate', 'stopped', 'info', 'Library sync stopped');
  }

  isRunning(): boolean {
    return this.run !== null;
  }

  /** The church, the sign-in or the role may have changed. */
  syncScope(): void {
    const { teamId, canEditLibrary } = this.options.getScope();
    if (this.run && this.run.ctx.teamId !== teamId) {
      logger.change('team', teamId || '(none)', 'info', 'Team changed — rebinding library sync');
      this.stop();
    }

    const mayEditAgain = canEditLibrary && !this.couldEditLibrary;
    this.couldEditLibrary = canEditLibrary;
    this.offersRefusedAgain ||= mayEditAgain;

    const wasRunning = this.isRunning();
    if (this.start() && wasRunning && mayEditAgain) void this.requestPullNow();
  }

  /** An item was made or saved here. Returns at once. */
  notifyLocalChange(kind: LibraryBodyKind, localId: string): void {
    if (this.run) this.inbox.add({ kind, localId, isDelete: false });
  }

  /**
   * An item has left the library for good, past its undo window. Noted before anything else can happen, and while sync
   * rests too, or the item would come back from the cloud.
   */
  notifyLocalDelete(kind: LibraryBodyKind, localId: string): void {
    const { state } = this.options;
    if (state.getByLocalId(kind, localId)) state.noteDeleted(kind, localId);
    if (this.run) this.inbox.add({ kind, localId, isDelete: true });
  }

  /** A pull and a push of their own. */
  syncNow(): Promise<void> {
    return this.passes.run(() => this.pass((run) => this.pullAndPush(run, { isAskedFor: true })));
  }

  /** A pull and a push, shared by all who ask before they begin. */
  requestPullNow(): Promise<void> {
    if (!this.run) return Promise.resolve();
    return this.passes.runOnce(() => this.pass((run) => this.pullAndPush(run, { isAskedFor: false })));
  }

  /** In a turn of its own, since the pass that runs may still be failing. */
  retryWaiting(): void {
    this.retry ??= this.passes.run(() => {
      this.retry = null;
      return this.pass(async (run) => {
        const { outbox } = this.options;
        if (!run.owesPull && !this.pendingMediaSeed && outbox.size() === 0) return;

        outbox.makeDue();
        await this.pullAndPush(run, { isAskedFor: false });
      });
    });
  }

  drainNow(): Promise<void> {
    this.drainTimer.cancel();
    return this.passes.run(() => this.pass((run) => this.drain(run)));
  }

  /** Without the wait after a save. The next start sends what stays behind. */
  async sendNow(): Promise<LastChanges> {
    const { run } = this;
    const { outbox } = this.options;
    if (run) run.mergeDueAt = 0;
    outbox.makeDue();
    await this.drainNow();
    return run && run === this.run && !run.isDenied && outbox.size() > 0 ? 'left-behind' : 'sent';
  }

  /** A file may have got the id by which the church's folders name it. */
  notifyMediaLedgerChanged(): void {
    if (this.run && this.options.folders?.hasPlacementWaitingOnUpload()) this.folderTimer.noteChange();
  }

  /** Hands media sync every media row that the cloud has, once. A delta would leave out what has not changed. */
  requestMediaSeed(onSeeded: () => void): void {
    this.pendingMediaSeed = onSeeded;
    void this.requestPullNow();
  }

  async whenIdle(): Promise<void> {
    await this.inbox.whenHandled();
    await this.passes.whenIdle();
  }

  getStatusSnapshot(): LibrarySyncStatusSnapshot {
    return this.run ? readStatusSnapshot(this.options.state, !this.run.owesPull) : NO_STATUS;
  }

  getLabelsSnapshot(): LibraryLabelsSnapshot {
    return this.run ? readLabelsSnapshot(this.options.state) : NO_LABELS;
  }

  /** Media sync writes to the same ledger, and this is the one place that tells the page of it. */
  refreshStatus(): void {
    this.sendStatus(this.getStatusSnapshot());
  }

  private rest(gate: string, message: string): false {
    logger.change('gate', gate, 'info', message);
    return false;
  }

  private createContext(teamId: string): EngineContext {
    const { state, outbox, stores, transport, getScope } = this.options;
    const { folders, isShowUnderWay, onMediaManifestItems, broadcastChanged } = this.options;
    const isCurrent = () => this.run?.ctx === ctx;

    const ctx: EngineContext = {
      teamId,
      state,
      outbox,
      isCurrent,
      createPacer: () => createPacer(BACKGROUND_SLICE_MS, () => (isShowUnderWay() ? SHOW_REST_MS : 0)),
      transport: onlyWhileCurrent(watchForSignedOut(transport), isCurrent),
      stores: {
        newLocalId: () => stores.newLocalId(),
        of: (kind) => onlyWhileCurrent(stores.of(kind), isCurrent),
      },
      notifier: new SyncPassNotifier(broadcastChanged),
      getSeatName: () => getScope().seatName,
      newOpId: randomUUID,
      onMediaManifestItems,
      folders,
      materializedThisPass: new Set(),
      hasPulledThisPass: false,
      ownEdits: new Set(),
      otherArrangements: new Set(),
      unbound: null,
    };
    return ctx;
  }

  private takeIn({ kind, localId, isDelete }: LocalChange): void {
    if (!this.run) return;
    const { ctx } = this.run;
    if (isDelete) {
      noteLocalDelete(ctx, kind, localId);
      return;
    }
    if (ctx.state.getByLocalId(kind, localId)?.state === 'synced')
      ctx.ownEdits.add(itemKey({ kind, localId }));
    noteLocalVersion(ctx, kind, localId, { isSave: true });
  }

  private afterLocalChanges(): void {
    if (!this.run) return;
    this.refreshStatus();
    this.drainSoonIfQueued();
  }

  private drainSoonIfQueued(): void {
    if (this.run && this.options.outbox.size() > 0) this.drainTimer.noteChange();
  }

  private pushFoldersSoon(): void {
    this.options.folders?.noteLocalEdit();
    this.folderTimer.noteChange();
  }

  private pullIfOnline(): void {
    if (this.options.isOnline()) {
      void this.requestPullNow();
    } else if (this.run) {
      this.run.owesPull = true;
      this.refreshStatus();
    }
  }

  /** A pass that waited serves the run of the moment at which its turn comes. */
  private async pass(work: (run: Run) => Promise<void>): Promise<void> {
    const { run } = this;
    if (!run) return;

    await this.inbox.whenHandled();
    run.ctx.materializedThisPass.clear();
    run.ctx.hasPulledThisPass = false;
    run.ctx.unbound = null;
    try {
      await work(run);
    } finally {
      if (run.ctx.isCurrent()) {
        this.emitSnapshots();
        this.drainSoonIfQueued();
      }
    }
  }

  private async pullAndPush(run: Run, { isAskedFor }: { isAskedFor: boolean }): Promise<void> {
    const { ctx, cursor } = run;
    // First, since a first merge may take long, and Sunday's photos are known only by this list.
    await this.seedMediaIfRequested(ctx);

    const isFirstPass = !isMerged(ctx);
    const outcome = isFirstPass ? await runInitialMerge(ctx, cursor) : await this.pull(run);
    run.owesPull = outcome === 'unfinished' || outcome === 'partial';
    if (outcome === 'unfinished') {
      run.failedMerges += 1;
      run.mergeDueAt = backoffFor(run.failedMerges);
      return;
    }
    ctx.hasPulledThisPass = outcome !== 'partial';

    // A quiet pull every five minutes is not worth a word.
    if (outcome === 'applied' || (outcome === 'current' && isAskedFor)) recordCycleSucceeded();

    offerStorageFullAgain(ctx);
    if (this.offersRefusedAgain) offerRefusedAgain(ctx);
    this.offersRefusedAgain = false;
    this.options.onPullCycle?.();

    await drainOutbox(ctx);
    // What was here before, such as the sample's designs, is no change of whoever has just signed in.
    if (isFirstPass) ctx.notifier.forgetRoleRefused();
    ctx.notifier.flush();
    this.recomputeStuck();
  }

  /** What was done here while sync was off is noted first, so that nothing is written over it. */
  private async pull(run: Run) {
    const { ctx, cursor, isLibraryReviewed } = run;
    const missing = await reviewLibrary(ctx, { contents: !isLibraryReviewed });
    run.isLibraryReviewed = await repullItems(ctx, missing);
    return pullStep(ctx, cursor);
  }

  private async drain(run: Run): Promise<void> {
    const { ctx } = run;
    // Sent before the merge, an edit could be taken for another item that is here too.
    if (!isMerged(ctx)) {
      if (Date.now() >= run.mergeDueAt) await this.pullAndPush(run, { isAskedFor: false });
      return;
    }

    const summary = await drainOutbox(ctx);
    run.isDenied = summary.isDenied;
    ctx.notifier.flush();

    logger.throttle('drain', DRAIN_LOG_WINDOW_MS, 'info', 'Library push drained', { ...summary });
    if (isClean(summary) && this.options.outbox.size() === 0) recordCycleSucceeded();
    this.recomputeStuck();
  }

  private async seedMediaIfRequested(ctx: EngineContext): Promise<void> {
    if (!this.pendingMediaSeed || !ctx.onMediaManifestItems) return;

    const manifest = await fetchWholeManifest(ctx);
    if (!manifest) return;

    ctx.onMediaManifestItems(manifest.items.filter(({ kind }) => kind === 'media'));
    this.pendingMediaSeed();
    this.pendingMediaSeed = null;
  }

  private recomputeStuck(): void {
    recomputeStuck(this.options.readQueuedChanges(), this.options.isOnline());
  }

  private emitSnapshots(): void {
    this.refreshStatus();
    this.sendLabels(this.getLabelsSnapshot());
  }
}

/** The cloud answered, and took everything. A queue that only waits for its next try proves nothing. */
function isClean(summary: DrainSummary): boolean {
  const { transportFailed, pushed, deleted, invalid, storageFull, tooLarge, forbidden } = summary;
  return !transportFailed && pushed + deleted > 0 && invalid + storageFull + tooLarge + forbidden === 0;
}
