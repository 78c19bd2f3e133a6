import { existsSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { removeWithRetrySync } from '@backend/utils/files/renameWithRetry';
import { errorFields } from '@shared/utils/errorName';
import { z } from 'zod';
import { readJsonFileSync } from '../../utils/files/readJsonFile';
import { createLogger } from '../../utils/logger';

const log = createLogger('CrashReporter');

const sessionLockSchema = z.object({ pid: z.number(), startTime: z.string(), version: z.string() });

export interface CrashReport {
  detected: boolean;
  /** These three are absent when no lock was found or it could not be read. */
  previousPid?: number;
  previousStartTime?: string;
  previousVersion?: string;
}

/**
 * Knows how the previous run ended. `session.lock` is written at start and removed only by an orderly quit;
 * `dirty-exit.flag` marks an orderly quit at which the page could not save. Nothing here throws.
 */
export class CrashReporter {
  private readonly lockPath: string;
  private readonly dirtyExitPath: string;
  private sessionActive = false;
  private lastCrashReport: CrashReport | null = null;

  constructor(
    userDataPath: string,
    private readonly version: string,
  ) {
    this.lockPath = join(userDataPath, 'session.lock');
    this.dirtyExitPath = join(userDataPath, 'dirty-exit.flag');
  }

  checkAndStartSession(): CrashReport {
    const previous = readJsonFileSync(this.lockPath, sessionLockSchema);
    const report = {
      detected: existsSync(this.lockPath),
      previousPid: previous?.pid,
      previousStartTime: previous?.startTime,
      previousVersion: previous?.version,
    };
    if (previous) log.warn(`Previous session did not exit cleanly (PID: ${previous.pid})`);
    else if (report.detected) log.warn('Failed to read session lock (corrupted?):', 'it holds no session');

    this.lastCrashReport = report;
    this.createSessionLock();
    return report;
  }

  /** A run that could not write its own lock leaves that of an earlier crash alone. */
  markSessionEnd(): void {
    if (!this.sessionActive) {
      log.warn('markSessionEnd called but session not active');
      return;
    }

    try {
      removeWithRetrySync(this.lockPath);
      this.sessionActive = false;
    } catch (error) {
      log.error('❌ Failed to remove session lock:', errorFields(error));
    }
  }

  /** For a run that goes on after its end was marked, as when an installer never took over. */
  reopenSession(): void {
    if (!this.sessionActive) this.createSessionLock();
  }

  /** Null before the check and after `markCrashHandled`. */
  getLastCrashReport(): CrashReport | null {
    return this.lastCrashReport;
  }

  /** The page has acted on the crash, so a reloaded page must not restore again over newer edits. */
  markCrashHandled(): void {
    this.lastCrashReport = null;
  }

  recordDirtyExit(): void {
    try {
      writeFileSync(this.dirtyExitPath, JSON.stringify({ at: new Date().toISOString() }));
    } catch (error) {
      log.warn('Failed to record dirty exit flag', errorFields(error));
    }
  }

  consumeDirtyExit(): boolean {
    if (!existsSync(this.dirtyExitPath)) return false;

    try {
      removeWithRetrySync(this.dirtyExitPath);
      return true;
    } catch (error) {
      log.warn('Failed to consume dirty exit flag', errorFields(error));
      return false;
    }
  }

  private createSessionLock(): void {
    const lock = { pid: process.pid, startTime: new Date().toISOString(), version: this.version };

    try {
      writeFileSync(this.lockPath, JSON.stringify(lock, null, 2));
      this.sessionActive = true;
    } catch (error) {
      log.error('❌ Failed to create session lock:', errorFields(error));
    }
  }
}
