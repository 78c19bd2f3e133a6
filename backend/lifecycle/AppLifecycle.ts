import type { LastChanges } from '@shared/bridge/sync';
import { errorFields } from '@shared/utils/errorName';
import type { CancellableEvent } from '@shell/events';
import type { Shell } from '@shell/shell';
import type { ShellWindow } from '@shell/windows';
import type { IPCRegistry } from '../ipc/IPCRegistry';
import { createLogger } from '../utils/logger';
import { focusWindow } from '../windows/mainWindow';
import { confirmQuitWhilePresenting } from './confirmQuitWhilePresenting';
import { flushPage } from './flushPage';
import { offerToSendAgain } from './offerToSendAgain';
import { PresetEditorQuitGuard } from './PresetEditorQuitGuard';

/** A program that has not been asked to quit by then won't be: another one has called the shutdown off. */
const SHUTDOWN_LIMIT_MS = 120_000;

const log = createLogger('AppLifecycle');

interface LifecycleDependencies {
  shell: Shell;
  registry: IPCRegistry;
  mainWindow: ShellWindow;
  isDevelopment: boolean;
  /** The splash still shows, so there is no work to save yet. */
  isLaunching(): boolean;
  getOutputWindows(): ShellWindow[];
  /** Lets the page save its last changes on a full disk too. */
  makeRoom(): void;
  /** What this computer's church should have before another computer gets its seat. */
  sendLastChanges(): Promise<LastChanges>;
  releaseSeat(): Promise<void>;
  /** Runs exactly once, after the page has saved. */
  cleanUp(): void;
  /** The system is going down, which would end an installer in the middle of its work. */
  leaveUpdateForLater(): void;
}

type QuitStage = 'running' | 'asking' | 'flushing' | 'finished';

/**
 * Closing the main window is quitting, on every platform. The road has one direction: ask about a live
 * presentation, ask about unsaved work in an editor, let the page save, send that to the cloud, give up the seat, clean
 * up, end.
 */
export class AppLifecycle {
  private stage: QuitStage = 'running';
  private isQuitExplicit = false;
  private isShutdown = false;
  private install: (() => void) | undefined;
  private readonly editorGuard: PresetEditorQuitGuard;

  constructor(private readonly deps: LifecycleDependencies) {
    const { shell, mainWindow, registry } = deps;
    this.editorGuard = new PresetEditorQuitGuard(mainWindow, registry);

    shell.app.on('activate', () => this.onActivate());
    shell.app.on('before-quit', (event) => this.onBeforeQuit(event));
    mainWindow.on('close', (event) => this.onClose(event));
    // Hidden windows can outlive the main one, so the quit never waits for the last window to close.
    mainWindow.on('closed', () => this.finish());

    shell.power.on('shutdown', () => this.onShutdownAnnounced());
    mainWindow.on('query-session-end', (event) => this.onShutdownAsked(event));
    mainWindow.on('session-end', () => {
      this.isShutdown = true;
      this.finish();
    });
  }

  /** With `install`, the program ends in that, and comes back in its next version. */
  requestQuit(reason: string, install?: () => void): void {
    log.info(`requestQuit (reason: ${reason})`);
    this.isQuitExplicit = true;
    this.install = install;

    if (this.stage !== 'finished' && this.deps.isLaunching()) this.finish();
    else this.deps.shell.app.quit();
  }

  /** True once nothing can cancel the quit any more. */
  isQuitting(): boolean {
    return this.stage === 'flushing' || this.stage === 'finished';
  }

  /** Whether the program ends for good, and not to come back in its next version. */
  isLeaving(): boolean {
    return this.isQuitting() && !this.install;
  }

  private onActivate(): void {
    const { mainWindow } = this.deps;

    // A window that is still hidden behind the splash is left for the reveal.
    if (!mainWindow.isDestroyed() && (mainWindow.isVisible() || mainWindow.isMinimized()))
      focusWindow(mainWindow);
  }

  private onBeforeQuit(event: CancellableEvent): void {
    if (this.stage === 'finished') return;
    // A page that is given time now would count this as the first launch.
    if (this.deps.isLaunching()) {
      this.endSession();
      return;
    }

    // Left to itself, the shell would close the output windows before the operator has been asked.
    event.preventDefault();

    if (this.deps.isDevelopment && !this.isQuitExplicit) log.warn('Dev mode: preventing implicit quit');
    else this.deps.mainWindow.close();
  }

  /** macOS asks the programs to quit afterwards, one by one. */
  private onShutdownAnnounced(): void {
    this.isShutdown = true;
    setTimeout(() => {
      if (!this.isQuitting()) this.isShutdown = false;
    }, SHUTDOWN_LIMIT_MS).unref();
  }

  /** The page cannot save before this returns, so Windows is made to wait. It goes on once the program has ended. */
  private onShutdownAsked(event: CancellableEvent): void {
    if (this.stage === 'finished') return;

    event.preventDefault();
    this.isShutdown = true;
    this.requestQuit('system shutdown');
  }

  private onClose(event: CancellableEvent): void {
    if (this.stage === 'finished') return;

    event.preventDefault();
    if (this.stage === 'running') void this.quit();
  }

  private async quit(): Promise<void> {
    this.stage = 'asking';
    const isConfirmed = await this.confirmQuit();
    if (this.isQuitting()) return;

    if (!isConfirmed) {
      this.stage = 'running';
      this.isQuitExplicit = false;
      this.isShutdown = false;
      this.install = undefined;
      return;
    }

    this.stage = 'flushing';
    this.deps.makeRoom();
    await this.letPageFinish();
    await this.leaveSeat();
    this.finish();
  }

  private async letPageFinish(): Promise<void> {
    const outcome = await flushPage(this.deps.mainWindow, this.deps.registry);
    if (outcome === 'save-timed-out')
      log.warn('Renderer flush timeout after 5s - closing with last saved state');
    if (outcome === 'send-failed') log.warn('Failed to send flush-before-quit to renderer');
  }

  /** An update comes back by itself, and whatever else ends the program from outside waits for no answer. */
  private async leaveSeat(): Promise<void> {
    const { shell, mainWindow, sendLastChanges, releaseSeat } = this.deps;
    // The page claims a seat anew whose claim has lapsed, as it may have heard only from the last try.
    const sendAgain = () => this.letPageFinish().then(sendLastChanges);

    let outcome = await sendLastChanges();
    if (outcome === 'unclaimed') outcome = await sendAgain();
    while (
      outcome !== 'sent' &&
      !this.isQuitExplicit &&
      !this.isShutdown &&
      shell.network.isOnline() &&
      (await offerToSendAgain(shell, mainWindow))
    )
      outcome = await sendAgain();

    await releaseSeat();
  }

  private async confirmQuit(): Promise<boolean> {
    const { shell, mainWindow, getOutputWindows } = this.deps;
    const { proceed, restoreOutputs } = await confirmQuitWhilePresenting(
      shell,
      mainWindow,
      getOutputWindows(),
    );
    if (proceed && (await this.editorGuard.confirmQuit())) return true;

    const reason = proceed ? 'the preset editor has unsaved changes' : 'a presentation is still live';
    log.info(`Quit cancelled by the operator — ${reason}`);
    restoreOutputs();
    return false;
  }

  private endSession(): void {
    this.stage = 'finished';
    if (this.isShutdown) this.deps.leaveUpdateForLater();
    this.deps.cleanUp();
  }

  private finish(): void {
    if (this.stage === 'finished') return;

    const { shell, mainWindow, getOutputWindows } = this.deps;
    this.endSession();

    try {
      // Closed in the ordinary way, an output would wait for its page's process, which may be hung.
      for (const window of [mainWindow, ...getOutputWindows()]) {
        if (!window.isDestroyed()) window.destroy();
      }
    } catch (error) {
      log.warn('Window destroy failed:', errorFields(error));
    }

    if (this.install && !this.isShutdown) this.install();
    else shell.app.quit();
  }
}
