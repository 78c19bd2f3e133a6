import { existsSync, readFileSync, readlinkSync } from 'node:fs';
import { join } from 'node:path';
import {
  type Browser,
  type BrowserContext,
  type CDPSession,
  chromium,
  type Locator,
  type Page,
} from '@playwright/test';
import { DIALOG_PAGE_URL } from '@shell/chromium/server/addresses';
import { CAPTURE_PROFILE_FOLDER, PROFILE_FOLDER } from '@shell/chromium/system/paths';
import type { TestDisplay } from './displays';
import { waitFor } from './waitFor';

const ACTION_TIMEOUT_MS = 20_000;

/** The address at which the browser of the program with this data folder, or its last one, takes a test. */
export function debuggingAddress(dataFolder: string): string | undefined {
  return addressOfProfile(join(dataFolder, PROFILE_FOLDER));
}

/** The same for its second browser, in which the oven runs. */
export function captureDebuggingAddress(dataFolder: string): string | undefined {
  return addressOfProfile(join(dataFolder, PROFILE_FOLDER, CAPTURE_PROFILE_FOLDER));
}

/** That browser is only told to end by the program's own end, and writes to its profile until it has. */
export function isCaptureBrowserRunning(dataFolder: string): boolean {
  try {
    const holder = readlinkSync(join(dataFolder, PROFILE_FOLDER, CAPTURE_PROFILE_FOLDER, 'SingletonLock'));
    return process.kill(Number(holder.split('-').at(-1)), 0);
  } catch {
    return false;
  }
}

function addressOfProfile(profile: string): string | undefined {
  const file = join(profile, 'DevToolsActivePort');
  const [, port, path] = /^(\d+)\n(\S+)/.exec(existsSync(file) ? readFileSync(file, 'utf8') : '') ?? [];
  return port && `ws://127.0.0.1:${port}${path}`;
}

/** What a person at the computer can do outside any page: windows, dialogs, cables and files. */
export class Desktop {
  readonly context: BrowserContext;
  readonly #browser: Browser;
  /** The browser forgets the network's state with the session that set it. */
  readonly #networkSessions = new Map<Page, CDPSession>();

  static async connect(address: string): Promise<Desktop> {
    return new Desktop(await chromium.connectOverCDP(address, { noDefaults: true, isLocal: true }));
  }

  private constructor(browser: Browser) {
    const [context] = browser.contexts();
    if (!context) throw new Error('The browser has no profile');

    this.#browser = browser;
    this.context = context;
    context.setDefaultTimeout(ACTION_TIMEOUT_MS);
    // The shell answers "leave this page?" itself. Without a listener, Playwright would answer first.
    context.on('dialog', () => {});
  }

  disconnect(): Promise<void> {
    return this.#browser.close();
  }

  /** The open windows whose address contains this text, oldest first. */
  windows(urlPart: string): Page[] {
    return this.context.pages().filter((page) => page.url().includes(urlPart));
  }

  window(urlPart: string): Promise<Page> {
    return waitFor(`a window on ${urlPart}`, () => this.windows(urlPart).at(-1));
  }

  /** Presses the window's own close button. */
  async close(window: Page): Promise<void> {
    await window.close({ runBeforeUnload: true });
  }

  /** Drags a window to another place. */
  async moveWindow(window: Page, bounds: { left: number; top: number }): Promise<void> {
    const session = await this.context.newCDPSession(window);
    const { windowId } = await session.send('Browser.getWindowForTarget');
    await session.send('Browser.setWindowBounds', { windowId, bounds });
    await session.detach();
  }

  async plugIn({
    x,
    y,
    width,
    height,
    label,
    internal = false,
    scaleFactor = 1,
  }: TestDisplay): Promise<void> {
    const session = await this.#browser.newBrowserCDPSession();
    await session.send('Emulation.addScreen', {
      left: x,
      top: y,
      width: width * scaleFactor,
      height: height * scaleFactor,
      label,
      isInternal: internal,
      devicePixelRatio: scaleFactor,
    });
  }

  async unplug({ label }: TestDisplay): Promise<void> {
    const { session, screenId } = await this.#screen(label);
    await session.send('Emulation.removeScreen', { screenId });
  }

  /** Has a display go on in another size, as a television may after sleep. */
  async changeMode({ label, width, height }: TestDisplay): Promise<void> {
    const { session, screenId } = await this.#screen(label);
    await session.send('Emulation.updateScreen', { screenId, width, height });
  }

  async #screen(label: string) {
    const session = await this.#browser.newBrowserCDPSession();
    const { screenInfos } = await session.send('Emulation.getScreenInfos');
    const screen = screenInfos.find((candidate) => candidate.label === label);
    if (!screen) throw new Error(`No display named ${label} is plugged in`);
    return { session, screenId: screen.id };
  }

  /** What the pages that are open now are told of the network. Nothing is held back by it. */
  async setOffline(offline: boolean): Promise<void> {
    for (const page of this.context.pages()) {
      const session = this.#networkSessions.get(page) ?? (await this.context.newCDPSession(page));
      this.#networkSessions.set(page, session);
      await session.send('Network.overrideNetworkState', {
        offline,
        latency: 0,
        downloadThroughput: -1,
        uploadThroughput: -1,
      });
    }
  }

  /** The open question box or file picker. */
  dialog(): Promise<Page> {
    return this.window(DIALOG_PAGE_URL);
  }

  hasDialog(): boolean {
    return this.windows(DIALOG_PAGE_URL).length > 0;
  }

  /** Presses a button of the open question box, or "Cancel" in a picker. */
  async answer(button: string): Promise<void> {
    const dialog = await this.dialog();
    await closesIt(dialog, dialog.getByRole('button', { name: button, exact: true }).click());
  }

  /** Chooses files or a folder, or names the file to save, in the open picker. */
  async pick(...paths: string[]): Promise<void> {
    const dialog = await this.dialog();
    const name = dialog.getByRole('textbox', { name: 'Name' });
    await name.fill(paths.map((path) => `"${path}"`).join(' '));
    await closesIt(dialog, name.press('Enter'));
  }

  /** Drags files from the file manager and lets them go over the middle of `target`. */
  async dropFiles(target: Locator, files: string[]): Promise<void> {
    await target.scrollIntoViewIfNeeded();
    const box = await target.boundingBox();
    if (!box) throw new Error('The place to drop on is not visible');

    const session = await this.context.newCDPSession(target.page());
    const point = { x: box.x + box.width / 2, y: box.y + box.height / 2 };
    const data = { items: [], files, dragOperationsMask: 1 };

    for (const type of ['dragEnter', 'dragOver', 'dragOver', 'drop'] as const) {
      await session.send('Input.dispatchDragEvent', { type, ...point, data });
      if (type !== 'drop') await target.page().evaluate(() => new Promise(requestAnimationFrame));
    }
  }
}

/** The window can be gone before the action that closed it has been acknowledged. */
async function closesIt(dialog: Page, action: Promise<void>): Promise<void> {
  await action.catch((error) => {
    if (!/closed/.test(String(error))) throw error;
  });
  await waitFor('the dialog to close', () => dialog.isClosed());
}
