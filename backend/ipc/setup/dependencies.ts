import type { Show } from '@shared/live/show';
import type { Shell } from '@shell/shell';
import type { ShellWindow } from '@shell/windows';
import type { CrashReporter } from '../../lifecycle/crash/CrashReporter';
import type { AutoUpdateService } from '../../services/updates/AutoUpdateService';
import type { AppPaths } from '../../utils/appPaths';
import type { SettingsStore } from '../../utils/store';
import type { AppPagePolicy } from '../../windows/appPagePolicy';
import type { OutputRenderQualityController } from '../../windows/outputs/OutputRenderQualityController';

/** What the application hands to every set-up step. */
export interface IpcDependencies {
  shell: Shell;
  paths: AppPaths;
  pagePolicy: AppPagePolicy;
  /** Null when the settings document could not be opened. */
  store: SettingsStore | null;
  crashReporter: CrashReporter;
  /** Null where the program does not update itself. */
  updater: AutoUpdateService | null;
  outputRenderQuality: OutputRenderQualityController;
  /** Aborted as the quit's clean-up begins, which may be in the middle of start-up. */
  sessionEnd: AbortSignal;
  getMainWindow(): ShellWindow | null;
  loadMainPage(): void;
  /** Whether an output window is open. */
  isPresenting(): boolean;
  /** Whether a service is in its middle, as `shared/live/show` says. */
  isShowUnderWay(): boolean;
  noteShow(show: Show | null): void;
  /** Adds synchronous clean-up to an orderly quit, after the page has saved. Steps run last-added first. */
  onQuit(name: string, cleanUp: () => void): void;
  /** Adds a synchronous last save to the relaunch that follows a fatal error, which runs no quit clean-up. */
  onFatalExit(save: () => void): void;
}
