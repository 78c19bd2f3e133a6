/*
 * Reloads the main window's page after a crash and kills it after a long hang, so that both end in
 * the same reload path. `watchForHangs` must be attached to a page first; its kill makes the
 * page's process go, which `onPageGone` then handles. Both decisions look at the shared `reloads`
 * times, and hangs have a second list of their own. After a reload, the new page can fetch the
 * reason once through `consumeRecovery`.
 */
import type { RendererRecovery } from '@shared/bridge/app';
import type { PageGoneDetails, ShellWebContents } from '@shell/windows';
import { fileLogger as log } from '../../utils/fileLogger';
import { osNotify } from '../../utils/osNotify';
import { attempt, type CrashContext } from './crashContext';
import {
  decideHangRecovery,
  decideRendererGone,
  HANG_GRACE_MS,
  isRecoverableCrash,
  pruneReloads,
} from './crashRecoveryDecision';

/** Brings the workspace back when its page dies or hangs, within budgets that end a page that always does. */
export class PageRecovery {
  /**
   * Times in milliseconds of the reload attempts, failed ones included; pruned at each death of
   * the main page before the decision.
   */
  private reloads: number[] = [];
  private readonly hangRestarts: number[] = [];
  /**
   * True from the reload call until the page has loaded or failed to load; the hang decision takes
   * it into account.
   */
  private reloadInFlight = false;
  private pendingRecovery: RendererRecovery | null = null;

  constructor(private readonly context: CrashContext) {}

  /**
   * Reading clears it, so a page loaded again later is not told of the same crash twice.
   */
  consumeRecovery(): RendererRecovery | null {
    const recovery = this.pendingRecovery;
    this.pendingRecovery = null;
    return recovery;
  }

  onPageGone(page: ShellWebContents, { reason, exitCode }: PageGoneDetails): void {
    if (!isRecoverableCrash(reason)) return;

    const now = Date.now();
    const url = loggableAddress(page);
    const isOutput = url.includes('output-shell.html');
    log.error('🚨 Renderer process gone', { reason, exitCode, url, isOutput, timestamp: now });

    // An output dies together with the workspace, whose reload opens it again.
    if (!this.isMainPage(page)) return;

    this.reloads = pruneReloads(this.reloads, now);
    const isQuitting = this.context.isQuitting();
    const action = decideRendererGone({ reason, isQuitting, recentReloads: this.reloads, now });

    // Any other answer leaves the dead page as it is.
    if (action === 'reload') this.reload(page, reason, now);
    if (action === 'give-up') this.giveUp();
  }

  watchForHangs(page: ShellWebContents): void {
    let graceTimer: NodeJS.Timeout | undefined;
    let wasWaitedOut = false;

    function forgetHang(): void {
      clearTimeout(graceTimer);
      graceTimer = undefined;
      wasWaitedOut = false;
    }

    page.on('unresponsive', () => {
      log.error('⚠️ Renderer unresponsive (window hung)', {
        url: loggableAddress(page),
        timestamp: Date.now(),
      });

      // Repeated `unresponsive` events keep the first timer, so the grace period runs from the
      // start of the hang and is not extended.
      graceTimer ??= setTimeout(() => {
        graceTimer = undefined;
        // Checked when the timer fires, since the main window may have gone or changed during the
        // grace period.
        if (this.isMainPage(page)) wasWaitedOut = this.endLongHang(page) === 'wait';
      }, HANG_GRACE_MS);
    });

    page.on('responsive', () => {
      log.info('Renderer responsive again');
      // Only a hang that was left to run its course earns a notice. This must be read before
      // `forgetHang` resets it.
      if (wasWaitedOut) {
        this.context.sendContainedNotice(this.context.isPresenting() ? 'screens-live' : 'restart-needed');
      }
      forgetHang();
    });

    page.on('render-process-gone', forgetHang);
    page.on('did-finish-load', forgetHang);
    page.on('destroyed', forgetHang);
  }

  /** Killing the page hands it to `onPageGone`, and so to the same reload cap. */
  private endLongHang(page: ShellWebContents) {
    const now = Date.now();
    const action = decideHangRecovery({
      isQuitting: this.context.isQuitting(),
      reloadInFlight: this.reloadInFlight,
      recentReloads: this.reloads,
      recentHangRestarts: this.hangRestarts,
      now,
    });

    if (action === 'wait') {
      log.warn('Control window still hung; not restarting it', { action });
    } else {
      // Noted before the kill, so an attempt that throws counts against the hang budget too.
      this.hangRestarts.push(now);
      log.error('Control window hung too long; restarting its display', { graceMs: HANG_GRACE_MS });
      attempt('Could not restart the hung display', () => page.forcefullyCrashRenderer());
    }
    return action;
  }

  private reload(page: ShellWebContents, reason: string, now: number): void {
    this.reloads.push(now);
    this.reloadInFlight = true;
    log.error('Reloading control window to recover from renderer crash', {
      reason,
      attempt: this.reloads.length,
    });

    // Either load event ends the wait and removes both listeners, so reloads don't leave listeners
    // behind on the page.
    const settle = () => {
      this.reloadInFlight = false;
      for (const stop of watches) stop();
    };
    // Subscribed before `reload()` is called, so that neither event can be missed and `watches` is
    // filled by the time `settle` reads it.
    const watches = [page.on('did-finish-load', settle), page.on('did-fail-load', settle)];

    // Recorded as soon as the call succeeds, because the new page asks for it while loading. If
    // the call throws, no load event will follow, so `settle` runs by hand.
    if (attempt('Renderer crash reload failed', () => page.reload())) {
      this.pendingRecovery = { kind: 'recovered', reason, at: now };
    } else {
      settle();
    }
  }

  private giveUp(): void {
    log.error('Renderer crash reload cap reached — leaving window for manual restart', {
      reloadsInWindow: this.reloads.length,
    });

    osNotify(this.context.shell, {
      title: 'Orvane needs a restart',
      body: "The display had a problem we couldn't fix on its own. Please close Orvane and open it again.",
      silent: true,
      force: true,
    });
  }

  private isMainPage(page: ShellWebContents): boolean {
    // With no main window the left side is undefined, so no page matches.
    return this.context.getMainWindow()?.webContents === page;
  }
}

/** Without query and fragment, which on a sign-in page carry credentials. */
function loggableAddress(page: ShellWebContents): string {
  try {
    // Cuts at the first `?` or `#`: `handler?a=1#b` becomes `handler`. The `s` flag lets the cut
    // run past line breaks.
    return page.getURL().replace(/[?#].*/s, '');
  } catch {
    return '';
  }
}
