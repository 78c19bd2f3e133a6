import { vi } from 'vitest';
import { Emitter, wasPrevented } from '../common/Emitter';
import type {
  ShellWebContents,
  ShellWindow,
  WebContentsEvents,
  WindowEvents,
  WindowOpenAnswer,
  WindowOptions,
} from '../windows';

let lastId = 0;

/** What Windows leaves to a new window on the usual screen, above the taskbar. A window can grow beyond it later. */
const WORK_AREA = { width: 1920, height: 1040 };

class FakePage extends Emitter<WebContentsEvents> implements ShellWebContents {
  readonly id = ++lastId;
  url = 'about:blank';
  destroyed = false;

  isDestroyed = () => this.destroyed;
  isLoading = () => false;
  getURL = () => this.url;
  send = vi.fn<ShellWebContents['send']>();
  reload = vi.fn();
  forcefullyCrashRenderer = vi.fn();
  openDevTools = vi.fn();
  setWindowOpenHandler = vi.fn<ShellWebContents['setWindowOpenHandler']>();
  setDeviceScaleFactor = vi.fn();
  setBackgroundThrottling = vi.fn<ShellWebContents['setBackgroundThrottling']>();
  capturePage = vi.fn<ShellWebContents['capturePage']>();
  replaceMisspelling = vi.fn();
  addWordToSpellCheckerDictionary = vi.fn();

  /** What comes of a `window.open` in this page. As on Electron, one without a handler may open anything. */
  open(url: string): WindowOpenAnswer['action'] {
    const handler = this.setWindowOpenHandler.mock.lastCall?.[0];
    return handler?.({ url, frameName: '', features: '' }).action ?? 'allow';
  }

  /** The channels that this page has been sent something on, in order. */
  pushedChannels(): string[] {
    return this.send.mock.calls.map(([channel]) => channel);
  }
}

/** A window that keeps the state and the events that code decides by. Every other member only records its calls. */
export class FakeWindow extends Emitter<WindowEvents> implements ShellWindow {
  readonly id = ++lastId;
  readonly webContents = new FakePage();
  #visible: boolean;
  #alwaysOnTop: boolean;
  #bounds;

  constructor(readonly options: WindowOptions = {}) {
    super();
    const { x = 0, y = 0, width = 800, height = 600, show = true, alwaysOnTop = false } = options;
    this.#bounds = {
      x,
      y,
      width: Math.min(width, WORK_AREA.width),
      height: Math.min(height, WORK_AREA.height),
    };
    this.#visible = show;
    this.#alwaysOnTop = alwaysOnTop;
  }

  isDestroyed = () => this.webContents.destroyed;
  isVisible = () => this.#visible;
  isAlwaysOnTop = () => this.#alwaysOnTop;
  getBounds = () => this.#bounds;
  getNormalBounds = () => this.#bounds;
  getContentSize = () => ({ width: this.#bounds.width, height: this.#bounds.height });

  isFocused = vi.fn(() => false);
  isMinimized = vi.fn(() => false);
  isMaximized = vi.fn(() => false);
  loadURL = vi.fn<ShellWindow['loadURL']>(async () => {});
  loadFile = vi.fn<ShellWindow['loadFile']>(async () => {});
  focus = vi.fn();
  moveTop = vi.fn();
  minimize = vi.fn();
  restore = vi.fn();
  maximize = vi.fn();
  unmaximize = vi.fn();
  setOpacity = vi.fn();
  showOnAllWorkspaces = vi.fn();
  setIgnoreMouseEvents = vi.fn();
  removeMenu = vi.fn();

  setContentSize = vi.fn<ShellWindow['setContentSize']>((width, height) =>
    this.setBounds({ ...this.#bounds, width, height }),
  );

  setBounds = vi.fn<ShellWindow['setBounds']>((bounds) => {
    const { x, y } = this.#bounds;
    this.#bounds = bounds;
    if (x !== bounds.x || y !== bounds.y) this.emit('move');
  });

  setAlwaysOnTop(onTop: boolean): void {
    this.#alwaysOnTop = onTop;
  }

  show(): void {
    this.#visible = true;
    this.emit('show');
  }

  showInactive(): void {
    this.show();
  }

  hide(): void {
    this.#visible = false;
  }

  close(): void {
    if (!wasPrevented((event) => this.emit('close', event))) this.destroy();
  }

  destroy(): void {
    if (this.isDestroyed()) return;

    this.webContents.destroyed = true;
    this.webContents.emit('destroyed');
    this.emit('closed');
  }
}
