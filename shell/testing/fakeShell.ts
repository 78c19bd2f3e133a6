/*
 * Builds an in-memory shell that keeps enough state for tests to open windows, close them and
 * quit, while many other members are `vi.fn` mocks that record their calls. The app and the
 * windows share one list: `create` adds to it, and the app reads the open ones through `getAll`.
 * Each closed window reports back to the app, which raises `window-all-closed` when none is left,
 * unless a quit is closing them. `satisfies Shell` checks the shape but keeps the mock types, so a
 * test can set a mock's result directly.
 */
import { vi } from 'vitest';
import type { AppEvents, ShellApp } from '../app';
import { Emitter, wasPrevented } from '../common/Emitter';
import { MessageRouter } from '../common/MessageRouter';
import type { ShellDialogs } from '../dialogs';
import type { DisplayEvents } from '../displays';
import type { ShellNetwork } from '../schemes';
import type { Capability, Shell } from '../shell';
import type { PowerEvents, ThemeEvents } from '../system';
import type { ShellUpdater, UpdaterEvents } from '../updater';
import type { ShellWindows, WindowOptions } from '../windows';
import { FakeWindow } from './FakeWindow';

class FakeApp extends Emitter<AppEvents> implements ShellApp {
  isPackaged = true;
  isInstalled = true;
  hasQuit = false;
  /**
   * Set while a quit closes the windows, and left set once it has succeeded, so that a second
   * `quit` does nothing.
   */
  #isQuitting = false;

  constructor(readonly getWindows: () => FakeWindow[]) {
    super();
  }

  getVersion = () => '1.0.0';
  getAppPath = () => '/app';
  getBridgeScriptPath = () => '/app/bridge.js';
  getPath = vi.fn();
  setUserDataPath = vi.fn();
  appendCommandLineSwitch = vi.fn();
  keepCrashDumps = vi.fn();
  requestSingleInstanceLock = async () => true;
  setAsDefaultProtocolClient = vi.fn();
  whenReady = async () => {};
  focus = vi.fn();
  exit = vi.fn();
  relaunch = vi.fn();
  getAppMetrics = async () => [];
  getGpuFeatureStatus = vi.fn();
  releaseCaches = async () => {};

  quit(): void {
    // No window has been closed when `before-quit` is raised, so a listener that prevents it
    // leaves them all open.
    if (this.#isQuitting || wasPrevented((event) => this.emit('before-quit', event))) return;

    this.#isQuitting = true;
    for (const window of this.getWindows()) window.close();
    // A window whose `close` was prevented is still listed here. With two windows and one
    // refusing, the length is 1, the flag falls back to false and `will-quit` is not raised; a
    // later `quit` starts again from `before-quit`.
    this.#isQuitting = this.getWindows().length === 0;
    if (!this.#isQuitting) return;
    this.hasQuit = true;
    this.emit('will-quit');
  }

  /** A quit closes the windows too, and is not told of the last one. */
  noteClosedWindow(): void {
    // A window counts as destroyed before it raises `closed`, so the list is already empty when
    // the last one reports.
    if (!this.#isQuitting && this.getWindows().length === 0) this.emit('window-all-closed');
  }
}

/** A shell with no desktop behind it, for unit tests, which raise its events with `emit`. */
export function createFakeShell() {
  const created: FakeWindow[] = [];
  // Gives a new array at each call, so the loop in `quit` keeps its place while the windows it
  // closes drop out.
  const getAll = () => created.filter((window) => !window.isDestroyed());
  const app = new FakeApp(getAll);

  return {
    isBrowserApart: false,
    missingCapabilities: new Set<Capability>(),
    app,
    messaging: new MessageRouter(),
    windows: {
      create(options: WindowOptions = {}) {
        const window = new FakeWindow(options);
        created.push(window);
        window.once('closed', () => app.noteClosedWindow());
        // Raised after the window is listed, so a listener can already find it with
        // `fromWebContents`, but before `create` returns it.
        app.emit('web-contents-created', window.webContents);
        return window;
      },
      getAll,
      fromId: (id) => getAll().find((window) => window.id === id) ?? null,
      fromWebContents: (page) => getAll().find((window) => window.webContents === page) ?? null,
      setPermissionHandler: vi.fn<ShellWindows['setPermissionHandler']>(),
    },
    schemes: { registerPrivileged: vi.fn(), handle: vi.fn() },
    network: {
      fetch: vi.fn(),
      openSocket: vi.fn<ShellNetwork['openSocket']>(),
      isOnline: vi.fn(() => true),
      rewriteResponseHeaders: vi.fn(),
    },
    displays: Object.assign(new Emitter<DisplayEvents>(), {
      getAllDisplays: vi.fn(),
      getPrimaryDisplay: vi.fn(),
      getDisplayMatching: vi.fn(),
    }),
    dialogs: {
      showMessageBox: vi.fn<ShellDialogs['showMessageBox']>(),
      showErrorBox: vi.fn(),
      showOpenDialog: vi.fn<ShellDialogs['showOpenDialog']>(),
      showSaveDialog: vi.fn<ShellDialogs['showSaveDialog']>(),
    },
    menus: { setApplicationMenu: vi.fn(), setAboutPanelOptions: vi.fn(), popup: vi.fn() },
    power: Object.assign(new Emitter<PowerEvents>(), { preventDisplaySleep: vi.fn(() => () => {}) }),
    theme: Object.assign(new Emitter<ThemeEvents>(), { shouldUseDarkColors: vi.fn(() => true) }),
    secrets: {
      isEncryptionAvailable: vi.fn(async () => false),
      encryptString: vi.fn(),
      decryptString: vi.fn(),
    },
    desktop: {
      openExternal: vi.fn(),
      showItemInFolder: vi.fn(),
      supportsNotifications: vi.fn(() => true),
      showNotification: vi.fn(),
    },
    updater: Object.assign(new Emitter<UpdaterEvents>(), {
      configure: vi.fn(),
      checkForUpdates: vi.fn<ShellUpdater['checkForUpdates']>(async () => null),
      quitAndInstall: vi.fn(),
      setInstallsOnQuit: vi.fn(),
    }),
  } satisfies Shell;
}
