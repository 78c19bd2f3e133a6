import { createLogger } from '@backend/utils/logger';
import { updateFileLogger, writeUpdateLog } from '@backend/utils/updateLog';
import type { UpdateCheckReply, UpdateStatus } from '@shared/types/updateStatus';
import { errorFields } from '@shared/utils/errorName';
import type { Unsubscribe } from '@shell/events';
import type { ShellUpdater } from '@shell/updater';
import { InstallAttempt } from './installAttempt';
import { logCheckFailure, logServerReached, UpdateChecks } from './UpdateChecks';

export interface UpdateOptions {
  updater: ShellUpdater;
  feedUrl: string;
  version: string;
  userData: string;
  /** The splash still shows, so nobody works with the program yet. */
  isLaunching(): boolean;
  /** Quits by the road of every quit, on which the operator can stay. `install` is its last step. */
  quit(install: () => void): void;
  /** Says that the program closes for an install, and comes back by itself. */
  announceInstall(): void;
  /** Starts the program anew. */
  restart(): void;
}

type StatusListener = (status: UpdateStatus) => void;

/** Late enough for the rest of start-up to get its turn, and early enough to reach the splash. */
const FIRST_CHECK_MS = 250;
const CHECK_INTERVAL_MS = 60 * 60_000;
/** An installer that takes over ends this process within seconds. */
const TAKEOVER_TIMEOUT_MS = 30_000;

const log = createLogger('AutoUpdate');

/**
 * Keeps the program up to date. A release is downloaded in the background and installed at the next quit, or when the
 * operator asks; one that is ready while the splash still shows is installed right there.
 */
export class AutoUpdateService {
  private readonly checks: UpdateChecks;
  private readonly attempt: InstallAttempt;
  private readonly listeners = new Set<StatusListener>();
  private status: UpdateStatus = { state: 'idle' };
  private isSkipped = false;
  private isInstallingNow = false;
  private checkTimer: NodeJS.Timeout | undefined;

  constructor(private readonly options: UpdateOptions) {
    this.attempt = new InstallAttempt(options.userData, options.version);
    this.checks = new UpdateChecks(options.updater, (error) => this.unlessReady({ state: 'error', error }));
  }

  start(): void {
    const { updater, feedUrl, version } = this.options;
    updater.configure(feedUrl, updateFileLogger);
    writeUpdateLog(
      'info',
      `Launch: running v${version} on ${process.platform}/${process.arch}, installed at ${process.execPath}`,
    );

    updater.on('checking-for-update', () => this.unlessReady({ state: 'checking' }));
    updater.on('update-available', (version) => {
      logServerReached();
      this.setStatus({ state: 'available', version });
    });
    updater.on('update-not-available', () => {
      logServerReached();
      this.unlessReady({ state: 'idle' });
    });
    updater.on('download-progress', ({ percent, ...figures }) =>
      this.setStatus({ state: 'downloading', progress: Math.round(percent), ...figures }),
    );
    updater.on('update-downloaded', (version) => this.onDownloaded(version));
    updater.on('error', (error) => {
      logCheckFailure(error);
      this.unlessReady({ state: 'error', error: error.message });
    });

    setTimeout(() => this.checks.runAtLaunch(), FIRST_CHECK_MS).unref();
    this.checkTimer = setInterval(() => this.checks.runScheduled(), CHECK_INTERVAL_MS).unref();
  }

  stop(): void {
    clearInterval(this.checkTimer);
    this.checks.stop();
  }

  getStatus(): UpdateStatus {
    return this.status;
  }

  /** Calls the listener at once with the current status, and then on every change. */
  onStatusChange(listener: StatusListener): Unsubscribe {
    this.listeners.add(listener);
    listener(this.status);
    return () => this.listeners.delete(listener);
  }

  /** For the operator, who gets an answer even while scheduled checks are held back. */
  async checkNow(): Promise<UpdateCheckReply> {
    const foundNothing = await this.checks.run();
    return foundNothing && this.status.state === 'idle' ? { ...this.status, upToDate: true } : this.status;
  }

  /** Answers false when no update is ready. */
  installNow(): boolean {
    const { state, version = '' } = this.status;
    if (state !== 'downloaded') return false;

    this.options.quit(() => {
      this.attempt.note(version);
      this.install();
    });
    return true;
  }

  setSuppressed(isSuppressed: boolean): void {
    this.checks.setSuppressed(isSuppressed);
  }

  /** For this launch only: the download goes on, and installs at the next quit. */
  skipAtLaunch(): void {
    if (!this.isSkipped) writeUpdateLog('info', 'Not installed at this launch; will install on quit');
    this.isSkipped = true;
  }

  isSkippedAtLaunch(): boolean {
    return this.isSkipped;
  }

  isInstallingAtLaunch(): boolean {
    return this.isInstallingNow;
  }

  /** For a quit that leaves an installer no time. What is ready stays so for the next start. */
  leaveForLater(): void {
    this.options.updater.setInstallsOnQuit(false);
  }

  private onDownloaded(version: string): void {
    // The splash reads this when it hears of the download.
    this.isInstallingNow = this.mayInstallAtLaunch(version) && this.attempt.note(version);
    const installStalled = this.attempt.hasJustFailed(version);
    this.setStatus({ state: 'downloaded', version, ...(installStalled && { installStalled }) });

    log.info(this.isInstallingNow ? 'Installing an update now' : 'An update will install on quit', version);
    if (this.isInstallingNow) this.options.quit(() => this.install());
  }

  private mayInstallAtLaunch(version: string): boolean {
    const isFirstCheck = this.checks.takeLaunchPermission();
    const isTooLate = !this.options.isLaunching() || this.isSkipped || this.checks.isHeldBack;
    return isFirstCheck && !isTooLate && !this.attempt.hasFailed(version);
  }

  /** Everything is saved and closed by now, so a program whose installer does not take over can only start anew. */
  private install(): void {
    const { updater, announceInstall, restart } = this.options;
    const giveUp = (error?: unknown) => {
      writeUpdateLog('error', 'The install did not begin; the update stays ready');
      log.error('The install did not begin', errorFields(error));
      this.leaveForLater();
      restart();
    };

    announceInstall();
    updater.once('error', giveUp);
    setTimeout(giveUp, TAKEOVER_TIMEOUT_MS);
    try {
      updater.quitAndInstall();
    } catch (error) {
      giveUp(error);
    }
  }

  /** An update that is ready stays so, whatever later checks come to. */
  private unlessReady(status: UpdateStatus): void {
    if (this.status.state !== 'downloaded') this.setStatus(status);
  }

  private setStatus(status: UpdateStatus): void {
    this.status = status;

    for (const listener of this.listeners) {
      try {
        listener(status);
      } catch (error) {
        log.error('A listener of the update status failed', errorFields(error));
      }
    }
  }
}
