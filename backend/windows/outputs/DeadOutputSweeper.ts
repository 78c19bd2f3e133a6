/*
 * Records when each watched output lost its page and when it was last shown, and destroys those
 * that selectDeadOutputWindowsToClose names. Deaths come from a navigation of the main window or
 * from an output's own renderer; a finished load, a shown window or a reconnection report then
 * leads to a sweep. Sweeps read the state afresh, so a surplus timer simply finds nothing to
 * close.
 */
import type { ShellWindow } from '@shell/windows';
import { createLogger } from '../../utils/logger';
import {
  DEAD_OUTPUT_BACKSTOP_MS,
  REPLACEMENT_SETTLE_MS,
  selectDeadOutputWindowsToClose,
} from './deadOutputDecision';
import type { OutputWindowDisplayMap } from './outputWindowDisplayMap';

/** A timer can fire a moment before the clock says it is due, and the sweep would then find nothing ripe. */
const TIMER_SLACK_MS = 10;

const log = createLogger('OutputPlacement');

interface OutputLifecycleEntry {
  window: ShellWindow;
  deadSince: number | null;
  shownAt: number | null;
}

/** Closing an output is the page's work. This closes those that a crashed or reloaded page left behind. */
export class DeadOutputSweeper {
  private readonly outputLifecycle = new Map<number, OutputLifecycleEntry>();
  private controlLoadedAt: number | null = null;
  private outputsReconnectedAt: number | null = null;

  constructor(
    private readonly mainWindow: ShellWindow,
    private readonly displayMap: OutputWindowDisplayMap,
  ) {
    mainWindow.webContents.on('did-start-navigation', ({ isMainFrame, isSameDocument }) => {
      if (!isMainFrame || isSameDocument) return;
      // Marks the outputs open at this moment; those the reloaded page opens later start with
      // null. `??=` keeps the first time of one that was already dead.
      for (const entry of this.outputLifecycle.values()) entry.deadSince ??= Date.now();
    });

    mainWindow.webContents.on('did-finish-load', () => {
      // With nothing dead, as on an ordinary first load, no load time is recorded and no timer
      // started.
      if (!this.hasDeadOutputs()) return;

      this.controlLoadedAt = Date.now();
      this.sweepDeadOutputWindows();
      // Catches dead windows that no later event would sweep: it fires after 300,010 ms, just past
      // the five-minute limit.
      this.sweepAfter(DEAD_OUTPUT_BACKSTOP_MS);
    });
  }

  watch(window: ShellWindow): void {
    const { id } = window;
    const entry: OutputLifecycleEntry = { window, deadSince: null, shownAt: null };
    this.outputLifecycle.set(id, entry);

    window.webContents.on('render-process-gone', ({ reason }) => {
      // Such a window still waits for the main page to load after this time before it can close.
      if (reason !== 'clean-exit') entry.deadSince ??= Date.now();
    });
    window.once('closed', () => this.outputLifecycle.delete(id));
  }

  noteShown(windowId: number): void {
    const entry = this.outputLifecycle.get(windowId);
    if (entry) entry.shownAt = Date.now();
    this.sweepAfter(REPLACEMENT_SETTLE_MS);
  }

  noteOutputsReconnected(): void {
    this.outputsReconnectedAt = Date.now();
    if (this.hasDeadOutputs()) this.sweepAfter(REPLACEMENT_SETTLE_MS);
  }

  private hasDeadOutputs(): boolean {
    return [...this.outputLifecycle.values()].some(({ deadSince }) => deadSince !== null);
  }

  private sweepAfter(delayMs: number): void {
    setTimeout(() => this.sweepDeadOutputWindows(), delayMs + TIMER_SLACK_MS).unref();
  }

  private sweepDeadOutputWindows(): void {
    const closing = selectDeadOutputWindowsToClose({
      outputs: [...this.outputLifecycle].map(([id, { deadSince, shownAt }]) => ({
        id,
        displayId: this.displayMap.getDisplay(id) ?? null,
        deadSince,
        shownAt,
      })),
      controlLoadedAt: this.controlLoadedAt,
      outputsReconnectedAt: this.outputsReconnectedAt,
      isQuitting: this.mainWindow.isDestroyed(),
      now: Date.now(),
    });

    for (const id of closing) {
      // Destroyed, not closed: a dead page has no unload to run.
      this.outputLifecycle.get(id)?.window.destroy();
      // Removed at once rather than left to the closed event, so that no later sweep can select
      // this id again.
      this.outputLifecycle.delete(id);
    }
    if (closing.length > 0) log.info('Closed output windows whose page died', { count: closing.length });
  }
}
