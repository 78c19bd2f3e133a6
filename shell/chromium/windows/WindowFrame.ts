import { isDeepStrictEqual } from 'node:util';
import type { Protocol } from 'devtools-protocol';
import type { ShellDisplays } from '../../displays';
import type { Rectangle, WindowOptions } from '../../windows';
import type { PageTarget } from '../browser/Browser';

export interface Placement {
  /** Where the window is when it is neither maximised nor minimised. */
  normalBounds: Rectangle;
  state: 'normal' | 'maximized' | 'minimized';
}

/** The highest title bar of the usual desktops. */
const TITLE_BAR_HEIGHT = 40;

/** The desktop draws a title bar above a window's bounds, where it must not lie beyond the screen's edge. */
export function belowTitleBar(bounds: Rectangle, workArea: Rectangle): Rectangle {
  const lacking = Math.max(0, workArea.y + TITLE_BAR_HEIGHT - bounds.y);
  return { ...bounds, y: bounds.y + lacking, height: bounds.height - lacking };
}

/** Moves a browser window to a placement, and reads back where the user has put it since. */
export class WindowFrame {
  readonly #target: PageTarget;
  readonly #options: WindowOptions;
  readonly #displays: ShellDisplays;
  #windowId = 0;
  #wasPlaced = false;
  /** A headless window has a toolbar that nobody sees. It is no part of the bounds. */
  #toolbarHeight = 0;

  constructor(target: PageTarget, options: WindowOptions, displays: ShellDisplays) {
    this.#target = target;
    this.#options = options;
    this.#displays = displays;
  }

  async read(): Promise<{ bounds: Rectangle; state: Protocol.Browser.WindowState }> {
    const { browser, id: targetId } = this.#target;
    const { windowId, bounds } = await browser.session.send('Browser.getWindowForTarget', { targetId });
    this.#windowId = windowId;

    const { left: x = 0, top: y = 0, width = 0, height = 0, windowState: state = 'normal' } = bounds;
    const toolbar = state === 'fullscreen' ? 0 : this.#toolbarHeight;
    return { bounds: { x, y, width, height: height - toolbar }, state };
  }

  async apply({ normalBounds: wantedBounds, state }: Placement): Promise<void> {
    const current = await this.read();
    const normalBounds = this.#hasTitleBar()
      ? belowTitleBar(wantedBounds, this.#displays.getDisplayMatching(wantedBounds).workArea)
      : wantedBounds;
    const wanted = state === 'normal' && this.#fillsDisplay(normalBounds) ? 'fullscreen' : state;
    const isThere = current.state === wanted && isDeepStrictEqual(current.bounds, normalBounds);
    if (isThere && this.#wasPlaced) return;
    this.#wasPlaced = true;

    // The browser moves only a normal window, and changes between other states only by way of that one.
    if (current.state !== 'normal') await this.#set({ windowState: 'normal' });
    await this.#place(normalBounds);
    if (wanted !== 'normal') await this.#set({ windowState: wanted });
  }

  #hasTitleBar(): boolean {
    return !this.#target.browser.isHeadless && this.#options.frame !== false;
  }

  /** A browser window cannot lose its frame, except by going full screen. */
  #fillsDisplay(bounds: Rectangle): boolean {
    if (this.#options.frame !== false) return false;
    return this.#displays.getAllDisplays().some((display) => isDeepStrictEqual(display.bounds, bounds));
  }

  async #place({ x: left, y: top, width, height }: Rectangle): Promise<void> {
    const { browser } = this.#target;
    await this.#set({ left, top, width, height: height + this.#toolbarHeight });

    if (browser.isHeadless || this.#options.useContentSize || this.#options.frame === false) {
      await browser.session.send('Browser.setContentsSize', { windowId: this.#windowId, width, height });
    }
    if (browser.isHeadless) this.#toolbarHeight += (await this.read()).bounds.height - height;
  }

  async #set(bounds: Protocol.Browser.Bounds): Promise<void> {
    await this.#target.browser.session.send('Browser.setWindowBounds', { windowId: this.#windowId, bounds });
  }
}
