/*
 * Sets the pixel density of output windows from a quality level, taking the level of the display a
 * window is on and otherwise the default. Setting a level stores it and applies it to the open
 * windows concerned, while applyToWindow picks up the stored levels for a window placed later.
 * Windows are found afresh through the shell on each change, so no list of them has to be kept up
 * to date.
 */
import type { RenderQualityLevel } from '@shared/screens/renderQuality';
import { errorFields } from '@shared/utils/errorName';
import type { Shell } from '@shell/shell';
import type { ShellWindow } from '@shell/windows';
import { createLogger } from '../../utils/logger';
import { computeBackingResolution, computeDeviceScaleFactor } from './renderScale';

const OUTPUT_SHELL_MARKER = 'output-shell.html';

const log = createLogger('OutputRenderQuality');

type DisplayResolver = (windowId: number) => number | undefined;

/**
 * Recognises an output by its page's address. One whose address cannot be read counts as no
 * output, so that a single failing window does not break the listing.
 */
function isOutputWindow(window: ShellWindow): boolean {
  try {
    return !window.isDestroyed() && window.webContents.getURL().includes(OUTPUT_SHELL_MARKER);
  } catch {
    log.debug('Could not read window URL while enumerating outputs');
    return false;
  }
}

/** Carries out the page's quality levels by lowering the density of the output windows' pixels. */
export class OutputRenderQualityController {
  private readonly levelByDisplay = new Map<number, RenderQualityLevel>();
  private defaultLevel: RenderQualityLevel = 'full';
  /**
   * Optional, since it is bound after construction; until then a window with unreadable bounds
   * falls back to the default level.
   */
  private resolveWindowDisplay: DisplayResolver | undefined;

  constructor(private readonly shell: Pick<Shell, 'windows' | 'displays'>) {}

  bindWindowDisplayResolver(resolve: DisplayResolver): void {
    this.resolveWindowDisplay = resolve;
  }

  /** For the windows on displays that have no level of their own. */
  setDefaultLevel(level: RenderQualityLevel): void {
    this.defaultLevel = level;

    const windows = this.outputWindows();
    // Windows on a display with its own level are left alone, or the new default would overwrite
    // it.
    const followers = windows.filter((window) => !this.ownLevelOf(window));
    for (const window of followers) this.applyToWebContents(window, level);
    log.info('Output render default quality set', {
      level,
      windows: windows.length,
      applied: followers.length,
    });
  }

  setDisplayLevel(displayId: number, level: RenderQualityLevel): void {
    // Stored even if no output is on that display yet, so that one placed there later gets it
    // through applyToWindow.
    this.levelByDisplay.set(displayId, level);

    const windows = this.outputWindows().filter((window) => this.displayIdOf(window) === displayId);
    for (const window of windows) this.applyToWebContents(window, level);
    log.info('Output render quality set for display', { displayId, level, applied: windows.length });
  }

  /** Its id may be given to another screen. */
  forgetDisplay(displayId: number): void {
    if (this.levelByDisplay.delete(displayId)) {
      log.info('Dropped render-quality entry for removed display', { displayId });
    }
  }

  /** For a new output window, once it is on its display. */
  applyToWindow(window: ShellWindow): void {
    if (!window.isDestroyed()) this.applyToWebContents(window, this.ownLevelOf(window) ?? this.defaultLevel);
  }

  private applyToWebContents(window: ShellWindow, level: RenderQualityLevel): void {
    // Errors end here, so that one failing window does not keep the loops above from reaching the
    // rest.
    try {
      const bounds = window.getBounds();
      const { scaleFactor } = this.shell.displays.getDisplayMatching(bounds);
      const native = scaleFactor > 0 ? scaleFactor : 1;
      const factor = computeDeviceScaleFactor(level, bounds.height, native);

      // The factor replaces the display's own scale rather than multiplying it: the tests expect
      // '1080p' to give 1 on a screen of scale 2. Where there is nothing to lower it is null, and
      // the log reports the native scale.
      window.webContents.setDeviceScaleFactor(factor);
      log.info('Output render quality applied', {
        level,
        scaleFactor: factor ?? native,
        ...computeBackingResolution(level, bounds.width, bounds.height, native),
      });
    } catch (error) {
      log.error('Failed to apply device emulation to output window', { level, ...errorFields(error) });
    }
  }

  private ownLevelOf(window: ShellWindow): RenderQualityLevel | undefined {
    const displayId = this.displayIdOf(window);
    return displayId === undefined ? undefined : this.levelByDisplay.get(displayId);
  }

  /**
   * Goes by where the window is now, not by the display it was meant for; the bound resolver is
   * asked only when the bounds cannot be read or matched.
   */
  private displayIdOf(window: ShellWindow): number | undefined {
    try {
      return this.shell.displays.getDisplayMatching(window.getBounds()).id;
    } catch {
      log.debug('Could not resolve display from window bounds');
      return this.resolveWindowDisplay?.(window.id);
    }
  }

  private outputWindows(): ShellWindow[] {
    return this.shell.windows.getAll().filter(isOutputWindow);
  }
}
