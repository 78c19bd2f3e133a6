import type { Unsubscribe } from '@shell/events';
import type { Shell } from '@shell/shell';
import { warnIfUpdatesCannotLand } from './installLocationWarning';

export interface UpdateStatus {
  state: 'idle' | 'checking' | 'available' | 'downloading' | 'downloaded' | 'error';
  /** Of the download, in percent. */
  progress?: number;
}

/** What the launch and the quit need of an updater. */
export interface AutoUpdateService {
  /** Calls the listener at once with the current status, and then on every change. */
  onStatusChange(listener: (status: UpdateStatus) => void): Unsubscribe;
  skipAtLaunch(): void;
  isSkippedAtLaunch(): boolean;
  isInstallingAtLaunch(): boolean;
  isQuittingToInstall(): boolean;
  markMainWindowRevealed(): void;
}

/** The program does not update itself yet, so there is no service and no launch is ever held. */
export function startAutoUpdateService(shell: Shell): AutoUpdateService | null {
  if (shell.app.isPackaged) warnIfUpdatesCannotLand(shell.dialogs, process.execPath);
  return null;
}
