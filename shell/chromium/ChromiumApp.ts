/*
 * Runs the shell's app on a Chromium browser that it starts as a separate process. The setters
 * only gather settings; the first call that needs a browser starts the loopback server and the
 * main browser, and later callers share that one promise, as the windows do. The data folder and
 * the switches must therefore be settled before `whenReady` or the first window. Ending runs the
 * other way: windows, then browsers, then this process.
 */
import { spawn } from 'node:child_process';
import { join } from 'node:path';
import type { AppEvents, GpuFeatureStatus, PathName, ProcessMetric, ShellApp } from '../app';
import { DisplayList } from '../common/DisplayList';
import { Emitter, wasPrevented } from '../common/Emitter';
import { MessageRouter } from '../common/MessageRouter';
import { RELEASING_LEVELS } from '../common/memoryPressure';
import { Browser } from './browser/Browser';
import { CaptureBrowser } from './browser/CaptureBrowser';
import { unawaited } from './browser/DevToolsConnection';
import type { PageSource } from './server/addresses';
import { startLoopbackServer } from './server/loopbackServer';
import { ParcelOffice } from './server/Parcels';
import { createRoute } from './server/routes';
import { SchemeHandlers } from './server/SchemeHandlers';
import { watchDisplays } from './system/displays';
import { defaultPaths, PROFILE_FOLDER } from './system/paths';
import { takeInstanceLock } from './system/singleInstance';
import { writableOrTemporary } from './system/writableFolder';
import { WindowList } from './windows/WindowList';

const DEFAULT_HANG_DELAY_MS = 15_000;

export interface ChromiumHostOptions {
  /** The built program's folder. */
  appPath: string;
  version: string;
  /** Makes this a development run, whose pages come from that server. */
  devServerOrigin?: string;
  /** Further switches for the browser. */
  switches?: string[];
  hangDelayMs?: number;
  /** Called once the browser's process has begun its start, which leaves this one idle. */
  onBrowserStarting?(): void;
}

/**
 * `main` is already running when this exists. `capture` starts its own process only when a window
 * is opened in it.
 */
interface Browsers {
  main: Browser;
  capture: CaptureBrowser;
}

/** The life of the process and of its browsers. */
export class ChromiumApp extends Emitter<AppEvents> implements ShellApp {
  readonly isPackaged: boolean;
  /** No installer carries this host. */
  readonly isInstalled = false;
  readonly router = new MessageRouter();
  readonly displays = new DisplayList();
  readonly schemeHandlers = new SchemeHandlers();
  readonly windows: WindowList;
  readonly #options: ChromiumHostOptions;
  readonly #pages: PageSource;
  readonly #parcels = new ParcelOffice();
  readonly #paths = defaultPaths();
  readonly #switches: string[];
  /**
   * Null until something first needs a browser, which also tells `quit` that there is none to
   * close.
   */
  #browsers: Promise<Browsers> | null = null;
  #gpuFeatures: Partial<Record<string, string>> = {};
  #relaunchArgs: string[] | null = null;
  /**
   * Once true, a second `quit` does nothing and the browser's exit no longer counts as a crash.
   */
  #isEnding = false;

  constructor(options: ChromiumHostOptions) {
    super();
    const { appPath, devServerOrigin, switches = [], hangDelayMs = DEFAULT_HANG_DELAY_MS } = options;
    this.isPackaged = !devServerOrigin;
    this.#options = options;
    this.#pages = { folder: join(appPath, 'renderer-dist'), devServerOrigin };
    // A copy, because `appendCommandLineSwitch` pushes to it and the caller's array must stay as
    // it was.
    this.#switches = [...switches];

    this.windows = new WindowList(
      {
        pages: this.#pages,
        parcels: this.#parcels,
        schemeHandlers: this.schemeHandlers,
        displays: this.displays,
        router: this.router,
        hangDelayMs,
        // Asking for a window's browser is enough to launch it, so a window may be requested
        // before `whenReady` has resolved.
        browserFor: async ({ captureOnly }) => (await this.#start())[captureOnly ? 'capture' : 'main'],
      },
      this,
      () => this.#onLastWindowClosed(),
    );
  }

  getVersion(): string {
    return this.#options.version;
  }

  getAppPath(): string {
    return this.#options.appPath;
  }

  getBridgeScriptPath(): string {
    return join(this.getAppPath(), 'bridge-chromium.js');
  }

  getPath(name: PathName): string {
    return this.#paths[name];
  }

  setUserDataPath(path: string): void {
    // The instance lock and the launch each read this path when they run, so a change after them
    // moves neither.
    this.#paths.userData = path;
  }

  appendCommandLineSwitch(name: string): void {
    this.#switches.push(`--${name}`);
  }

  keepCrashDumps(): void {}

  requestSingleInstanceLock(): Promise<boolean> {
    return takeInstanceLock(this.#paths.userData, ({ argv, workingDirectory }) => {
      this.emit('second-instance', argv, workingDirectory);
    });
  }

  setAsDefaultProtocolClient(): void {}

  async whenReady(): Promise<void> {
    await this.#start();
  }

  // Focusing a window raises the browser with it.
  focus(): void {}

  quit(): void {
    // The event goes out before any window is touched, so a listener that cancels leaves
    // everything open.
    if (this.#isEnding || wasPrevented((event) => this.emit('before-quit', event))) return;

    // A window that still exists after `close()` stops the quit here. Those before it stay closed,
    // but `#isEnding` is still false, so a later `quit` can try again.
    for (const window of this.windows.getAll()) {
      window.close();
      if (!window.isDestroyed()) return;
    }

    // A listener above may have quit in its turn.
    if (this.#isEnding) return;
    // Set before the browsers are told to close, or the main one's exit would end the process with
    // status 1 while the capture browser may still be writing.
    this.#isEnding = true;
    this.emit('will-quit');

    // Both write to the data folder as they end, which nothing may do once the program has quit.
    const closed = this.#browsers?.then(({ main, capture }) =>
      Promise.allSettled([main.close(), capture.close()]),
    );
    // `allSettled` also covers a launch that failed or never began: neither keeps the program from
    // ending.
    void Promise.allSettled([closed]).then(() => this.exit(0));
  }

  exit(status: number): void {
    if (this.#relaunchArgs) {
      const args = [...process.execArgv, ...this.#relaunchArgs];
      // Last of the exit listeners, so that the instance lock has been given up.
      process.once('exit', () => spawn(process.execPath, args, { stdio: 'inherit', detached: true }).unref());
    }
    process.exit(status);
  }

  relaunch({ args }: { args: string[] }): void {
    // Starts nothing yet. `exit` reads these arguments, and `quit` gets there too once nothing
    // cancels it.
    this.#relaunchArgs = args;
  }

  async getAppMetrics(): Promise<ProcessMetric[]> {
    const { processInfo } = await (await this.#start()).main.session.send('SystemInfo.getProcessInfo');
    // `rss()` counts bytes and `maxRSS` is in kilobytes already, so only the first is divided:
    // 104,857,600 bytes become 102,400. The browser's processes are listed without memory figures.
    const memory = {
      workingSetSize: Math.round(process.memoryUsage.rss() / 1024),
      peakWorkingSetSize: process.resourceUsage().maxRSS,
    };
    return [
      { pid: process.pid, type: 'main', memory },
      ...processInfo.map(({ id, type }) => ({ pid: id, type })),
    ];
  }

  getGpuFeatureStatus(): GpuFeatureStatus {
    // Reads `unknown` until the browser has answered, so callers should ask again on
    // `gpu-info-update`.
    const status = (feature: string) => this.#gpuFeatures[feature] ?? 'unknown';
    return {
      videoDecode: status('video_decode'),
      gpuCompositing: status('gpu_compositing'),
      rasterization: status('rasterization'),
      webgl: status('webgl'),
    };
  }

  async releaseCaches(): Promise<void> {
    const { session } = (await this.#start()).main;
    for (const level of RELEASING_LEVELS)
      await session.send('Memory.simulatePressureNotification', { level });
  }

  #start(): Promise<Browsers> {
    // The promise is stored before anything is awaited, so callers that arrive together get one
    // launch. A failed launch is kept as well and rejects for later callers too.
    this.#browsers ??= this.#launch();
    return this.#browsers;
  }

  async #launch(): Promise<Browsers> {
    // The server comes first because its port goes into the browser's switches.
    const server = await startLoopbackServer(createRoute(this.#pages, this.schemeHandlers, this.#parcels));
    const profilePath = join(writableOrTemporary(this.#paths.userData), PROFILE_FOLDER);
    const options = { profilePath, server, switches: this.#switches };
    // Not awaited yet: the call runs as far as spawning the process before it returns, so the hook
    // below fires while the browser is starting up.
    const launched = Browser.launch(options);
    this.#options.onBrowserStarting?.();
    const main = await launched;
    const { session, exited } = main;

    void exited.then(() => this.#onBrowserGone());
    unawaited(
      session.send('SystemInfo.getInfo').then(({ gpu }) => {
        this.#gpuFeatures = gpu.featureStatus ?? {};
        this.emit('gpu-info-update');
      }),
    );

    await watchDisplays(session, this.displays);
    return { main, capture: new CaptureBrowser(options) };
  }

  #onLastWindowClosed(): void {
    if (this.#isEnding) return;
    // A listener takes over the decision, and the program then runs on without windows unless that
    // listener quits.
    if (this.hasListeners('window-all-closed')) this.emit('window-all-closed');
    else this.quit();
  }

  /** Without its browser the program can show nothing and ask nothing, so it ends as a crash does. */
  #onBrowserGone(): void {
    if (!this.#isEnding) this.exit(1);
  }
}
