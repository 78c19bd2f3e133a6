import type { ShellWindow } from '@shell/windows';

/** The projector level, which keeps an output above the macOS menu bar and Dock on its screen. */
export function elevateOutputWindow(window: ShellWindow): void {
  window.setAlwaysOnTop(true, 'pop-up-menu', 1);
}
