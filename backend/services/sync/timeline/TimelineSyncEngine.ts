import { isDeepStrictEqual } from 'node:util';
import { createLogger } from '@backend/utils/logger';
import { TIMELINE_MAX_CHECKLIST_ENTRIES } from '@cloud/sync/limits';
import type { ChecklistEntry } from '@cloud/sync/timeline';
import type { LastChanges } from '@shared/bridge/sync';
import type { TimelineSyncStatus } from '@shared/sync/status';
import type { TimelineV3 } from '@shared/timeline/timeline';
import { errorFields } from '@shared/utils/errorName';
import { createBurstTimer } from '../burstTimer';
import { hasCloudFailed } from '../status/cloudReach';
import { isAuthRequired, stopWhenSignedOut, watchForSignedOut } from '../status/syncAuthLatch';
import { recordCycleSucceeded } from '../status/syncHealth';
import { watchAnswers } from '../transport/watchAnswers';
import { checklistSignature } from './checklist';
import { drainTimelineOutbox } from './drainTimelineOutbox';
import { followSeat } from './followSeat';
import { queueSavedService } from './queueService';
import type { SeatRun } from './SeatRun';

const logger = createLogger('TimelineSyncEngine');

const DRAIN_TIMES = { quietMs: 10_000, longestMs: 120_000 };
/** After the first tries that fail, the look at the network tries again. */
const QUICK_RETRIES_MS = [5000, 15_000];
const ONLINE_CHECK_INTERVAL_MS = 60_000;

const NOT_RUNNING: TimelineSyncStatus = {
  enabled: false,
  state: 'synced',
  lastError: null,
  timelineId: null,
};

/** The computer's place in its church, as the page last told it. */
interface SeatScope {
  teamId: string;
  seatId: string;
  connectionId: string;
}

interface TimelineSyncEngineOptions
  extends Pick<
    SeatRun,
    | 'transport'
    | 'state'
    | 'outbox'
    | 'readLocalTimeline'
    | 'readLocalChecklist'
    | 'replacePageTimeline'
    | 'tellClaimLost'
  > {
  getScope(): SeatScope;
  /** Whether the service on disk came from a backup, and may be older than the cloud's. */
  isServiceRecovered(): boolean;
  hasAuthToken(): boolean;
  isOnline(): boolean;
  showStatus(status: TimelineSyncStatus): void;
}

class RunEnded extends Error {
  override name = 'RunEnded';
}

/**
 * Keeps this computer's working service in step with the copy of its seat. Edits go up soon after they are saved. The
 * cloud's copy comes down when sync starts, when the computer is online again, and when someone asks, never on a timer.
 */
export class TimelineSyncEngine {
  private run: SeatRun | null = null;
  /** Why the cloud has ended the last run. What waits here goes up once it accepts this computer again. */
  private refusal: 'refused' | 'unclaimed' | null = null;
  /** Passes run one at a time, so that a pull and a push never cross. */
  private passes = Promise.resolve();
  /** Why the seat is to be looked at in the next pass; null when the pass only sends what is queued. */
  private owedLook: string | null = null;
  private failedLooks = 0;
  private retry: Promise<void> | null = null;
  private wasOnline = true;
  private onlineTimer: NodeJS.Timeout | undefined;
  private lookTimer: NodeJS.Timeout | undefined;
  private releaseLatch: (() => void) | undefined;
  private shownStatus = NOT_RUNNING;
  private hasWeighedBackup = false;

  private readonly drainTimer = createBurstTimer(() => this.requestPass(), DRAIN_TIMES);

  constructor(private readonly options: TimelineSyncEngineOptions) {}

  isRunning(): boolean {
    return this.run !== null;
  }

  /** Starts when this computer has a seat and a working sign-in. Answers whether the engine runs. */
  start(): boolean {
    if (this.run) return true;

    const { teamId, seatId } = this.options.getScope();
    if (!teamId || !seatId) return this.decline('no-seat', 'Timeline sync idle: no seat scope yet');
    if (!this.options.hasAuthToken()) {
      return this.decline('no-token', 'Timeline sync idle: waiting for auth token');
    }
    if (isAuthRequired()) return this.decline('signed-out', 'Timeline sync idle: signed out');

    this.bindToSeat(teamId, seatId);
    this.weighBackup();
    this.run = this.createRun(teamId, seatId);
    this.refusal = null;
    this.passes = Promise.resolve();
    this.releaseLatch = stopWhenSignedOut(() => this.stop());
    this.failedLooks = 0;
    this.wasOnline = this.options.isOnline();
    this.onlineTimer = setInterval(() => this.checkOnline(), ONLINE_CHECK_INTERVAL_MS).unref();
    logger.change('gate', 'running', 'info', 'Timeline sync started');

    this.emitStatus();
    void this.syncNow('claim-autoload');
    return true;
  }

  /** What is queued stays queued. */
  stop(): void {
    if (!this.run) return;

    this.run = null;
    this.releaseLatch?.();
    this.drainTimer.cancel();
    clearInterval(this.onlineTimer);
    clearTimeout(this.lookTimer);
    logger.change('gate', 'stopped', 'info', 'Timeline sync stopped');
    this.emitStatus();
  }

  /** Follows the computer to another seat, or starts once it has one. */
  syncScope(): void {
    const { teamId, seatId } = this.options.getScope();
    if (this.run && (this.run.teamId !== teamId || this.run.seatId !== seatId)) this.stop();

    // A page that has just been reloaded may have lost the copy that it was given.
    if (this.run?.awaited) void this.syncNow('unconfirmed');
    this.start();
  }

  /** Looks at the seat, then sends or takes what is newer. */
  syncNow(source = 'sync-now'): Promise<void> {
    this.owedLook = source;
    return this.requestPass();
  }

  /** Without the wait after a save. The next start sends what stays behind. */
  async sendNow(): Promise<LastChanges> {
    const { run } = this;
    if (run) {
      run.outbox.makeDue();
      await this.requestPass();
    }

    if (!this.isWaiting()) return 'sent';
    if (this.refusal === 'unclaimed') return 'unclaimed';
    // Nobody can send anything for whom the cloud refuses, and a newer copy that is yet to be taken wins over what waits here.
    return run && run === this.run && !run.awaited ? 'left-behind' : 'sent';
  }

  /** In a turn of its own, since the pass that runs may still be failing. */
  retryWaiting(): void {
    const { run } = this;
    if (!run || this.retry) return;

    this.retry = this.passes.then(() => {
      this.retry = null;
      if (this.run !== run || !this.lookAtNetwork() || (!this.owedLook && run.outbox.size() === 0)) return;

      run.outbox.makeDue();
      return this.pass(run);
    });
    this.passes = this.retry;
  }

  /**
   * The service or its checklist was saved. Only noted here: the save must not wait for sync. Noted while sync rests too,
   * or the cloud's older copy would replace a service that was prepared without a network.
   */
  noteSaved(): void {
    const { state } = this.options;
    if (!this.run && !state.read().boundSeatId) return;

    this.weighBackup();
    state.write({ unqueuedSaveAt: Date.now() });
    if (this.run) this.drainTimer.noteChange();
    this.emitStatus();
  }

  /** The page works on the copy with this hash, which it was given. */
  confirmTimeline(contentHash: string): void {
    const arrived = this.run?.awaited;
    if (!this.run || arrived?.entry.contentHash !== contentHash) return;

    const { entry, seatRevision, checklist } = arrived;
    this.run.awaited = null;
    this.run.pushedChecklist = checklistSignature(checklist);
    this.run.state.write(
      {
        currentTimelineId: entry.timelineId,
        currentRevision: entry.revision,
        lastPushedContentHash: contentHash,
        unansweredHashes: [],
        lastSeenSeatRevision: seatRevision,
        lastPullAt: Date.now(),
        lastError: null,
      },
      [entry],
    );
    // The copy may have waited for the end of a show, and have been overtaken meanwhile.
    void this.syncNow('confirmed');
  }

  /** The service that the page was given, which may wait there for the end of a show. */
  getAwaitedService(): TimelineV3 | null {
    return this.run?.awaited?.service ?? null;
  }

  getStatusSnapshot(): TimelineSyncStatus {
    if (!this.run && !this.refusal) return NOT_RUNNING;

    const { lastError: storedError, currentTimelineId } = this.options.state.read();
    // Not stored, since the cloud may accept this computer again at the next start.
    const lastError = this.refusal === 'refused' ? 'ACCOUNT_REFUSED' : storedError;
    return {
      enabled: true,
      state: this.isWaiting() ? 'pending' : lastError ? 'error' : 'synced',
      lastError,
      timelineId: currentTimelineId,
    };
  }

  private isWaiting(): boolean {
    const { state, outbox } = this.options;
    return outbox.size() > 0 || state.read().unqueuedSaveAt !== null;
  }

  private decline(gate: string, message: string): false {
    logger.change('gate', gate, 'info', message);
    this.refusal = null;
    this.emitStatus();
    return false;
  }

  /** Another seat has services of its own: neither the revisions nor the queue of the last one mean anything there. */
  private bindToSeat(teamId: string, seatId: string): void {
    const { state, outbox } = this.options;
    const { boundTeamId, boundSeatId, lastPushedContentHash, earlierSeatContentHash } = state.read();
    if (boundTeamId === teamId && boundSeatId === seatId) return;

    if (boundSeatId) logger.info('Seat changed — rebinding timeline sync');
    outbox.purgeAll();
    state.write({
      boundTeamId: teamId,
      boundSeatId: seatId,
      lastSeenSeatRevision: 0,
      currentTimelineId: null,
      currentRevision: 0,
      lastPushedContentHash: null,
      earlierSeatContentHash: lastPushedContentHash ?? earlierSeatContentHash,
      unansweredHashes: [],
      manifestEtag: null,
      unqueuedSaveAt: null,
    });
  }

  /** As if the seat had never been seen, so that no edit of a service from a backup counts as newer than the cloud's. */
  private weighBackup(): void {
    if (this.hasWeighedBackup || !this.options.isServiceRecovered()) return;

    this.hasWeighedBackup = true;
    this.options.state.write({ lastSeenSeatRevision: 0, unansweredHashes: [], manifestEtag: null });
  }

  private createRun(teamId: string, seatId: string): SeatRun {
    const { options } = this;

    const run: SeatRun = {
      teamId,
      seatId,
      transport: watchAnswers(watchForSignedOut(options.transport), () => {
        if (this.run !== run) throw new RunEnded();
      }),
      state: options.state,
      outbox: options.outbox,
      readLocalTimeline: options.readLocalTimeline,
      readLocalChecklist: () => readChecklist(options.readLocalChecklist),
      replacePageTimeline: options.replacePageTimeline,
      tellClaimLost: options.tellClaimLost,
      getConnectionId: () => options.getScope().connectionId,
      pushedChecklist: '',
      awaited: null,
    };
    // The best guess of what the cloud holds. A start must not send the whole service for an unchanged checklist.
    run.pushedChecklist = checklistSignature(run.readLocalChecklist());
    return run;
  }

  private requestPass(): Promise<void> {
    const { run } = this;
    this.passes = this.passes.then(() => this.pass(run));
    return this.passes;
  }

  private async pass(run: SeatRun | null): Promise<void> {
    if (!run || run !== this.run) return;

    try {
      await this.work(run);
    } catch (error) {
      if (error instanceof RunEnded) return;
      logger.warn('Timeline sync pass failed', errorFields(error));
    }
    if (this.run !== run) return;

    if (run.outbox.size() > 0 && !this.owedLook) this.drainTimer.noteChange();
    this.emitStatus();
  }

  private async work(run: SeatRun): Promise<void> {
    if (!this.lookAtNetwork()) return;

    queueSavedService(run);
    // An edit of a service that the cloud's copy was to replace must not go up over that copy.
    if (run.awaited && run.outbox.size() > 0) this.owedLook ??= 'unconfirmed';
    // What the cloud took without an answer would pass for somebody else's, and win over the edits made since.
    if (run.state.read().unansweredHashes.length > 0 && run.outbox.takeNextBatch(1).length > 0) {
      this.owedLook ??= 'unanswered';
    }

    const look = this.owedLook;
    this.owedLook = null;
    const outcome = look ? await followSeat(run, look) : await drainTimelineOutbox(run);

    if (outcome === 'refused' || outcome === 'unclaimed') {
      this.refusal = outcome;
      this.stop();
    }
    if (outcome === 'unfinished') this.lookAgainSoon(look);
    else if (look) this.failedLooks = 0;
    if (outcome === 'done' && look) recordCycleSucceeded();
    if (outcome === 'overtaken') {
      this.owedLook ??= 'push-conflict';
      await this.work(run);
    }
  }

  private lookAgainSoon(source: string | null): void {
    this.owedLook ??= source;
    const delayMs = QUICK_RETRIES_MS[this.failedLooks];
    this.failedLooks += 1;
    clearTimeout(this.lookTimer);
    if (delayMs) this.lookTimer = setTimeout(() => void this.requestPass(), delayMs).unref();
  }

  private checkOnline(): void {
    if (!this.lookAtNetwork()) return;

    // One small question a minute finds out when an outage is over, for whatever waits for that.
    if (hasCloudFailed()) this.owedLook ??= 'outage';
    if (this.owedLook) void this.requestPass();
  }

  private lookAtNetwork(): boolean {
    const isOnline = this.options.isOnline();
    if (isOnline && !this.wasOnline) this.owedLook ??= 'reconnect';
    this.wasOnline = isOnline;

    // What was saved meanwhile must not wait for the next minute once the network is back.
    if (!isOnline) this.drainTimer.noteChange();
    return isOnline;
  }

  private emitStatus(): void {
    const status = this.getStatusSnapshot();
    if (isDeepStrictEqual(status, this.shownStatus)) return;

    this.shownStatus = status;
    this.options.showStatus(status);
  }
}

/** A checklist that cannot be read must not cost the service. */
function readChecklist(read: () => ChecklistEntry[]): ChecklistEntry[] {
  try {
    return read().slice(0, TIMELINE_MAX_CHECKLIST_ENTRIES);
  } catch (error) {
    logger.warn('Local checklist could not be read — pushing the service without it', errorFields(error));
    return [];
  }
}
