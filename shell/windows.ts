import type { CancellableEvent, Emits } from './events';

export interface Rectangle {
  x: number;
  y: number;
  width: number;
  height: number;
}

/** Context isolation and the sandbox are always on, and no page ever has Node. */
export interface WebPreferences {
  /** The bridge script. A window without it cannot reach the main process. */
  preload?: string;
  /** A text that the bridge script has from the start, without asking. */
  bridgeData?: string;
  devTools?: boolean;
  spellcheck?: boolean;
  /** Only for a window that the main process makes; see `setBackgroundThrottling`. */
  backgroundThrottling?: boolean;
}

/** A host may make a window no larger than its screen's work area, whatever the options say. It can be sized later. */
export interface WindowOptions extends Partial<Rectangle> {
  title?: string;
  minWidth?: number;
  minHeight?: number;
  useContentSize?: boolean;
  show?: boolean;
  backgroundColor?: string;
  frame?: boolean;
  titleBarStyle?: 'default' | 'hidden';
  trafficLightPosition?: { x: number; y: number };
  transparent?: boolean;
  hasShadow?: boolean;
  roundedCorners?: boolean;
  alwaysOnTop?: boolean;
  skipTaskbar?: boolean;
  resizable?: boolean;
  movable?: boolean;
  minimizable?: boolean;
  maximizable?: boolean;
  fullscreenable?: boolean;
  focusable?: boolean;
  /** A window for `capturePage`: never shown, always painting, of any size, and last in line for the processor. */
  captureOnly?: boolean;
  webPreferences?: WebPreferences;
}

export interface PageGoneDetails {
  /** "clean-exit", "crashed", "killed", "oom" and the like. */
  reason: string;
  exitCode: number;
}

export interface WindowOpenRequest {
  url: string;
  frameName: string;
  features: string;
}

interface PermissionRequest {
  /** By the web's name, such as "midi"; the two kinds of "media" are "microphone" and "camera". */
  permission: string;
  /** The address of the page that asks. */
  url: string;
}

export type WindowOpenAnswer = { action: 'deny' } | { action: 'allow'; options?: WindowOptions };

export interface ContextMenuParams {
  misspelledWord: string;
  dictionarySuggestions: string[];
  isEditable: boolean;
  editFlags: { canCut: boolean; canCopy: boolean; canPaste: boolean; canSelectAll: boolean };
}

/** Sizes are in device pixels. */
export interface CapturedImage {
  png: Uint8Array;
  width: number;
  height: number;
}

export interface WebContentsEvents {
  /** The page itself wants to leave its document. Not emitted for `loadURL`, `loadFile` or a reload. */
  'will-navigate': [event: CancellableEvent, url: string];
  'did-start-navigation': [details: { url: string; isMainFrame: boolean; isSameDocument: boolean }];
  'did-navigate': [url: string];
  'did-navigate-in-page': [url: string];
  'did-finish-load': [];
  'did-fail-load': [details: { errorCode: number; errorDescription: string; url: string }];
  /** `options` are those that the window-open handler answered. */
  'did-create-window': [window: ShellWindow, details: { url: string; options: WindowOptions }];
  'render-process-gone': [details: PageGoneDetails];
  unresponsive: [];
  responsive: [];
  'context-menu': [params: ContextMenuParams];
  destroyed: [];
}

/** The page inside a window. The object keeps its identity across reloads. */
export interface ShellWebContents extends Emits<WebContentsEvents> {
  readonly id: number;
  isDestroyed(): boolean;
  isLoading(): boolean;
  /** The program's own pages are `file:` addresses (or the development server's) on every host. */
  getURL(): string;
  /** Pushes to the page's listeners. Throws once the page is destroyed. */
  send(channel: string, ...args: unknown[]): void;
  reload(): void;
  forcefullyCrashRenderer(): void;
  openDevTools(): void;
  /** Without a handler, a host may let the page open anything. A window that it allows stays until it is closed itself, whatever becomes of this page. */
  setWindowOpenHandler(handler: (request: WindowOpenRequest) => WindowOpenAnswer): void;
  /** Whether the page may stop painting while nobody sees it. The options of a window that a page opens cannot say. */
  setBackgroundThrottling(allowed: boolean): void;
  /** Overrides the density of the page's pixels, keeping its logical size; null returns to the display's own. */
  setDeviceScaleFactor(factor: number | null): void;
  /** A `scale` below 1 gives a smaller picture of the same area, for a fraction of the work. */
  capturePage(area: Rectangle, scale?: number): Promise<CapturedImage>;
  replaceMisspelling(word: string): void;
  addWordToSpellCheckerDictionary(word: string): void;
}

type WindowLevel = 'floating' | 'pop-up-menu' | 'screen-saver';

export interface WindowEvents {
  'ready-to-show': [];
  show: [];
  move: [];
  resize: [];
  maximize: [];
  unmaximize: [];
  minimize: [];
  close: [event: CancellableEvent];
  closed: [];
  /** Windows asks whether it may shut down or log off, which it does without any `before-quit` or `close`. */
  'query-session-end': [event: CancellableEvent];
  /** Windows is ending the process, at any moment after the listeners return. */
  'session-end': [];
}

export interface ShellWindow extends Emits<WindowEvents> {
  readonly id: number;
  readonly webContents: ShellWebContents;
  isDestroyed(): boolean;

  loadURL(url: string): Promise<void>;
  /** `path` is the absolute path of a page in `renderer-dist/`. */
  loadFile(path: string, options?: { query?: Record<string, string>; hash?: string }): Promise<void>;

  show(): void;
  showInactive(): void;
  hide(): void;
  isVisible(): boolean;
  focus(): void;
  isFocused(): boolean;
  moveTop(): void;
  /** Emits `close`, which can cancel. */
  close(): void;
  /** Closes without `close` and without the page's unload; `closed` still follows. */
  destroy(): void;

  minimize(): void;
  isMinimized(): boolean;
  restore(): void;
  maximize(): void;
  unmaximize(): void;
  isMaximized(): boolean;

  getBounds(): Rectangle;
  getNormalBounds(): Rectangle;
  setBounds(bounds: Rectangle): void;
  getContentSize(): { width: number; height: number };
  setContentSize(width: number, height: number): void;

  setOpacity(opacity: number): void;
  setAlwaysOnTop(onTop: boolean, level?: WindowLevel, relativeLevel?: number): void;
  isAlwaysOnTop(): boolean;
  /** Full-screen workspaces included, and without changing the program's process type on macOS. */
  showOnAllWorkspaces(): void;
  setIgnoreMouseEvents(ignore: boolean): void;
  removeMenu(): void;
}

export interface ShellWindows {
  create(options: WindowOptions): ShellWindow;
  getAll(): ShellWindow[];
  fromId(id: number): ShellWindow | null;
  fromWebContents(contents: ShellWebContents): ShellWindow | null;
  /** Decides what pages may use of the computer. Without a handler, a host may let any page use everything. */
  setPermissionHandler(isAllowed: (request: PermissionRequest) => boolean): void;
}
