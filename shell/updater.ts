import type { Emits } from './events';

interface DownloadProgress {
  percent: number;
  transferred: number;
  total: number;
  bytesPerSecond: number;
}

export interface UpdaterEvents {
  'checking-for-update': [];
  'update-available': [version: string];
  'update-not-available': [];
  'download-progress': [progress: DownloadProgress];
  /** Also, and at once, when an earlier run had downloaded it. */
  'update-downloaded': [version: string];
  error: [error: Error];
}

interface UpdaterLogger {
  info(...values: unknown[]): void;
  warn(...values: unknown[]): void;
  error(...values: unknown[]): void;
  debug(...values: unknown[]): void;
}

/** Downloads a newer release as soon as a check finds it, and installs it when the program quits. */
export interface ShellUpdater extends Emits<UpdaterEvents> {
  /** Call it first. Releases are found in the folder at `feedUrl`. */
  configure(feedUrl: string, logger: UpdaterLogger): void;
  /** Rejects when the check fails, and `download` when the download does. Null when there was no check. */
  checkForUpdates(): Promise<{ isUpdateAvailable: boolean; download?: Promise<unknown> } | null>;
  /** Has the installer open the program again. It may return and then never quit, without an error. */
  quitAndInstall(): void;
}
