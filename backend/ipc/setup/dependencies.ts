import type { Shell } from '@shell/shell';
import type { ShellWindow } from '@shell/windows';
import type { AppPaths } from '../../utils/appPaths';

/** What the application hands to every set-up step. */
export interface IpcDependencies {
  shell: Shell;
  paths: AppPaths;
  getMainWindow(): ShellWindow | null;
  createMainWindow(): void;
  /** Whether an output window is open. */
  isPresenting(): boolean;
  /** Adds synchronous clean-up to an orderly quit, after the page has saved. Steps run last-added first. */
  onQuit(name: string, cleanUp: () => void): void;
}
