import { join } from 'node:path';
import type { Rectangle } from '../../windows';
import { CAPTURE_PROFILE_FOLDER } from '../system/paths';
import { Browser, type BrowserOptions, type PageTarget } from './Browser';
import { unawaited } from './DevToolsConnection';

/** Long enough for a window that has crashed to be replaced without a new launch. */
const LINGER_MS = 10_000;

/**
 * The headless browser of the windows that only paint. A browser has one compositor, and the screens must
 * never queue behind a capture for it. This one runs at a low priority, and only while it has a window.
 */
export class CaptureBrowser {
  readonly #options: BrowserOptions;
  #browser: Promise<Browser> | null = null;
  #windowCount = 0;
  #lingerTimer: NodeJS.Timeout | undefined;

  /** `options` are those of the browser that shows the windows. */
  constructor(options: BrowserOptions) {
    this.#options = {
      ...options,
      profilePath: join(options.profilePath, CAPTURE_PROFILE_FOLDER),
      switches: [...options.switches, '--headless', '--mute-audio'],
      isLowPriority: true,
    };
  }

  async openWindow(bounds: Rectangle): Promise<PageTarget> {
    clearTimeout(this.#lingerTimer);
    this.#windowCount += 1;

    try {
      this.#browser ??= this.#launch();
      const target = await (await this.#browser).openWindow(bounds);
      target.events.once('closed', () => this.#onWindowGone());
      return target;
    } catch (error) {
      this.#onWindowGone();
      throw error;
    }
  }

  async close(): Promise<void> {
    const browser = this.#browser;
    this.#browser = null;
    await (await browser)?.close();
  }

  #launch(): Promise<Browser> {
    const launched = Browser.launch(this.#options);
    const forget = () => {
      if (this.#browser === launched) this.#browser = null;
    };

    launched.then((browser) => browser.exited).then(forget, forget);
    return launched;
  }

  #onWindowGone(): void {
    this.#windowCount -= 1;
    if (this.#windowCount > 0) return;

    this.#lingerTimer = setTimeout(() => unawaited(this.close()), LINGER_MS);
  }
}
