/*
 * Hands out the browser for a window: the main one, or a headless one shared by capture windows
 * and launched when the first of them asks.
 */
import { join } from 'node:path';
import type { WindowOptions } from '../../windows';
import { Browser, type BrowserOptions } from './Browser';

/** The browser that shows the windows and, on first need, a headless one for windows that only paint. */
export class BrowserPool {
  readonly main: Browser;
  readonly #options: BrowserOptions;
  #headless: Promise<Browser> | null = null;

  static async launch(options: BrowserOptions): Promise<BrowserPool> {
    return new BrowserPool(await Browser.launch(options), options);
  }

  private constructor(main: Browser, options: BrowserOptions) {
    this.main = main;
    this.#options = options;
  }

  async browserFor({ captureOnly }: WindowOptions): Promise<Browser> {
    // A main browser that is itself headless serves capture windows too, which saves a second
    // process.
    if (!captureOnly || this.main.isHeadless) return this.main;

    this.#headless ??= this.#launchHeadless();
    return this.#headless;
  }

  async close(): Promise<void> {
    await Promise.allSettled([this.main.close(), this.#headless?.then((browser) => browser.close())]);
  }

  #launchHeadless(): Promise<Browser> {
    const profilePath = join(this.#options.profilePath, 'capture');
    const launched = Browser.launch({
      ...this.#options,
      profilePath,
      switches: ['--headless', '--mute-audio'],
    });

    // Runs on exit and on a failed launch alike, so the next capture window starts a new browser
    // instead of getting a dead one.
    const forget = () => {
      this.#headless = null;
    };
    launched.then((browser) => browser.exited).then(forget, forget);
    return launched;
  }
}
