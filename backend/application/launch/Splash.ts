/*
 * Draws the splash, keeps it informed and finally fades it into the main window. `open` creates
 * the window and tells the caller when heavy work may begin. Progress and update notices are both
 * stored and pushed, because the page may still be loading and gets the latest of each once it has
 * loaded. `fadeInto` or `close` ends the splash, and failures on the way are logged rather than
 * thrown.
 */
import { lifecycleChannels, type SplashProgress, type SplashUpdate } from '@shared/bridge/app';
import { errorFields } from '@shared/utils/errorName';
import type { Shell } from '@shell/shell';
import type { ShellWindow } from '@shell/windows';
import { ThemeHandler } from '../../ipc/handlers/ThemeHandler';
import { pushTo } from '../../ipc/pushTo';
import { getAppPaths } from '../../utils/appPaths';
import { markBoot } from '../../utils/bootTiming';
import { fileLogger as log } from '../../utils/fileLogger';
import { createBridgedWebPreferences, getPagePath } from '../../windows/mainWindowLoader';

const SIZE = { width: 400, height: 300 };
/**
 * The longest that `open` waits for the splash to show.
 */
const SPLASH_PAINT_WAIT_MS = 800;
/**
 * A short pause after `show`, which gives the first frame time to be drawn.
 */
const SPLASH_SETTLE_MS = 32;
/**
 * 12 steps of 16 ms make a fade of about 192 ms.
 */
const CROSSFADE_STEPS = 12;
const CROSSFADE_STEP_MS = 16;

/** The small window that answers the double-click. When it cannot be made, the launch goes on without it. */
export class Splash {
  private window: ShellWindow | null = null;
  private progress: SplashProgress | undefined;
  private update: SplashUpdate | undefined;

  constructor(private readonly shell: Shell) {}

  /** Resolves once the heavy work of start-up can no longer hold back the splash's first frame. */
  open(): Promise<void> {
    // Never rejects. Several events may call `resolve`, and the first one counts.
    return new Promise((resolve) => {
      try {
        const window = this.createWindow();
        this.window = window;
        if (this.shell.isBrowserApart) return resolve();

        setTimeout(resolve, SPLASH_PAINT_WAIT_MS);
        window.once('show', () => setTimeout(resolve, SPLASH_SETTLE_MS));
        // A splash closed early ends the wait at once.
        window.once('closed', resolve);
      } catch (error) {
        log.warn('Splash screen creation failed (continuing without splash):', errorFields(error));
        resolve();
      }
    });
  }

  showProgress(percent: number, message: string): void {
    log.info('Start-up progress', { percent, message });
    this.progress = { percent, message };
    pushTo(this.window, lifecycleChannels.onSplashProgress, this.progress);
  }

  showUpdate(update: SplashUpdate): void {
    this.update = update;
    pushTo(this.window, lifecycleChannels.onSplashUpdate, update);
  }

  close(): void {
    if (this.window && !this.window.isDestroyed()) this.window.destroy();
    this.window = null;
  }

  /** Shows the main window. Whatever goes wrong on the way, it ends fully opaque and the splash is gone. */
  fadeInto(mainWindow: ShellWindow): void {
    if (this.shell.missingCapabilities.has('windowOpacity')) {
      mainWindow.show();
      this.close();
      return;
    }

    // Made transparent before it is shown, or it would flash up at full strength ahead of the
    // fade.
    mainWindow.setOpacity(0);
    mainWindow.show();

    let step = 0;
    const timer = setInterval(() => {
      step += 1;
      // Steps 1 to 11 set 1/12 to 11/12. The twelfth, or any step that fails, falls through to the
      // end below.
      if (step < CROSSFADE_STEPS && this.fadeStep(mainWindow, step / CROSSFADE_STEPS)) return;

      clearInterval(timer);
      this.fadeStep(mainWindow, 1);
      this.close();
    }, CROSSFADE_STEP_MS);
  }

  /**
   * Answers false when the main window is gone or refuses the opacity, which ends the fade early.
   */
  private fadeStep(mainWindow: ShellWindow, opacity: number): boolean {
    if (mainWindow.isDestroyed()) return false;

    try {
      mainWindow.setOpacity(opacity);
      // The two always add up to 1: at step 3 the main window has 0.25 and the splash 0.75.
      if (this.window && !this.window.isDestroyed()) this.window.setOpacity(1 - opacity);
      return true;
    } catch (error) {
      log.warn('Splash crossfade failed:', errorFields(error));
      return false;
    }
  }

  private createWindow(): ShellWindow {
    const { app, displays, windows } = this.shell;
    const { workArea } = displays.getPrimaryDisplay();
    const theme = ThemeHandler.readSavedTheme(getAppPaths().userData);

    // On a work area 1920 wide that starts at x = 0, the left edge is (1920 - 400) / 2 = 760. The
    // area's own origin is added because a taskbar or dock can shift it.
    const window = windows.create({
      ...SIZE,
      // The shell's own centring is unreliable with several displays.
      x: workArea.x + Math.round((workArea.width - SIZE.width) / 2),
      y: workArea.y + Math.round((workArea.height - SIZE.height) / 2),
      show: false,
      frame: false,
      resizable: false,
      alwaysOnTop: true,
      skipTaskbar: true,
      hasShadow: true,
      roundedCorners: true,
      backgroundColor: theme === 'light' ? '#faf7f2' : '#1a1a1a',
      webPreferences: createBridgedWebPreferences(app),
    });

    // Shown only once the page can be drawn, so that no empty frame appears.
    window.once('ready-to-show', () => {
      if (window.isDestroyed()) return;

      window.show();
      markBoot('splashVisible');
    });

    // What was pushed while the page was loading reached nobody.
    window.webContents.once('did-finish-load', () => {
      if (this.progress) pushTo(window, lifecycleChannels.onSplashProgress, this.progress);
      if (this.update) pushTo(window, lifecycleChannels.onSplashUpdate, this.update);
    });

    window
      .loadFile(getPagePath(app, 'splash.html'), theme && { query: { theme } })
      .catch((error: unknown) => {
        // After `close` the field is null, and a load cut short by that is no reason for a
        // warning.
        if (this.window) log.warn('The splash page failed to load', errorFields(error));
      });
    return window;
  }
}
