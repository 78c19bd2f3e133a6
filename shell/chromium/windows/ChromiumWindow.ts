/*
 * Presents a browser window to the main process, joining its contents, its placement and its life
 * cycle. The constructor makes the placement and contents at once, then attaches a given pop-up or
 * asks the browser for a window in the background. Whatever ends the window, be it the program,
 * the user, the browser or a failed opening, comes to `destroy`, which runs its steps once.
 * Pop-ups of its page become windows of the same class and close with their opener.
 */
import { pathToFileURL } from 'node:url';
import { Emitter, wasPrevented } from '../../common/Emitter';
import type { MessageRouter } from '../../common/MessageRouter';
import { FRUGAL_LEVEL } from '../../common/memoryPressure';
import type { ShellDisplays } from '../../displays';
import type { Rectangle, ShellWindow, WindowEvents, WindowOptions } from '../../windows';
import { type Browser, discard, type PageTarget } from '../browser/Browser';
import { unawaited } from '../browser/DevToolsConnection';
import { type PageSource, toBrowserUrl } from '../server/addresses';
import type { ParcelOffice } from '../server/Parcels';
import type { SchemeHandlers } from '../server/SchemeHandlers';
import { collectGarbage } from '../system/collectGarbage';
import { ChromiumContents } from './ChromiumContents';
import { WindowPlacement } from './WindowPlacement';

/**
 * Makes the browser ask before it closes the page. `ChromiumContents` refuses that question and
 * calls `close` here instead, so that the program's listeners can decide.
 */
const GUARD_CLOSE = `addEventListener('beforeunload', (event) => event.preventDefault())`;

/** A page that has just loaded rests by then. */
const REST_MS = 10_000;

export interface WindowContext {
  pages: PageSource;
  parcels: ParcelOffice;
  schemeHandlers: SchemeHandlers;
  displays: ShellDisplays;
  router: MessageRouter;
  hangDelayMs: number;
  browserFor(options: WindowOptions): Promise<Pick<Browser, 'openWindow'>>;
  onPopup(window: ChromiumWindow): void;
}

let lastId = 0;

/**
 * A window exists for the main process at once, and in the browser a moment later. Getters answer from what
 * was last asked for or seen, and the browser is brought into line behind them.
 */
export class ChromiumWindow extends Emitter<WindowEvents> implements ShellWindow {
  readonly id = ++lastId;
  readonly webContents: ChromiumContents;
  readonly #options: WindowOptions;
  readonly #context: WindowContext;
  readonly #placement: WindowPlacement;
  #target: PageTarget | null = null;
  #isAlwaysOnTop: boolean;

  /** `popup` is the window that a page has opened; without it, the browser is asked for one. */
  constructor(options: WindowOptions, context: WindowContext, popup?: PageTarget) {
    super();
    this.#options = options;
    this.#context = context;
    this.#isAlwaysOnTop = options.alwaysOnTop === true;
    this.#placement = new WindowPlacement(options, context.displays, this);
    this.webContents = this.#createContents();

    // Only the first finished load counts; later ones do not emit `ready-to-show` again.
    this.webContents.once('did-finish-load', () => this.emit('ready-to-show'));
    // `#attach` does not hand a capture-only window to its placement, so the page gets its size
    // from the metrics override. This records the initial one, which is sent once the page is
    // attached.
    if (options.captureOnly) this.setBounds(this.getBounds());

    if (popup) this.#attach(popup, { isPopup: true });
    else void this.#open();
  }

  isDestroyed(): boolean {
    return this.webContents.isDestroyed();
  }

  loadURL(url: string): Promise<void> {
    // Noted before the load begins, in the form of the address that the browser will see.
    this.#context.schemeHandlers.noteLoad(toBrowserUrl(url, this.#context.pages));
    return this.webContents.load(url);
  }

  loadFile(path: string, { query, hash = '' }: { query?: Record<string, string>; hash?: string } = {}) {
    const url = pathToFileURL(path);
    // Query and hash are set on the URL and not joined to the path, where `pathToFileURL` would
    // escape their `?` and `#`. A query of `{ id: 'a b' }` becomes `?id=a+b`, and none leaves the
    // address bare.
    url.search = new URLSearchParams(query).toString();
    url.hash = hash;
    return this.loadURL(url.href);
  }

  show(): void {
    this.showInactive();
    this.focus();
  }

  showInactive(): void {
    // Keeps `show` from being emitted again for a window that is already visible.
    if (this.isVisible()) return;
    this.#placement.setVisible(true);
    this.emit('show');
  }

  hide(): void {
    this.#placement.setVisible(false);
  }

  isVisible(): boolean {
    return this.#placement.isVisible;
  }

  focus(): void {
    // A hidden window is left alone, which is why `show` makes it visible before it asks for
    // focus.
    if (this.isVisible()) this.#placement.bringToFront();
  }

  isFocused(): boolean {
    return this.#placement.isFocused;
  }

  moveTop(): void {
    this.focus();
  }

  /**
   * Listeners to `close` may prevent it. This also serves the user's attempts to close, through
   * `onCloseRequested`; `destroy` asks nobody.
   */
  close(): void {
    if (!this.isDestroyed() && !wasPrevented((event) => this.emit('close', event))) this.destroy();
  }

  destroy(): void {
    // Closing the target makes the browser report `closed`, which calls this method again, so the
    // repeat must end here.
    if (this.isDestroyed()) return;

    if (this.#target) {
      unawaited(this.#target.browser.session.send('Target.closeTarget', { targetId: this.#target.id }));
    }
    this.#placement.stop();
    // Comes before `closed` is emitted, so that listeners find `isDestroyed` true.
    this.webContents.markDestroyed();
    this.emit('closed');
  }

  minimize(): void {
    this.#placement.setMinimized(true);
  }

  isMinimized(): boolean {
    return this.#placement.isMinimized;
  }

  restore(): void {
    this.#placement.setMinimized(false);
  }

  maximize(): void {
    this.#placement.setMaximized(true);
  }

  unmaximize(): void {
    this.#placement.setMaximized(false);
  }

  isMaximized(): boolean {
    return this.#placement.isMaximized;
  }

  getBounds(): Rectangle {
    // A copy, so that a caller who changes it does not move the placement's own record.
    return { ...this.#placement.bounds };
  }

  getNormalBounds(): Rectangle {
    return { ...this.#placement.normalBounds };
  }

  /**
   * Takes just the four values, so that other properties of the given object are not stored.
   */
  setBounds({ x, y, width, height }: Rectangle): void {
    this.#placement.setBounds({ x, y, width, height });
    if (this.#options.captureOnly) this.webContents.overrideMetrics({ width, height });
  }

  getContentSize(): { width: number; height: number } {
    // The bounds stand for the content, without a title bar, so both sizes are the same.
    const { width, height } = this.getBounds();
    return { width, height };
  }

  setContentSize(width: number, height: number): void {
    this.setBounds({ ...this.getBounds(), width, height });
  }

  setAlwaysOnTop(onTop: boolean): void {
    this.#isAlwaysOnTop = onTop;
  }

  isAlwaysOnTop(): boolean {
    return this.#isAlwaysOnTop;
  }

  // A browser window can do none of these; see the host's missing capabilities.
  setOpacity(): void {}
  showOnAllWorkspaces(): void {}
  setIgnoreMouseEvents(): void {}
  removeMenu(): void {}

  /**
   * Handles its own failures, which is why the constructor need not wait for it: a window that
   * cannot be opened is destroyed, with a warning unless it was closed already.
   */
  async #open(): Promise<void> {
    let target: PageTarget;
    try {
      const browser = await this.#context.browserFor(this.#options);
      target = await browser.openWindow(this.getBounds());
    } catch (error) {
      if (!this.isDestroyed()) process.emitWarning(`A window could not be opened: ${error}`);
      this.destroy();
      return;
    }

    // If the window was closed meanwhile, `destroy` had no target to close, so the new one is
    // disposed of here.
    if (this.isDestroyed()) discard(target);
    else this.#attach(target, { isPopup: false });
  }

  /**
   * The target is recorded and its end listened for before `webContents.attach` lets the page run.
   * Capture-only windows stop after that, and pop-ups get a placement but neither the close guard
   * nor the tidying up.
   */
  #attach(target: PageTarget, { isPopup }: { isPopup: boolean }): void {
    this.#target = target;
    target.events.once('closed', () => this.destroy());
    this.webContents.attach(target, this.#options.webPreferences);
    if (this.#options.captureOnly) return;

    this.#placement.attach(target, { isPopup });
    if (isPopup) return;

    // A page may only hold its window open once it has been touched, hence the gesture.
    this.webContents.on('did-navigate', () => {
      // Each navigation brings a new document without the listener, so it is added again.
      unawaited(this.webContents.evaluate(GUARD_CLOSE, { userGesture: true }));
    });
    this.#tidyUpAfterLoad(target);
  }

  /**
   * A page that rests allocates nothing, and so would never give back the garbage of its start. Nor would this process.
   * From then on the browser also keeps fewer decoded pictures.
   */
  #tidyUpAfterLoad({ session }: PageTarget): void {
    const tidyUp = () => {
      unawaited(session.send('HeapProfiler.collectGarbage'));
      unawaited(session.send('Memory.simulatePressureNotification', { level: FRUGAL_LEVEL }));
      collectGarbage();
    };
    let timer: NodeJS.Timeout | undefined;
    this.webContents.on('did-finish-load', () => {
      // A new load restarts the wait: loads that finish at 0 and 6 seconds lead to one tidy-up, at
      // 16 seconds. The timer does not keep the process alive.
      clearTimeout(timer);
      timer = setTimeout(tidyUp, REST_MS).unref();
    });
    this.once('closed', () => clearTimeout(timer));
  }

  #createContents(): ChromiumContents {
    const { pages, parcels, hangDelayMs, router } = this.#context;
    // Built anew for each message, so that `senderFrame.url` is the address at that moment.
    const event = () => ({ sender: this.webContents, senderFrame: { url: this.webContents.getURL() } });

    return new ChromiumContents(this.id, {
      pages,
      parcels,
      hangDelayMs,
      receiver: {
        request: (channel, args) => router.request(event(), channel, args),
        deliver: (channel, args) => router.deliver(event(), channel, args),
      },
      adoptPopup: (target, details) => {
        const popup = new ChromiumWindow(details.options, this.#context, target);
        // The pop-up closes with its opener. If it closes first, it stops listening, so that a
        // window that opens many pop-ups does not gather listeners for closed ones.
        const stopFollowing = this.once('closed', () => popup.destroy());
        popup.once('closed', stopFollowing);

        // The context learns of the pop-up before the listeners to `did-create-window` do.
        this.#context.onPopup(popup);
        this.webContents.emit('did-create-window', popup, details);
      },
      setThrottled: (isThrottled) => this.#placement.setThrottled(isThrottled),
      onCloseRequested: () => this.close(),
    });
  }
}
