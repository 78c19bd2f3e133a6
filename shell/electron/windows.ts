/*
 * Wraps Electron's windows and web contents as the shell's own objects. Each wrapper is an emitter
 * that repeats native events, with methods that call the native object. Two weak maps remember the
 * wrappers, and windows and contents are handed out through windowOf and contentsOf, so one native
 * object keeps one wrapper. Windows from create and those that a page opens take their options
 * from the same function, and so get the same limits on what their pages may do. One callback
 * decides on permissions for the whole default session.
 */
import {
  BrowserWindow,
  type BrowserWindowConstructorOptions,
  session,
  systemPreferences,
  type WebContents,
  webContents,
} from 'electron';
import { Emitter } from '../common/Emitter';
import { lowerPriority } from '../common/lowerPriority';
import type {
  ShellWebContents,
  ShellWindow,
  ShellWindows,
  WebContentsEvents,
  WindowEvents,
  WindowOptions,
} from '../windows';
import { toArgument } from './bridgeData';

/**
 * The limit for the width and the height of a window that exists only to be captured: 7680 by 4320
 * fits, for instance.
 */
const LARGEST_CAPTURE = 8192;

/**
 * A wrapper refers to its native object, but the weak key still lets both be collected once
 * nothing else holds either of them.
 */
const contentsByNative = new WeakMap<WebContents, ShellWebContents>();
const windowsByNative = new WeakMap<BrowserWindow, ShellWindow>();

/**
 * captureOnly and bridgeData are the shell's own options and are taken out before the rest goes to
 * Electron. The three fixed page settings come last, so that no caller's webPreferences can
 * override them.
 */
function nativeOptions({ captureOnly, ...options }: WindowOptions = {}): BrowserWindowConstructorOptions {
  const { bridgeData, ...webPreferences } = options.webPreferences ?? {};

  return {
    ...options,
    // On Windows, only a window with a largest size of its own can be larger than the screen.
    ...(captureOnly && { show: false, maxWidth: LARGEST_CAPTURE, maxHeight: LARGEST_CAPTURE }),
    // Otherwise macOS keeps the window within its screen and below the menu bar, which an output must cover.
    enableLargerThanScreen: captureOnly === true || options.frame === false,
    webPreferences: {
      ...webPreferences,
      ...(bridgeData !== undefined && { additionalArguments: [toArgument(bridgeData)] }),
      contextIsolation: true,
      sandbox: true,
      nodeIntegration: false,
    },
  };
}

function contentsEvents(native: WebContents): Emitter<WebContentsEvents> {
  const events = new Emitter<WebContentsEvents>();

  // The native event goes along, because calling preventDefault on it is what stops the
  // navigation.
  native.on('will-navigate', (event) => events.emit('will-navigate', event, event.url));
  native.on('did-start-navigation', (details) => events.emit('did-start-navigation', details));
  native.on('did-navigate', (_, url) => events.emit('did-navigate', url));
  native.on('did-navigate-in-page', (_, url) => events.emit('did-navigate-in-page', url));
  native.on('did-finish-load', () => events.emit('did-finish-load'));
  native.on('did-fail-load', (_, errorCode, errorDescription, url) => {
    events.emit('did-fail-load', { errorCode, errorDescription, url });
  });
  // The new window gets its wrapper here, and a later getAll or fromId finds the same one.
  native.on('did-create-window', (window, { url, options: { x, y, width, height } }) => {
    events.emit('did-create-window', windowOf(window), { url, options: { x, y, width, height } });
  });
  native.on('render-process-gone', (_, details) => events.emit('render-process-gone', details));
  native.on('unresponsive', () => events.emit('unresponsive'));
  native.on('responsive', () => events.emit('responsive'));
  native.on('context-menu', (_, params) => events.emit('context-menu', params));
  native.on('destroyed', () => events.emit('destroyed'));

  return events;
}

/**
 * To be called through contentsOf alone: a second wrapper for the same contents would add another
 * set of native listeners and fail comparisons by identity.
 */
function wrapContents(native: WebContents): ShellWebContents {
  return Object.assign(contentsEvents(native), {
    id: native.id,
    isDestroyed: () => native.isDestroyed(),
    isLoading: () => native.isLoading(),
    getURL: () => native.getURL(),
    send: (channel, ...args) => native.send(channel, ...args),
    reload: () => native.reload(),
    forcefullyCrashRenderer: () => native.forcefullyCrashRenderer(),
    openDevTools: () => native.openDevTools(),
    replaceMisspelling: (word) => native.replaceMisspelling(word),
    addWordToSpellCheckerDictionary: (word) => void native.session.addWordToSpellCheckerDictionary(word),

    setWindowOpenHandler(handler) {
      native.setWindowOpenHandler((request) => {
        const answer = handler(request);
        if (answer.action === 'deny') return answer;

        // A window that a page opens passes through the same conversion as one from create, so its
        // page is isolated and sandboxed too. With outlivesOpener it stays open when the page that
        // opened it goes away.
        const overrideBrowserWindowOptions = nativeOptions(answer.options);
        return { action: 'allow', outlivesOpener: true, overrideBrowserWindowOptions };
      });
    },

    setBackgroundThrottling: (allowed) => native.setBackgroundThrottling(allowed),

    setDeviceScaleFactor(deviceScaleFactor) {
      // Emulation goes through the page's view, which a dead page does not have.
      if (native.isCrashed()) return;
      if (deviceScaleFactor === null) return native.disableDeviceEmulation();

      // Empty sizes override nothing, so the page keeps its layout and just the scale factor
      // changes.
      const unchanged = { width: 0, height: 0 };
      native.enableDeviceEmulation({
        screenPosition: 'desktop',
        screenSize: unchanged,
        viewSize: unchanged,
        viewPosition: { x: 0, y: 0 },
        deviceScaleFactor,
        scale: 1,
      });
    },

    // A scale of 0.5 makes a picture 1921 wide 961 wide, after rounding. Only the width is given,
    // so the height follows in proportion. The size in the answer is that of the reduced picture,
    // not of the area asked for.
    async capturePage(area, scale = 1) {
      // With stayHidden, a capture does not make a hidden page count as visible.
      const whole = await native.capturePage(area, { stayHidden: true });
      // Encoding holds up the thread that routes the keyboard, for a time that grows with the picture.
      const image = whole.resize({ width: Math.round(whole.getSize().width * scale) });
      return { png: image.toPNG(), ...image.getSize() };
    },
  } satisfies Omit<ShellWebContents, 'on' | 'once'>);
}

function windowEvents(native: BrowserWindow): Emitter<WindowEvents> {
  const events = new Emitter<WindowEvents>();

  native.on('ready-to-show', () => events.emit('ready-to-show'));
  native.on('show', () => events.emit('show'));
  native.on('move', () => events.emit('move'));
  native.on('resize', () => events.emit('resize'));
  native.on('maximize', () => events.emit('maximize'));
  native.on('unmaximize', () => events.emit('unmaximize'));
  native.on('minimize', () => events.emit('minimize'));
  // A listener needs the event itself to keep the window open, by calling preventDefault on it.
  native.on('close', (event) => events.emit('close', event));
  native.on('closed', () => events.emit('closed'));
  native.on('query-session-end', (event) => events.emit('query-session-end', event));
  native.on('session-end', () => events.emit('session-end'));

  return events;
}

/**
 * The id and the web contents are read once, here, and so stay readable after the native window is
 * destroyed, when a listener to "closed" may still need them.
 */
function wrapWindow(native: BrowserWindow): ShellWindow {
  return Object.assign(windowEvents(native), {
    id: native.id,
    webContents: contentsOf(native.webContents),
    isDestroyed: () => native.isDestroyed(),
    loadURL: (url) => native.loadURL(url),
    loadFile: (path, options) => native.loadFile(path, options),
    show: () => native.show(),
    showInactive: () => native.showInactive(),
    hide: () => native.hide(),
    isVisible: () => native.isVisible(),
    focus: () => native.focus(),
    isFocused: () => native.isFocused(),
    moveTop: () => native.moveTop(),
    close: () => native.close(),
    destroy: () => native.destroy(),
    minimize: () => native.minimize(),
    isMinimized: () => native.isMinimized(),
    restore: () => native.restore(),
    maximize: () => native.maximize(),
    unmaximize: () => native.unmaximize(),
    isMaximized: () => native.isMaximized(),
    getBounds: () => native.getBounds(),
    getNormalBounds: () => native.getNormalBounds(),
    setBounds: (bounds) => native.setBounds(bounds),
    // The bounds already hold a width and a height by name, where Electron's own getContentSize
    // answers an array.
    getContentSize: () => native.getContentBounds(),
    setContentSize: (width, height) => native.setContentSize(width, height),
    setOpacity: (opacity) => native.setOpacity(opacity),
    setAlwaysOnTop: (onTop, level, relativeLevel) => native.setAlwaysOnTop(onTop, level, relativeLevel),
    isAlwaysOnTop: () => native.isAlwaysOnTop(),
    // By default, Electron changes the type of the process on a Mac for this, which briefly hides
    // the window and the Dock icon at each call.
    showOnAllWorkspaces: () =>
      native.setVisibleOnAllWorkspaces(true, { visibleOnFullScreen: true, skipTransformProcessType: true }),
    setIgnoreMouseEvents: (ignore) => native.setIgnoreMouseEvents(ignore),
    removeMenu: () => native.removeMenu(),
  } satisfies Omit<ShellWindow, 'on' | 'once'>);
}

/** One wrapper for each native object, so that callers can compare them by identity. */
export function contentsOf(native: WebContents): ShellWebContents {
  // The map is filled after wrapping, so wrapping must not ask for the same object again, or it
  // would never end. A window's wrapper asks for its contents, but wrapping contents asks for no
  // window.
  const contents = contentsByNative.get(native) ?? wrapContents(native);
  contentsByNative.set(native, contents);
  return contents;
}

function windowOf(native: BrowserWindow): ShellWindow {
  const window = windowsByNative.get(native) ?? wrapWindow(native);
  windowsByNative.set(native, window);
  return window;
}

/** Not a process that another page shares: that page may be on the screens. */
function lowerPriorityOfOwnProcess(native: WebContents): void {
  const pid = native.getOSProcessId();
  // The list includes the page itself, so a single entry means that it has the process to itself.
  // With two, the priority stays as it is.
  const sharers = webContents.getAllWebContents().filter((other) => other.getOSProcessId() === pid);
  if (sharers.length === 1) lowerPriority(pid);
}

function create(options: WindowOptions): ShellWindow {
  const native = new BrowserWindow(nativeOptions(options));
  const page = native.webContents;
  // This is repeated after each load, because a navigation can move the page to a new process,
  // which starts with normal priority.
  if (options.captureOnly) page.on('did-finish-load', () => lowerPriorityOfOwnProcess(page));

  return windowOf(native);
}

const getAll = () => BrowserWindow.getAllWindows().map(windowOf);

export const windows: ShellWindows = {
  create,
  getAll,
  // The search covers open windows alone, so the id of a closed one gives null.
  fromId: (id) => getAll().find((window) => window.id === id) ?? null,
  // Comparing wrappers works because contentsOf gives the same one each time.
  fromWebContents: (contents) => getAll().find((window) => window.webContents === contents) ?? null,

  // The session holds one handler of each kind, so a later call replaces the earlier rule.
  setPermissionHandler(isAllowed) {
    const { defaultSession } = session;
    // "media" is split by what is wanted: a list with "video" becomes "camera", and any other,
    // such as one with just "audio", becomes "microphone". Other names, like "notifications", pass
    // unchanged.
    const nameOf = (permission: string, mediaTypes: readonly unknown[] = []) => {
      if (permission !== 'media') return permission;
      return mediaTypes.includes('video') ? 'camera' : 'microphone';
    };

    // Each request is answered once. On a Mac an allowed microphone takes the system's answer, but
    // if the question itself fails, the permission given here stands.
    defaultSession.setPermissionRequestHandler((_, permission, answer, details) => {
      const name = nameOf(permission, 'mediaTypes' in details ? details.mediaTypes : undefined);
      const allowed = isAllowed({ permission: name, url: details.requestingUrl });
      // Opened before the operator has answered the Mac's own question, a microphone would hear only silence.
      if (allowed && name === 'microphone' && process.platform === 'darwin')
        systemPreferences.askForMediaAccess(name).then(answer, () => answer(true));
      else answer(allowed);
    });
    // A check must be answered on the spot, so it cannot wait for the Mac's question. Its single
    // media type is put into a list, so that requests and checks use the same names.
    defaultSession.setPermissionCheckHandler((_, permission, _origin, { mediaType, requestingUrl = '' }) =>
      isAllowed({ permission: nameOf(permission, [mediaType]), url: requestingUrl }),
    );
  },
};
