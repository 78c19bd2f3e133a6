import { isSameBounds } from '@shared/screens/arrangement';
import type { ShellDisplays } from '@shell/displays';
import type { Rectangle, ShellWindow } from '@shell/windows';
import { createLogger } from '../../utils/logger';
import { elevateOutputWindow } from './elevateOutputWindow';
import type { OutputWindowDisplayMap } from './outputWindowDisplayMap';
import { moveAcrossDisplays } from './placementChecks';

/** The time that the operating system gets to make its own move first. */
const SETTLE_MS = 150;
/** After so many moves in a row that came to nothing, the next ones take their time. */
const QUICK_ATTEMPTS = 3;
const SLOW_RETRY_MS = 5000;

const log = createLogger('OutputPlacement');

interface PlacementDependencies {
  displays: ShellDisplays;
  displayMap: OutputWindowDisplayMap;
  /** Called whenever the window is in place anew, so that it never flashes on the operator's screen. */
  show(): void;
}

/** Keeps an output window on its display: from its first moment, through changes of mode, and wherever it is moved to. */
export class OutputPlacement {
  private placedOn: Rectangle | undefined;
  private failures = 0;
  private timer: NodeJS.Timeout | undefined;

  constructor(
    private readonly window: ShellWindow,
    private readonly deps: PlacementDependencies,
  ) {
    this.after(SETTLE_MS, () => this.place());
    window.on('move', () => this.placedOn && this.followMove());
    window.on('minimize', () => this.placedOn && this.followMove());
    window.once('closed', () => clearTimeout(this.timer));
  }

  /** After a change of the displays. */
  followDisplay(): void {
    if (!this.hasPlace() && this.homeBounds()) this.after(SETTLE_MS, () => this.place());
  }

  /** The system moves windows too when the displays change, which must not call off a placement that is due. */
  private followMove(): void {
    if (this.hasPlace()) this.verifySoon();
    else this.followDisplay();
  }

  /** Whether it was placed, and its display has not changed or gone since. */
  private hasPlace(): boolean {
    return !this.deps.displayMap.isHidden(this.window.id) && isSameBounds(this.homeBounds(), this.placedOn);
  }

  private after(delayMs: number, step: () => void): void {
    clearTimeout(this.timer);
    this.timer = setTimeout(() => this.window.isDestroyed() || step(), delayMs);
  }

  private homeBounds(): Rectangle | undefined {
    const home = this.deps.displayMap.getDisplay(this.window.id);
    return this.deps.displays.getAllDisplays().find(({ id }) => id === home)?.bounds;
  }

  private place(): void {
    const bounds = this.homeBounds();
    if (this.deps.displayMap.getDisplay(this.window.id) === undefined) {
      // The page named no place, so it stays where the system has put it.
      elevateOutputWindow(this.window);
      this.deps.show();
      return;
    }
    if (!bounds) {
      // The page hears of a removal only once it has settled, and will close this window then.
      log.info('Output window not shown — its screen is gone');
      return;
    }

    this.placedOn = bounds;
    this.deps.displayMap.markShown(this.window.id);
    this.applyBounds(bounds);
    this.deps.show();
    this.verifySoon();
  }

  // The level comes last: on macOS, a window that is on top is tied to the Space it is in.
  private applyBounds(bounds: Rectangle): void {
    moveAcrossDisplays(this.window, bounds);
    elevateOutputWindow(this.window);
    log.info('Output window positioned', bounds);
  }

  private verifySoon(): void {
    this.after(this.failures < QUICK_ATTEMPTS ? SETTLE_MS : SLOW_RETRY_MS, () => this.verify());
  }

  private verify(): void {
    const { displays, displayMap } = this.deps;
    const bounds = this.homeBounds();
    if (!bounds || displayMap.isHidden(this.window.id)) return;

    const home = displayMap.getDisplay(this.window.id);
    const actual = displays.getDisplayMatching(this.window.getBounds()).id;
    if (actual === home) {
      log.info('Output window verified on display', { displayId: actual });
      // "Show desktop" takes in every screen, and the operator has no button that would bring this window back.
      if (this.window.isMinimized()) this.deps.show();
      this.window.showOnAllWorkspaces();
      this.after(SLOW_RETRY_MS, () => {
        this.failures = 0;
      });
      return;
    }

    this.failures += 1;
    const level = this.failures === QUICK_ATTEMPTS ? 'error' : 'warn';
    log[level](
      `Output window is on display ${actual}, expected ${home} — putting it back (${this.failures})`,
    );
    this.applyBounds(bounds);
    this.verifySoon();
  }
}
