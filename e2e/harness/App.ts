import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { globSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { createInterface } from 'node:readline';
import { pathToFileURL } from 'node:url';
import { clientSettings, trustSwitch } from '@devcloud/clientSettings';
import type { DevCloud } from '@devcloud/DevCloud';
import type { CloudLine } from '@devcloud/frame/CloudLine';
import type { Page } from '@playwright/test';
import { DIST, ROOT } from '../../scripts/build/project';
import { Desktop, debuggingAddress, isCaptureBrowserRunning } from './Desktop';
import { headlessSwitches, LAPTOP, type TestDisplay } from './displays';
import { PAST_THE_GUIDES } from './pastTheGuides';
import { Problems } from './problems';
import { TestHome } from './TestHome';
import { waitFor } from './waitFor';

const PROBE = pathToFileURL(join(import.meta.dirname, 'mainProbe.ts')).href;
const SCREENSHOTS = join(ROOT, '.cache', 'screenshots');
const CONNECTION_PREFIX = '[connection] ';
const START_TIMEOUT_MS = 60_000;

export interface LaunchOptions {
  /** The first is the primary one. Later launches keep them, and whatever was plugged in or out since. */
  displays?: TestDisplay[];
  args?: string[];
  env?: Record<string, string>;
}

function isAlive(pid: number): boolean {
  try {
    return process.kill(pid, 0);
  } catch {
    return false;
  }
}

/** The real, built program in a temporary home. Its data lasts from one launch to the next. */
export class App {
  readonly home = new TestHome();
  readonly dataFolder = this.home.dataFolder;
  readonly problems = new Problems();
  /** What the main process and the pages have printed, over every launch. */
  readonly log: string[] = [];
  /** Settles with the exit status (null after a signal) of the latest launch. */
  exitStatus: Promise<number | null> = Promise.resolve(null);
  /** Where the main process has connected to, this computer included, as `host:port`. */
  readonly connections: string[] = [];
  readonly #usedAddresses = new Set<string>();
  readonly #hasGuides: boolean;
  #displays: TestDisplay[];
  #cloud: { line: CloudLine; env: Record<string, string>; browserSwitch: string } | null = null;
  #desktop: Desktop | null = null;
  #page: Page | null = null;
  #address = '';
  #clockAheadMs = 0;
  #pid = 0;

  /** With `guides`, it welcomes its operator as it does a new one. Every other journey starts past that. */
  constructor(displays: TestDisplay[] = [LAPTOP], { guides = false } = {}) {
    this.#displays = displays;
    this.#hasGuides = guides;
  }

  /** The workspace of the current launch. */
  get page(): Page {
    if (!this.#page) throw new Error('The program has not been launched');
    return this.#page;
  }

  get desktop(): Desktop {
    if (!this.#desktop) throw new Error('The program has not been launched');
    return this.#desktop;
  }

  /** The main process's id. */
  get pid(): number {
    return this.#pid;
  }

  get isRunning(): boolean {
    return this.#pid !== 0 && isAlive(this.#pid);
  }

  /** Has every later launch find its services in this cloud. */
  async joinCloud(cloud: DevCloud): Promise<void> {
    if (this.isRunning) throw new Error('The program is running already: ask for `cloud` before `page`');

    const line = await cloud.openLine();
    const certificateFile = join(this.home.path, 'cloud.pem');
    writeFileSync(certificateFile, cloud.certificate.cert);
    this.#cloud = {
      line,
      env: { ...clientSettings(cloud, line), NODE_EXTRA_CA_CERTS: certificateFile },
      browserSwitch: trustSwitch(cloud.certificate),
    };
  }

  /** This computer's own way to the cloud. */
  get line(): CloudLine {
    if (!this.#cloud) throw new Error('This computer knows of no cloud');
    return this.#cloud.line;
  }

  /** Pulls this computer's network cable. */
  async goOffline(): Promise<void> {
    this.line.cut();
    this.home.isOffline = true;
    await this.#desktop?.setOffline(true);
  }

  async comeOnline(): Promise<void> {
    this.line.mend();
    this.home.isOffline = false;
    await this.#desktop?.setOffline(false);
  }

  /** Starts the program and answers the workspace once the splash has given way to it. */
  async launch(options?: LaunchOptions): Promise<Page> {
    await this.start(options);
    return this.workspace();
  }

  /** The first half of `launch`, for a journey that watches the start itself. */
  async start({ displays = this.#displays, ...options }: LaunchOptions = {}): Promise<void> {
    this.#displays = displays;

    const child = this.#spawn(options);
    this.#pid = child.pid ?? 0;
    this.exitStatus = once(child, 'exit').then(([status]) => status);
    await this.#connectToNewBrowser();
  }

  /** The second half of `launch`. */
  async workspace(): Promise<Page> {
    const { desktop } = this;
    const page = await waitFor('the workspace', () => {
      this.#assertRunning();
      return desktop.windows('/index.html')[0];
    });
    this.#page = page;

    await page.locator('#root > *').first().waitFor({ state: 'attached', timeout: START_TIMEOUT_MS });
    // On a loaded machine the splash gives up before the service has been opened.
    await page
      .locator('[data-app-root][aria-busy="true"]')
      .waitFor({ state: 'detached', timeout: START_TIMEOUT_MS });
    await waitFor('the splash to close', () => desktop.windows('splash.html').length === 0);
    return page;
  }

  /** Starts the program while it is running already, and waits for that second process to end. */
  async launchAgain(args: string[] = []): Promise<void> {
    await once(this.#spawn({ args }), 'exit');
  }

  /** Closes the main window as the operator does, agrees to end a presentation, and waits for the end. */
  async quit(): Promise<void> {
    await this.desktop.close(this.page);
    await waitFor('the program to quit', async () => {
      if (this.desktop.hasDialog()) await this.desktop.answer('Quit');
      return !this.isRunning;
    });
  }

  /** Ends the main process as `kill -9` does. */
  async kill(): Promise<void> {
    if (this.isRunning) process.kill(this.#pid, 'SIGKILL');
    await this.ended();
  }

  /** Waits until the main process and its browser are both gone. */
  async ended(): Promise<void> {
    await waitFor(
      'the program to end',
      () => !this.isRunning && !this.#desktop?.context.browser()?.isConnected(),
    );
  }

  /** Quits, unless the program has ended already, and launches it on the same data. */
  async relaunch(options?: LaunchOptions): Promise<Page> {
    if (this.isRunning) await this.quit();
    return this.launch(options);
  }

  /** Throws an uncaught "Injected fault" in the main process. */
  throwInMainProcess(): void {
    this.problems.expect(/Injected fault/);
    process.kill(this.#pid, 'SIGUSR2');
  }

  /** Moves the main process's clock, now and at later launches, as sleep would. A page's is Playwright's to move. */
  advanceClock(ms: number): void {
    this.#clockAheadMs += ms;
    this.home.clockAheadMs = this.#clockAheadMs;
    if (this.isRunning) process.kill(this.#pid, 'SIGIO');
  }

  /** What the main process holds once its garbage has been collected. */
  async mainProcessMemory(): Promise<NodeJS.MemoryUsage> {
    const linesBefore = this.log.length;
    process.kill(this.#pid, 'SIGWINCH');

    const line = await waitFor('the memory figures', () =>
      this.log.slice(linesBefore).find((line) => line.startsWith('[memory] ')),
    );
    return JSON.parse(line.slice('[memory] '.length));
  }

  /** Waits for the program to start itself again, and answers the new workspace. */
  async restarted(): Promise<Page> {
    await this.ended();
    const endedPid = this.#pid;

    this.#pid = await waitFor('the new process', () => {
      const pid = Number(this.log.findLast((line) => line.startsWith('[pid] '))?.slice('[pid] '.length));
      return pid !== endedPid && isAlive(pid) && pid;
    });
    await this.#connectToNewBrowser();
    return this.workspace();
  }

  /** Kills the process of the workspace and its outputs, and answers the workspace once it has been reloaded. */
  async crashPage(): Promise<Page> {
    const session = await this.desktop.context.newCDPSession(this.page);
    const crashed = this.page.waitForEvent('crash');
    session.send('Page.crash').catch(() => {});
    await crashed;

    // Playwright never again drives a page that it has seen crash.
    return this.reconnect();
  }

  /** Lets go of the running program and takes it up anew. Earlier pages and locators are of no more use. */
  async reconnect(): Promise<Page> {
    await this.desktop.disconnect();
    await this.#connect();
    return this.workspace();
  }

  outputs(): Page[] {
    return this.desktop.windows('output-shell.html');
  }

  /** The output window that fills this display, once there is one. */
  output({ label, x, y, width, height }: TestDisplay): Promise<Page> {
    const place = () => [screenX, screenY, innerWidth, innerHeight].join();

    return waitFor(`an output window on ${label}`, async () => {
      for (const output of this.outputs().reverse()) {
        if ((await output.evaluate(place).catch(() => '')) === [x, y, width, height].join()) return output;
      }
    });
  }

  async plugIn(display: TestDisplay): Promise<void> {
    await this.desktop.plugIn(display);
    this.#displays = [...this.#displays, display];
  }

  async unplug(display: TestDisplay): Promise<void> {
    await this.desktop.unplug(display);
    this.#displays = this.#displays.filter(({ label }) => label !== display.label);
  }

  /** Saves `.cache/screenshots/<name>.png`. */
  async screenshot(name: string, window = this.page): Promise<void> {
    await window.screenshot({ path: join(SCREENSHOTS, `${name}.png`), animations: 'disabled' });
  }

  async dispose(): Promise<void> {
    await this.kill();
    await waitFor("the oven's browser to end", () => !isCaptureBrowserRunning(this.dataFolder));
    this.home.remove();
  }

  #spawn({ args = [], env }: LaunchOptions) {
    const child = spawn(process.execPath, ['--import', PROBE, join(DIST, 'main-chromium.js'), ...args], {
      stdio: ['ignore', 'pipe', 'pipe'],
      env: {
        ...process.env,
        ...this.home.env,
        NODE_ENV: 'production',
        NODE_COMPILE_CACHE: join(ROOT, '.cache', 'compiled'),
        LOG_LEVEL: 'warn',
        ORVANE_BROWSER_SWITCHES: [...headlessSwitches(this.#displays), this.#cloud?.browserSwitch ?? ''].join(
          ' ',
        ),
        ...(!this.#hasGuides && { TEST_FIRST_SETTINGS: JSON.stringify(PAST_THE_GUIDES) }),
        ...this.#cloud?.env,
        ...env,
      },
    });

    for (const input of [child.stdout, child.stderr]) {
      createInterface({ input }).on('line', (line) => {
        if (line.startsWith(CONNECTION_PREFIX)) {
          this.connections.push(line.slice(CONNECTION_PREFIX.length));
          return;
        }
        this.log.push(line);
        this.problems.readMainLine(line);
      });
    }
    return child;
  }

  #assertRunning(): void {
    if (!this.isRunning) throw new Error(`The program ended while starting:\n${this.log.join('\n')}`);
  }

  async #connectToNewBrowser(): Promise<void> {
    this.#address = await waitFor('the browser', () => {
      this.#assertRunning();
      // The browser's profile moves to the temporary folder when the data folder is read-only.
      const folders = [this.dataFolder, ...globSync(join(this.home.path, 'orvane-temporary-*'))];
      return folders.map(debuggingAddress).find((address) => address && !this.#usedAddresses.has(address));
    });
    this.#usedAddresses.add(this.#address);
    await this.#connect();
  }

  async #connect(): Promise<void> {
    const desktop = await Desktop.connect(this.#address);
    this.#desktop = desktop;

    this.problems.watchPages(desktop.context);
    desktop.context.on('console', (message) => {
      if (['warning', 'error'].includes(message.type())) this.log.push(`[page] ${message.text()}`);
    });
  }
}
