/*
 * Minimizes, maximizes, restores and closes the main window on request. The window is looked up
 * afresh for each call, and when there is none the action is skipped without an error.
 */
import { windowControlsChannels as channels } from '@shared/bridge/window';
import type { ShellWindow } from '@shell/windows';
import { BaseHandler } from '../BaseHandler';

/** Backs the title-bar buttons that the page draws where the window has no native ones. */
export class WindowControlsHandler extends BaseHandler {
  protected override readonly options = {
    mainWindowOnly: true,
    refusal: 'Unauthorized window control request',
  };

  constructor(private readonly getMainWindow: () => ShellWindow | null) {
    super();
  }

  getName() {
    return 'WindowControlsHandler';
  }

  getHandlers() {
    return [
      this.handle(channels.minimize, () => {
        this.getMainWindow()?.minimize();
        return { ok: true };
      }),
      this.handle(channels.toggleMaximize, () => {
        // The state is read once to choose the direction and again for the reply, so the page gets
        // what the window reports after the call.
        if (this.isMaximized()) this.getMainWindow()?.unmaximize();
        else this.getMainWindow()?.maximize();
        return { ok: true, maximized: this.isMaximized() };
      }),
      this.handle(channels.close, () => {
        this.getMainWindow()?.close();
        return { ok: true };
      }),
      this.handle(channels.isMaximized, () => this.isMaximized()),
    ];
  }

  private isMaximized(): boolean {
    // A missing window counts as not maximized.
    return this.getMainWindow()?.isMaximized() ?? false;
  }
}
