/*
 * Gathers the signals of a launch into three flags: page ready, held by an update, and revealed.
 * The page, the updater, the Skip button and two timers each change a flag and then go through
 * `revealWhenFree`, the single place that opens the window. Update statuses are first judged by
 * `decideLaunchUpdateHold`; an answer other than hold or release changes nothing.
 */
import type { SplashUpdate } from '@shared/bridge/app';
import type { UpdateStatus } from '@shared/types/updateStatus';
import type { Unsubscribe } from '@shell/events';
import type { AutoUpdateService } from '../../services/updates/AutoUpdateService';
import {
  decideLaunchUpdateHold,
  TAKEOVER_WATCHDOG_MS,
} from '../../services/updates/launchUpdateHoldDecision';
import { fileLogger as log } from '../../utils/fileLogger';

/**
 * Counted from `startupFinished`, so slow start-up work does not use it up.
 */
export const RENDERER_READY_TIMEOUT_MS = 15_000;

/** What a launch asks of the updater. */
export type LaunchUpdater = Pick<
  AutoUpdateService,
  'onStatusChange' | 'skipAtLaunch' | 'isSkippedAtLaunch' | 'isInstallingAtLaunch'
>;

interface RevealDependencies {
  showUpdate(update: SplashUpdate): void;
  reveal(revealedBy: 'ready' | 'timeout'): void;
}

/**
 * Decides when the main window appears: once, at the first moment when the page is ready and no update
 * holds the launch. The signals may arrive in any order.
 */
export class LaunchReveal {
  private isPageReady = false;
  private isHeld = false;
  private isRevealed = false;
  private updater: LaunchUpdater | null = null;
  private stopFollowingUpdates: Unsubscribe | undefined;
  private safetyTimer: NodeJS.Timeout | undefined;
  private takeoverWatchdog: NodeJS.Timeout | undefined;

  constructor(private readonly deps: RevealDependencies) {}

  startupFinished(updater: LaunchUpdater | null): void {
    // The page can be ready before start-up has finished, and then the window is already open. A
    // timer or subscription begun now would have nobody to end it.
    if (this.isRevealed) return;

    this.updater = updater;
    this.safetyTimer = setTimeout(() => this.stopWaitingForPage(), RENDERER_READY_TIMEOUT_MS);
    // A status delivered during this very call cannot reveal the window before the unsubscribe
    // function is stored: a page that was ready by now would have revealed it already.
    this.stopFollowingUpdates = updater?.onStatusChange((status) => this.onUpdateStatus(updater, status));
  }

  pageReady(): void {
    this.isPageReady = true;
    this.revealWhenFree('renderer ready');
  }

  /** Holds for this launch only: the download goes on, and installs at the next quit. */
  skipUpdate(reason = 'user pressed Skip for now'): void {
    // Told to the updater first, so that the next status is judged with the skip in place and does
    // not hold again.
    this.updater?.skipAtLaunch();
    this.release(reason);
  }

  private onUpdateStatus(updater: LaunchUpdater, { state, progress = 0 }: UpdateStatus): void {
    const decision = decideLaunchUpdateHold({
      state,
      alreadyRevealed: this.isRevealed,
      skippedAtLaunch: updater.isSkippedAtLaunch(),
      installingAtLaunch: updater.isInstallingAtLaunch(),
    });

    if (decision === 'release') this.release(releaseReason(state));
    if (decision !== 'hold') return;

    // Logged at the start of a hold only, not at every progress report.
    if (!this.isHeld) log.info('⬇️  Holding splash — update in progress at launch');
    this.isHeld = true;

    if (state === 'downloaded') {
      const message = 'Installing update. The app will reopen by itself.';
      this.deps.showUpdate({ phase: 'installing', percent: 100, message });
    } else {
      // A progress of 37 gives "Downloading update… 37%". A missing one counts as 0 and leaves the
      // number out.
      const message = progress > 0 ? `Downloading update… ${progress}%` : 'Downloading update…';
      this.deps.showUpdate({ phase: 'downloading', percent: progress, message });
      // The download is complete but not yet reported as `downloaded`, so the wait for that gets a
      // limit.
      if (progress === 100) this.awaitTakeover();
    }
  }

  /** On an unattended computer nobody presses Skip. */
  private awaitTakeover(): void {
    // `??=` keeps the first timer, so repeated reports of 100% do not push the limit back.
    this.takeoverWatchdog ??= setTimeout(() => {
      log.warn('The system did not take over the update — opening the app; it will install on the next quit');
      this.skipUpdate('install did not complete');
    }, TAKEOVER_WATCHDOG_MS);
  }

  private release(reason: string): void {
    // A release can also come without a hold. It is then not logged, but the reveal is still
    // tried.
    if (this.isHeld) log.info(`⬇️  Launch update hold released (${reason})`);

    this.isHeld = false;
    this.revealWhenFree(reason);
  }

  private stopWaitingForPage(): void {
    // From here on a silent page counts as ready, so a launch that is still held opens as soon as
    // the hold ends.
    this.isPageReady = true;

    if (this.isHeld) log.info('Splash timeout reached, but an update is in progress — holding');
    else log.warn('Splash timeout — showing main window without renderer ready signal');

    this.revealWhenFree('renderer-ready timeout', 'timeout');
  }

  private revealWhenFree(reason: string, revealedBy: 'ready' | 'timeout' = 'ready'): void {
    if (this.isRevealed || this.isHeld || !this.isPageReady) return;

    // Set before the callback, so that nothing it sets off can reveal a second time.
    this.isRevealed = true;
    clearTimeout(this.safetyTimer);
    clearTimeout(this.takeoverWatchdog);
    this.stopFollowingUpdates?.();

    log.info(`🪟 Revealing main window (${reason})`);
    this.deps.reveal(revealedBy);
  }
}

/**
 * The wording goes to the log only; no decision rests on it.
 */
function releaseReason(state: UpdateStatus['state']): string {
  if (state === 'error') return 'update check failed';
  return state === 'downloaded' ? 'update staged — it installs on the next quit' : 'no update to install';
}
