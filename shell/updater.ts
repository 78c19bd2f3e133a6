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
  /** The system has it too, and could install it now. Also, and soon, when an earlier run had downloaded it. */
  'update-downloaded': [version: string];
  error: [error: Error];
}

interface UpdaterLogger {
  info(...values: unknown[]): void;
  warn(...values: unknown[]): void;
  error(...values: unknown[]): void;
  debug(...values: unknown[]): void;
}

/** Downloads a newer release as soon as a check finds it, and installs it when the program quits in order. */
export interface ShellUpdater extends Emits<UpdaterEvents> {
  /** Call it first. Releases are found in the folder at `feedUrl`. */
  configure(feedUrl: string, logger: UpdaterLogger): void;
  /** Rejects when the check fails, and `download` when the download does. Null when there was no check. */
  checkForUpdates(): Promise<{ isUpdateAvailable: boolean; download?: Promise<unknown> } | null>;
  /**
   * The last step of a quit, in place of the app's own: an installer may end the program within seconds, asked or not. It
   * opens it again. An install that fails is an "error" event, if it says so at all.
   */
  quitAndInstall(): void;
  /** Whether any other quit installs what is ready, as it does until it is told not to. */
  setInstallsOnQuit(installs: boolean): void;
}
