/*
 * Leads the launch from the splash to the main window. Signals from the pages come in here, move
 * the splash's progress and are passed to the reveal logic, which calls back when the main window
 * may appear. `startupFinished` has to be called when start-up is done, since that starts the
 * reveal's time limit and its following of the updater. The subscriptions last until the reveal
 * and are dropped together there.
 */
import { lifecycleChannels } from '@shared/bridge/app';
import type { Unsubscribe } from '@shell/events';
import type { Shell } from '@shell/shell';
import type { ShellWindow } from '@shell/windows';
import { handle } from '../../ipc/handlerEntry';
import type { IPCRegistry } from '../../ipc/IPCRegistry';
import type { AutoUpdateService } from '../../services/updates/AutoUpdateService';
import { markBoot, publishBootTiming } from '../../utils/bootTiming';
import { fileLogger as log } from '../../utils/fileLogger';
import { isDevelopment } from '../../windows/mainWindowLoader';
import { LaunchReveal } from './LaunchReveal';
import { Splash } from './Splash';

/** What the operator sees between the double-click and the workspace. */
export class Launch {
  readonly splash: Splash;
  /** The splash has given way to the main window, ready or not. */
  isOver = false;
  private readonly reveal: LaunchReveal;
  private readonly subscriptions: Unsubscribe[];

  constructor(
    private readonly shell: Shell,
    registry: IPCRegistry,
    private readonly getMainWindow: () => ShellWindow | null,
  ) {
    this.splash = new Splash(shell);
    this.reveal = new LaunchReveal({
      showUpdate: (update) => this.splash.showUpdate(update),
      reveal: (revealedBy) => this.revealMainWindow(revealedBy),
    });

    // Kept so that the reveal can undo them, after which late page signals no longer reach the
    // splash.
    this.subscriptions = [
      registry.bind(
        handle(lifecycleChannels.sendInitProgress, (_event, percent, message = 'Loading…') =>
          this.splash.showProgress(percent, message),
        ),
      ),
      registry.bind(handle(lifecycleChannels.signalRendererReady, () => this.onPageReady())),
      // The splash is not one of the pages that the sender guard admits.
      shell.messaging.on(lifecycleChannels.skipUpdateAtLaunch.name, () => this.reveal.skipUpdate()),
    ];
  }

  startupFinished(mainWindow: ShellWindow, updater: AutoUpdateService | null): void {
    // The 52 continues from the 50 that start-up reports last, and stays below the 100 of a ready
    // page.
    this.subscriptions.push(
      mainWindow.webContents.once('did-finish-load', () => this.splash.showProgress(52, 'Opening Orvane…')),
    );
    this.reveal.startupFinished(updater);
  }

  private onPageReady(): void {
    markBoot('rendererReady');
    this.splash.showProgress(100, 'Ready');
    this.reveal.pageReady();
  }

  private revealMainWindow(revealedBy: 'ready' | 'timeout'): void {
    // Set first, so that whatever runs during the steps below already finds the launch over.
    this.isOver = true;
    for (const unsubscribe of this.subscriptions) unsubscribe();

    const mainWindow = this.getMainWindow();
    // The window may have been closed meanwhile. The splash then has nothing to fade into and must
    // be closed here, or it would stay on screen.
    if (!mainWindow) {
      this.splash.close();
      return;
    }
    this.splash.fadeInto(mainWindow);

    const record = publishBootTiming(revealedBy, this.shell.app.getVersion());
    log[revealedBy === 'timeout' ? 'warn' : 'info']('Boot timing', record);

    if (isDevelopment(this.shell.app)) mainWindow.webContents.openDevTools();
  }
}
