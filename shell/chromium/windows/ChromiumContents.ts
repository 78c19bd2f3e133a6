/*
 * Drives the page of one window over its DevTools session and passes on what happens there as
 * events. Callers may give commands before the browser has a page: these wait for the `#attached`
 * promise, which `attach` resolves and `markDestroyed` rejects. `attach` sets up navigation,
 * messaging and the listeners while the page is still paused, and only then lets it run. Pop-ups
 * and attempts to close are judged here and handed to the window through the callbacks of its
 * context.
 */
import { Emitter } from '../../common/Emitter';
import type {
  CapturedImage,
  Rectangle,
  ShellWebContents,
  WebContentsEvents,
  WebPreferences,
  WindowOpenAnswer,
  WindowOpenRequest,
  WindowOptions,
} from '../../windows';
import { discard, type PageTarget, resume } from '../browser/Browser';
import { unawaited } from '../browser/DevToolsConnection';
import { type PageSource, toProgramUrl } from '../server/addresses';
import type { ParcelOffice } from '../server/Parcels';
import { Navigation } from './navigation';
import { PageChannel, type PageReceiver } from './PageChannel';
import { watchResponsiveness } from './watchResponsiveness';

/**
 * A PNG starts with a signature of 8 bytes, then the length and type of its first chunk, 4 bytes
 * each, so the width stands at 8 + 4 + 4 = 16 and the height 4 bytes later.
 */
const PNG_WIDTH_OFFSET = 16;
const PNG_HEIGHT_OFFSET = 20;

export interface ContentsContext {
  pages: PageSource;
  parcels: ParcelOffice;
  hangDelayMs: number;
  receiver: PageReceiver;
  adoptPopup(target: PageTarget, details: { url: string; options: WindowOptions }): void;
  setThrottled(isThrottled: boolean): void;
  /** The user is closing the window, and the browser has been told not to. */
  onCloseRequested(): void;
}

export class ChromiumContents extends Emitter<WebContentsEvents> implements ShellWebContents {
  readonly id: number;
  readonly #context: ContentsContext;
  readonly #attached = Promise.withResolvers<{ target: PageTarget; navigation: Navigation }>();
  #navigation: Navigation | null = null;
  #channel: PageChannel | null = null;
  #windowOpenHandler: (request: WindowOpenRequest) => WindowOpenAnswer = () => ({ action: 'deny' });
  #metrics = { width: 0, height: 0, deviceScaleFactor: 0 };
  /**
   * A count and not a flag, because loads can overlap: after two calls it is 2, and the first to
   * end must not make `isLoading` false. It also covers the time before there is a `Navigation` to
   * ask.
   */
  #loadsUnderWay = 0;
  #isDestroyed = false;

  constructor(id: number, context: ContentsContext) {
    super();
    this.id = id;
    this.#context = context;
    // A window may close while no command waits for this promise, and its rejection would then be
    // unhandled.
    unawaited(this.#attached.promise);
  }

  /**
   * The order matters: listeners and the bridge script must be in place before `resume`, or the
   * first document could run without them. The `#attached` promise resolves last, so waiting
   * commands find a page that is ready.
   */
  attach(target: PageTarget, { preload, bridgeData, devTools = false }: WebPreferences = {}): void {
    const { pages, parcels, receiver, hangDelayMs } = this.#context;
    unawaited(target.session.send('Page.enable'));

    const navigation = new Navigation(target, pages, this);
    this.#navigation = navigation;
    if (preload)
      this.#channel = new PageChannel(target, receiver, parcels, {
        scriptPath: preload,
        bridgeData,
        devTools,
      });

    target.events.on('crashed', (details) => this.emit('render-process-gone', details));
    watchResponsiveness(target.session, this, hangDelayMs);
    this.#answerUnloadQuestions(target, navigation);
    this.#screenPopups(target);

    resume(target);

    // A navigation that overtook the commands above would happen unobserved, so one more answer is awaited.
    const ready = () => this.#attached.resolve({ target, navigation });
    // A failed answer counts as well, since otherwise the waiting commands would never be sent.
    target.session.send('Runtime.evaluate', { expression: '0' }).then(ready, ready);
  }

  /**
   * The flag is set first, so that listeners to `destroyed` already see the window as gone. The
   * rejection matters only if the page was never attached; it ends loads and captures that still
   * wait.
   */
  markDestroyed(): void {
    this.#isDestroyed = true;
    this.#channel?.close();
    this.#attached.reject(new Error('The window has closed'));
    this.emit('destroyed');
  }

  isDestroyed(): boolean {
    return this.#isDestroyed;
  }

  isLoading(): boolean {
    return this.#loadsUnderWay > 0 || this.#navigation?.isLoading === true;
  }

  getURL(): string {
    return this.#navigation?.url ?? '';
  }

  async load(url: string): Promise<void> {
    this.#loadsUnderWay += 1;
    try {
      await (await this.#attached.promise).navigation.load(url);
    } finally {
      this.#loadsUnderWay -= 1;
    }
  }

  /**
   * Throws once the window is destroyed, but drops the message silently while there is no channel,
   * that is before `attach` or without a preload script.
   */
  send(channel: string, ...args: unknown[]): void {
    if (this.#isDestroyed) throw new Error('Object has been destroyed');
    this.#channel?.push(channel, args);
  }

  reload(): void {
    this.#whenAttached(({ session }) => session.send('Page.reload'));
  }

  forcefullyCrashRenderer(): void {
    this.#whenAttached(({ session }) => session.send('Page.crash'));
  }

  openDevTools(): void {
    // This goes to the browser's own session, not the page's, so it has to name the page by its
    // id.
    this.#whenAttached(({ browser, id }) => browser.session.send('Target.openDevTools', { targetId: id }));
  }

  setWindowOpenHandler(handler: (request: WindowOpenRequest) => WindowOpenAnswer): void {
    this.#windowOpenHandler = handler;
  }

  setBackgroundThrottling(allowed: boolean): void {
    this.#context.setThrottled(allowed);
  }

  setDeviceScaleFactor(factor: number | null): void {
    this.overrideMetrics({ deviceScaleFactor: factor ?? 0 });
  }

  /** Zero leaves a value as the window has it. */
  overrideMetrics(change: { width?: number; height?: number; deviceScaleFactor?: number }): void {
    // Each command replaces the whole override, so changes are merged with earlier ones first.
    // After a size of 800 × 600, a factor of 2 sends all three values; setting the factor back to
    // 0 still sends the size, and only when all are 0 is the override cleared.
    const metrics = { ...this.#metrics, ...change };
    this.#metrics = metrics;

    this.#whenAttached(({ session }) =>
      Object.values(metrics).some(Boolean)
        ? session.send('Emulation.setDeviceMetricsOverride', { ...metrics, mobile: false })
        : session.send('Emulation.clearDeviceMetricsOverride'),
    );
  }

  async capturePage(area: Rectangle, scale = 1): Promise<CapturedImage> {
    // Unlike the commands that go through `#whenAttached`, this rejects for the caller if the
    // window closes before its page is there.
    const { target } = await this.#attached.promise;
    const clip = { ...area, scale };
    const { data } = await target.session.send('Page.captureScreenshot', { clip, optimizeForSpeed: true });

    const png = Buffer.from(data, 'base64');
    // The size is read from the picture itself, because the display's scale factor and rounding
    // affect it besides `area` and `scale`.
    return { png, width: png.readUInt32BE(PNG_WIDTH_OFFSET), height: png.readUInt32BE(PNG_HEIGHT_OFFSET) };
  }

  async evaluate(expression: string, { userGesture = false } = {}): Promise<unknown> {
    const { session } = (await this.#attached.promise).target;
    return (await session.send('Runtime.evaluate', { expression, userGesture, returnByValue: true })).result
      .value;
  }

  // The browser's own menu on a text field offers both.
  replaceMisspelling(): void {}
  addWordToSpellCheckerDictionary(): void {}

  /**
   * For commands whose outcome nobody waits for. Those given before the page is attached are sent
   * afterwards, in the order of the calls.
   */
  #whenAttached(command: (target: PageTarget) => Promise<unknown>): void {
    unawaited(this.#attached.promise.then(({ target }) => command(target)));
  }

  /** The "leave this page?" question is the only moment at which a browser lets a close be refused. */
  #answerUnloadQuestions({ session }: PageTarget, navigation: Navigation): void {
    session.on('Page.javascriptDialogOpening', ({ type }) => {
      if (type !== 'beforeunload') return;

      // While the navigation is leaving the page, the question is accepted. Otherwise it is
      // refused, and the window hears of it only once that answer has settled, even if it failed,
      // so that the dialog is dealt with before the window decides whether to close.
      const accept = navigation.isLeaving;
      const answered = session.send('Page.handleJavaScriptDialog', { accept });
      if (accept) unawaited(answered);
      else answered.catch(() => {}).then(() => this.#context.onCloseRequested());
    });
  }

  /** The browser announces a request, then its window, which stays paused until it is let in or discarded. */
  #screenPopups(opener: PageTarget): void {
    let request: WindowOpenRequest | null = null;

    opener.session.on('Page.windowOpen', ({ url, windowName, windowFeatures }) => {
      const address = toProgramUrl(url || 'about:blank', this.#context.pages);
      request = { url: address, frameName: windowName, features: windowFeatures.join(',') };
    });

    opener.events.on('popup', (target) => {
      // The announcement is used up before the handler runs, so it can admit one window at most. A
      // pop-up that comes without one is discarded, like one that the handler denies.
      const announced = request;
      request = null;

      const answer = announced && this.#windowOpenHandler(announced);
      if (announced && answer?.action === 'allow') {
        this.#context.adoptPopup(target, { url: announced.url, options: answer.options ?? {} });
      } else {
        discard(target);
      }
    });
  }
}
