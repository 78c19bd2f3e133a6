/*
 * Turns an error nobody caught in the main process into a restart, an exit or a notice. An
 * exception is logged, then `decideFatalErrorAction` picks the outcome from the program's current
 * state. A restart lets the page save, takes a checkpoint, then relaunches with `RELAUNCH_FLAG`,
 * which the next process finds in its arguments. Rejections skip that decision and are only logged
 * and passed on to the windows.
 */
import { lifecycleChannels } from '@shared/bridge/app';
import { errorName } from '@shared/utils/errorName';
import type { ShellWindow } from '@shell/windows';
import { pushTo, pushToAll } from '../../ipc/pushTo';
import { fileLogger as log } from '../../utils/fileLogger';
import { flushPage } from '../flushPage';
import { attempt, type CrashContext } from './crashContext';
import { decideFatalErrorAction, RELAUNCH_FLAG } from './crashRecoveryDecision';
import { exitAfterFailedStart } from './exitAfterFailedStart';

const REPEAT_LOG_WINDOW_MS = 60_000;

/** What happens when the main process throws or rejects and nothing else catches it. */
export class MainProcessErrors {
  /**
   * Set before the first await of either way out, so an exception thrown while the page is still
   * saving cannot start a second one.
   */
  private relaunchInProgress = false;

  constructor(
    private readonly context: CrashContext,
    /** The command line after the executable. */
    private readonly args: readonly string[],
  ) {}

  async onUncaughtException(error: unknown, origin: string): Promise<void> {
    const key = `uncaught:${origin}:${errorName(error)}`;
    log.throttle(key, REPEAT_LOG_WINDOW_MS, 'error', '🚨 Uncaught exception in main process', error);

    // `process.uptime()` counts seconds and the decision takes milliseconds: 119 s goes in as
    // 119000.
    const action = decideFatalErrorAction({
      relaunchInProgress: this.relaunchInProgress,
      isPresenting: this.context.isPresenting(),
      launchedAfterFatalError: this.args.includes(RELAUNCH_FLAG),
      uptimeMs: process.uptime() * 1000,
      hasMainWindow: this.context.getMainWindow() !== null,
    });

    // The operator asked for the program to end, so it must not come back.
    if (action === 'already-relaunching' || this.context.isQuitting()) return;
    if (action === 'relaunch') return this.relaunch();
    if (action === 'exit-relaunch-loop') return this.giveUp();

    log.throttle(
      action,
      REPEAT_LOG_WINDOW_MS,
      'warn',
      'Main process kept running after an uncaught exception',
      {
        action,
      },
    );
    this.context.sendContainedNotice(action === 'stay-presenting' ? 'screens-live' : 'restart-needed');
  }

  onUnhandledRejection(reason: unknown): void {
    log.error('🚨 Unhandled rejection in main process:', reason);

    // `String(reason)` can itself throw, for instance on an object without a prototype, so it is
    // evaluated inside `attempt` as well.
    attempt('Could not tell the windows about the rejection', () =>
      pushToAll(this.context.shell.windows, lifecycleChannels.onMainProcessError, {
        type: 'unhandledRejection',
        message: String(reason),
        timestamp: Date.now(),
      }),
    );
  }

  /** Runs no quit clean-up: the session lock stays, so the next process checks its databases in full. */
  private async relaunch(): Promise<void> {
    const { shell, getMainWindow, saveBeforeFatalExit } = this.context;
    this.relaunchInProgress = true;

    const window = getMainWindow();
    // The outcome is only logged. A page that never answers, or a checkpoint that throws, delays
    // the restart at most and does not stop it.
    const outcome = window ? await this.askPageToSave(window) : 'no-window';
    attempt('Checkpoint before relaunch failed', saveBeforeFatalExit);

    log.error('Restarting after a main-process error', { outcome });
    // The old flag is filtered out before one is appended, so repeated restarts don't pile it up:
    // `main.js FLAG --other` becomes `main.js --other FLAG`.
    shell.app.relaunch({ args: [...this.args.filter((arg) => arg !== RELAUNCH_FLAG), RELAUNCH_FLAG] });
    shell.app.exit(1);
  }

  private askPageToSave(window: ShellWindow) {
    // The notice is a courtesy ahead of the flush; if sending it throws, the page is still asked
    // to save.
    attempt('Could not ask the control window to save before restarting', () => {
      pushTo(window, lifecycleChannels.onMainProcessFatalError, {
        type: 'uncaughtException',
        timestamp: Date.now(),
        willRestart: true,
      });
    });
    return flushPage(window, this.context.registry);
  }

  private giveUp(): Promise<void> {
    this.relaunchInProgress = true;
    log.error('Same error right after a restart, with no window; exiting');
    return exitAfterFailedStart(this.context.shell);
  }
}
