import { pushTo } from '@backend/ipc/pushTo';
import { createLogger } from '@backend/utils/logger';
import type { AppPagePolicy } from '@backend/windows/appPagePolicy';
import { createBridgedWebPreferences } from '@backend/windows/mainWindowLoader';
import { ovenChannels } from '@shared/bridge/thumbnails';
import { type CanvasSize, PROJECTOR_CANVAS_SIZE } from '@shared/presets/canvas';
import { type CaptureRequest, type ClipBytesPayload, hasShapeOf } from '@shared/thumbnails/capture';
import { withTimeout } from '@shared/utils/withTimeout';
import type { Shell } from '@shell/shell';
import type { CapturedImage, ShellWindow } from '@shell/windows';
import { OvenCaptureError, RenderProtocol, readClipReply } from './renderProtocol';

const OVEN_ROUTE = '/preset-oven';

const LOAD_URL_TIMEOUT_MS = 20_000;
const PAGE_READY_TIMEOUT_MS = 8000;
const FIRST_CAPTURE_TIMEOUT_MS = 12_000;
const SUBSEQUENT_CAPTURE_TIMEOUT_MS = 8000;
const CLIP_CAPTURE_TIMEOUT_MS = 30_000;

const log = createLogger('PresetThumbnailOven');

export interface OvenHost {
  shell: Pick<Shell, 'app' | 'windows'>;
  pagePolicy: Pick<AppPagePolicy, 'mainIndexPath' | 'devServerOrigin'>;
}

/** One hidden window, from its making to its release. Whatever waits on it fails the moment that it goes. */
export class OvenPage {
  readonly window: ShellWindow;
  readonly replies = new RenderProtocol();
  private readonly announced = Promise.withResolvers<boolean>();
  private readonly life = new AbortController();
  private hasCaptured = false;
  private stagedRequestId: string | undefined;

  constructor(private readonly host: OvenHost) {
    this.window = host.shell.windows.create({
      ...PROJECTOR_CANVAS_SIZE,
      useContentSize: true,
      captureOnly: true,
      frame: false,
      skipTaskbar: true,
      // A throttled window stops painting, and its captures would show an earlier request.
      webPreferences: createBridgedWebPreferences(host.shell.app, { backgroundThrottling: false }),
    });

    this.window.on('closed', () => this.release('Oven window closed while capture in progress'));
    // A window whose page has crashed is neither closed nor destroyed.
    this.window.webContents.on('render-process-gone', (details) => {
      log.throttle('oven-renderer-gone', 60_000, 'error', 'Oven renderer process gone', details);
      this.release('Oven renderer process gone');
    });
  }

  get isAlive(): boolean {
    return !this.life.signal.aborted;
  }

  async load(): Promise<void> {
    const { devServerOrigin, mainIndexPath } = this.host.pagePolicy;
    const loading = devServerOrigin
      ? this.window.loadURL(`${devServerOrigin}/#${OVEN_ROUTE}`)
      : this.window.loadFile(mainIndexPath, { hash: OVEN_ROUTE });
    await withTimeout(this.whileAlive(loading), LOAD_URL_TIMEOUT_MS, {
      message: 'Oven page did not load in time',
    });

    const announcement = this.whileAlive(this.announced.promise);
    if (await withTimeout(announcement, PAGE_READY_TIMEOUT_MS, { fallback: false })) return;

    const warning = 'Oven page did not report ready in time; sending the first render request anyway';
    log.once('oven-page-ready-timeout', 'warn', warning);
  }

  markListening(): void {
    this.announced.resolve(true);
  }

  async captureStill(request: CaptureRequest, scale: number): Promise<CapturedImage> {
    const canvas = { width: request.width, height: request.height };
    const timeoutMs = this.hasCaptured ? SUBSEQUENT_CAPTURE_TIMEOUT_MS : FIRST_CAPTURE_TIMEOUT_MS;

    this.resizeTo(canvas);
    await this.render(request, timeoutMs);

    // A page that hangs after its reply would otherwise hold up the queue for good.
    const copying = this.whileAlive(this.window.webContents.capturePage({ x: 0, y: 0, ...canvas }, scale));
    const image = await withTimeout(copying, timeoutMs);

    // On a dense display the picture is larger than was asked for, but never of another shape.
    if (image.width < Math.floor(canvas.width * scale) || !hasShapeOf(canvas, image)) {
      throw new OvenCaptureError('Captured picture is not the requested size', 'capture-size-mismatch');
    }
    return image;
  }

  async captureClip(request: CaptureRequest, signal: AbortSignal): Promise<ClipBytesPayload> {
    const { requestId } = request;
    signal.throwIfAborted();
    signal.addEventListener('abort', () => this.replies.reject(requestId, signal.reason));

    try {
      this.resizeTo(request);
      return readClipReply(await this.render(request, CLIP_CAPTURE_TIMEOUT_MS));
    } catch (error) {
      this.clearStage();
      throw error;
    }
  }

  /** Stops the page's work on its last request, and takes that design down: it may be one that moves. */
  clearStage(): void {
    const requestId = this.stagedRequestId;
    this.stagedRequestId = undefined;
    if (requestId && this.isAlive) pushTo(this.window, ovenChannels.onRenderAbort, { requestId });
  }

  release(reason: string): void {
    if (!this.isAlive) return;

    this.life.abort(new Error(reason));
    if (!this.window.isDestroyed()) this.window.destroy();
  }

  private resizeTo({ width, height }: CanvasSize): void {
    this.life.signal.throwIfAborted();

    const current = this.window.getContentSize();
    if (current.width === width && current.height === height) return;

    this.window.setContentSize(width, height);
    const granted = this.window.getContentSize();
    if (granted.width < width || granted.height < height) {
      throw new OvenCaptureError(
        'Oven window could not be made as large as the picture',
        'viewport-too-small',
      );
    }
  }

  private async render(request: CaptureRequest, timeoutMs: number): Promise<unknown> {
    const awaited = this.whileAlive(this.replies.awaitReply(request.requestId, timeoutMs));
    this.stagedRequestId = request.requestId;
    pushTo(this.window, ovenChannels.onRenderRequest, request);

    const reply = await awaited;
    this.hasCaptured = true;
    return reply;
  }

  private whileAlive<Value>(work: Promise<Value>): Promise<Value> {
    const { signal } = this.life;

    return new Promise((resolve, reject) => {
      const fail = () => reject(signal.reason);
      if (signal.aborted) fail();

      signal.addEventListener('abort', fail);
      work.then(resolve, reject).finally(() => signal.removeEventListener('abort', fail));
    });
  }
}
