import { createLogger } from '@backend/utils/logger';
import { writeUpdateLog } from '@backend/utils/updateLog';
import { errorMessage } from '@shared/utils/errorName';
import type { ShellUpdater } from '@shell/updater';

const RESUME_AFTER_LIVE_MS = 60_000;
const OFFLINE =
  /ERR_INTERNET_DISCONNECTED|ERR_NETWORK_CHANGED|ERR_NAME_NOT_RESOLVED|ERR_CONNECTION_|ERR_TIMED_OUT|ENOTFOUND|EAI_AGAIN|ETIMEDOUT|ECONNRESET|ECONNREFUSED|ENETUNREACH|ENETDOWN/;

const log = createLogger('AutoUpdate');

/** A computer without a network fails every check, which is worth one line. */
export function logCheckFailure(error: unknown): void {
  const message = errorMessage(error);
  if (OFFLINE.test(message)) {
    log.change('check-result', 'network', 'warn', 'Update check failed: no connection');
  } else {
    log.error('The updater failed:', message);
  }
}

export function logServerReached(): void {
  log.change('check-result', 'ok', 'debug', 'Update check reached the server');
}

/** When to ask for a newer release, and whether what is found may be installed before the program opens. */
export class UpdateChecks {
  private isSuppressed = false;
  private hasSkipped = false;
  private resumeTimer: NodeJS.Timeout | undefined;
  private mayInstallAtLaunch = false;
  private isLaunchCheckRunning = false;

  constructor(
    private readonly updater: Pick<ShellUpdater, 'checkForUpdates'>,
    private readonly onFailure: (message: string) => void,
  ) {}

  get isHeldBack(): boolean {
    return this.isSuppressed;
  }

  /** Nothing is downloaded while a service is on. What was left out is made up for soon after it. */
  setSuppressed(isSuppressed: boolean): void {
    if (isSuppressed === this.isSuppressed) return;

    this.isSuppressed = isSuppressed;
    clearTimeout(this.resumeTimer);
    if (isSuppressed || !this.hasSkipped) return;
    this.resumeTimer = setTimeout(() => {
      this.hasSkipped = false;
      void this.runScheduled();
    }, RESUME_AFTER_LIVE_MS).unref();
  }

  stop(): void {
    clearTimeout(this.resumeTimer);
  }

  /** Only the first check of a launch may lead to an install before the program opens. */
  async runAtLaunch(): Promise<void> {
    if (this.isSuppressed) {
      this.hasSkipped = true;
      return;
    }

    this.mayInstallAtLaunch = true;
    this.isLaunchCheckRunning = true;
    await this.check();
    this.isLaunchCheckRunning = false;
  }

  async runScheduled(): Promise<void> {
    if (this.isSuppressed) this.hasSkipped = true;
    else await this.run();
  }

  /** Answers true only when a check ran and found nothing newer. Asked by the operator, it always runs. */
  async run(): Promise<boolean> {
    if (!this.isLaunchCheckRunning) this.mayInstallAtLaunch = false;
    return this.check();
  }

  /** Whether the download that has just ended may be installed now. It is asked once for each. */
  takeLaunchPermission(): boolean {
    const isPermitted = this.mayInstallAtLaunch;
    this.mayInstallAtLaunch = false;
    return isPermitted;
  }

  private async check(): Promise<boolean> {
    try {
      const result = await this.updater.checkForUpdates();
      // The updater tells of a failed download by itself.
      result?.download?.catch((error: unknown) => {
        writeUpdateLog('error', `Download failed: ${errorMessage(error)}`);
      });
      return result?.isUpdateAvailable === false;
    } catch (error) {
      logCheckFailure(error);
      const level = OFFLINE.test(errorMessage(error)) ? 'warn' : 'error';
      writeUpdateLog(level, `checkForUpdates failed: ${errorMessage(error)}`);
      this.onFailure(errorMessage(error));
      return false;
    }
  }
}
