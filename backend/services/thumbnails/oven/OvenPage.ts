/*
 * Drives the hidden window in which presets are drawn. `start` loads the page and waits for
 * `markListening`. After that a capture pushes a request to the page and waits for the reply with
 * the same id, which others deliver through `protocol` or `clipProtocol`. A still is then copied
 * from the window, while a clip's bytes come in the reply itself. All these waits run through
 * `whileAlive`, so `releaseWindow` ends them together. A released page cannot be started again.
 */
import { pushTo } from '@backend/ipc/pushTo';
import type { AppPagePolicy } from '@backend/windows/appPagePolicy';
import { createBridgedWebPreferences } from '@backend/windows/mainWindowLoader';
import { ovenChannels } from '@shared/bridge/thumbnails';
import { PROJECTOR_CANVAS_SIZE } from '@shared/presets/canvas';
import type { CaptureRequest, ClipBytesPayload } from '@shared/thumbnails/capture';
import { errorMessage } from '@shared/utils/errorName';
import { withTimeout } from '@shared/utils/withTimeout';
import type { Shell } from '@shell/shell';
import type { CapturedImage, ShellWindow } from '@shell/windows';
import {
  captureCanvasArea,
  isProjectorCanvas,
  restoreProjectorSize,
  sizeWindowToCanvas,
} from './canvasCapture';
import { ovenLog as log } from './ovenLog';
import { RenderProtocol, withRenderTimeout } from './renderProtocol';

const OVEN_ROUTE = '/preset-oven';
const OVEN_LOAD_URL_KEY = 'oven-load-url-timeout';

const LOAD_URL_TIMEOUT_MS = 20_000;
const PAGE_READY_TIMEOUT_MS = 8000;
/**
 * The first capture gets longer, 12 seconds instead of 8, until the page has answered once.
 */
const FIRST_CAPTURE_TIMEOUT_MS = 12_000;
const SUBSEQUENT_CAPTURE_TIMEOUT_MS = 8000;
const CLIP_CAPTURE_TIMEOUT_MS = 30_000;

/**
 * With a `devServerOrigin` the page comes from that server, otherwise from the file at
 * `mainIndexPath`.
 */
export interface OvenHost {
  shell: Pick<Shell, 'app' | 'windows'>;
  pagePolicy: Pick<AppPagePolicy, 'mainIndexPath' | 'devServerOrigin'>;
}

function buildWindow({ app, windows }: OvenHost['shell']): ShellWindow {
  return windows.create({
    ...PROJECTOR_CANVAS_SIZE,
    useContentSize: true,
    captureOnly: true,
    frame: false,
    skipTaskbar: true,
    // A throttled window stops painting, and its captures would show an earlier request.
    webPreferences: createBridgedWebPreferences(app, { backgroundThrottling: false }),
  });
}

/** One hidden window, from its making to its release. Whatever waits on it fails the moment that it goes. */
export class OvenPage {
  readonly window: ShellWindow;
  readonly protocol = new RenderProtocol<void>();
  readonly clipProtocol = new RenderProtocol<ClipBytesPayload>();
  private readonly announced = Promise.withResolvers<boolean>();
  /**
   * Aborted once, on release, with the error that every waiting call then fails with.
   */
  private readonly life = new AbortController();
  private firstCapture = true;
  /**
   * The last request pushed to the page, kept so that `clearStage` can name it.
   */
  private stagedRequestId: string | undefined;

  constructor(private readonly host: OvenHost) {
    this.window = buildWindow(host.shell);
    this.attachWindowListeners();
  }

  get isAlive(): boolean {
    return !this.life.signal.aborted;
  }

  /**
   * Rejects when loading fails or takes over 20 seconds. A page that loads but stays silent for 8
   * more is used all the same.
   */
  async start(): Promise<void> {
    const { devServerOrigin, mainIndexPath } = this.host.pagePolicy;
    const loading = devServerOrigin
      ? this.window.loadURL(`${devServerOrigin}/#${OVEN_ROUTE}`)
      : this.window.loadFile(mainIndexPath, { hash: OVEN_ROUTE });
    await withRenderTimeout(this.whileAlive(loading), OVEN_LOAD_URL_KEY, LOAD_URL_TIMEOUT_MS);
    log.debug('Oven window finished initial load');

    const announcement = this.whileAlive(this.announced.promise);
    if (await withTimeout(announcement, PAGE_READY_TIMEOUT_MS, { fallback: false })) return;

    const warning = 'Oven page did not report ready in time; sending the first render request anyway';
    log.once('oven-page-ready-timeout', 'warn', warning);
  }

  markListening(): void {
    // Calling this early or twice does no harm: the promise keeps its first result until `start`
    // looks at it.
    this.announced.resolve(true);
  }

  async captureStill(request: CaptureRequest, scale: number): Promise<CapturedImage> {
    if (!this.isAlive) throw new Error('Oven window destroyed during capture');

    // The limit applies to the reply and to the copying separately, so a first still can take up
    // to 24 seconds.
    const timeoutMs = this.firstCapture ? FIRST_CAPTURE_TIMEOUT_MS : SUBSEQUENT_CAPTURE_TIMEOUT_MS;
    const isResized = !isProjectorCanvas(request);

    try {
      // Inside the `try`, so that the size is restored even when the window could not be made to
      // fit.
      sizeWindowToCanvas(this.window, request);
      await this.render(this.protocol, request, timeoutMs);

      // A page that hangs after its reply would otherwise hold up the queue for good.
      const copying = this.whileAlive(captureCanvasArea(this.window, request, scale));
      return await withRenderTimeout(copying, request.requestId, timeoutMs);
    } finally {
      if (isResized && this.isAlive) this.restoreWindowSize();
    }
  }

  async captureClip(request: CaptureRequest, signal: AbortSignal): Promise<ClipBytesPayload> {
    // A clip cancelled before its turn ends here, and the page never hears of it.
    signal.throwIfAborted();
    if (!this.isAlive) throw new Error('Oven window destroyed during clip capture');

    // Ends the wait at once instead of after 30 seconds. The `finally` below then tells the page
    // to stop.
    signal.addEventListener('abort', () => this.clipProtocol.reject(request.requestId, signal.reason));
    try {
      return await this.render(this.clipProtocol, request, CLIP_CAPTURE_TIMEOUT_MS);
    } finally {
      this.clearStage();
    }
  }

  /** Stops the page's work on its last request, and takes that design down: it may be one that moves. */
  clearStage(): void {
    const requestId = this.stagedRequestId;
    // Forgotten before the push, so a second call sends nothing.
    this.stagedRequestId = undefined;
    if (requestId && this.isAlive) pushTo(this.window, ovenChannels.onRenderAbort, { requestId });
  }

  releaseWindow(reason: string): void {
    // Crash, close and an ordinary release can all lead here, and only the first has an effect.
    if (!this.isAlive) return;
    // Aborting comes before `destroy`, so the `closed` listener finds the page no longer alive and
    // does not report an intended release as a crash.
    this.life.abort(new Error(reason));

    try {
      if (!this.window.isDestroyed()) this.window.destroy();
    } catch (error) {
      log.error('Error destroying oven window:', errorMessage(error));
    }
  }

  private attachWindowListeners(): void {
    const { webContents } = this.window;

    webContents.on('did-fail-load', ({ errorCode, errorDescription, url }) => {
      // Not the address itself, which can hold the user's name.
      const source = url.startsWith('file:') ? 'file' : 'served';
      log.error('Oven window failed to load:', { errorCode, errorDescription, source });
    });

    // A window whose page has crashed is neither closed nor destroyed.
    webContents.on('render-process-gone', (details) => {
      if (!this.isAlive) return;
      log.throttle('oven-renderer-gone', 60_000, 'error', 'Oven renderer process gone', details);
      this.releaseWindow('Oven renderer process gone');
    });

    this.window.on('closed', () => {
      if (!this.isAlive) return;
      log.warn('Oven window closed (renderer crash or shutdown)');
      this.releaseWindow('Oven window closed while capture in progress');
    });
  }

  private restoreWindowSize(): void {
    try {
      restoreProjectorSize(this.window);
    } catch (error) {
      log.error('Oven window could not be restored to the projector size', errorMessage(error));
    }
  }

  private async render<Reply>(replies: RenderProtocol<Reply>, request: CaptureRequest, timeoutMs: number) {
    // The wait is registered before the request is sent, so that a quick reply cannot arrive with
    // nobody waiting for it.
    const awaited = this.whileAlive(replies.awaitReady(request.requestId, timeoutMs));
    this.stagedRequestId = request.requestId;
    pushTo(this.window, ovenChannels.onRenderRequest, request);

    const reply = await awaited;
    // Reached only after a reply. If the first request times out, the next one still gets the
    // longer limit.
    this.firstCapture = false;
    return reply;
  }

  /**
   * Settles as `work` does, or rejects with the reason for the release if that comes first. The
   * work itself is not stopped; its later result is ignored.
   */
  private whileAlive<Value>(work: Promise<Value>): Promise<Value> {
    const { signal } = this.life;

    return new Promise((resolve, reject) => {
      const fail = () => reject(signal.reason);
      // A signal that has already been aborted does not fire again, so the listener alone would
      // wait forever.
      if (signal.aborted) fail();

      signal.addEventListener('abort', fail);
      // One signal serves the window's whole life, so each finished wait takes its listener away
      // again.
      work.then(resolve, reject).finally(() => signal.removeEventListener('abort', fail));
    });
  }
}
