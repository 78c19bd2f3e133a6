import { randomUUID } from 'node:crypto';
import type { CaptureRequest, ClipBytesPayload } from '@shared/thumbnails/capture';
import { errorFields } from '@shared/utils/errorName';
import type { CapturedImage, ShellWebContents } from '@shell/windows';
import pLimit from 'p-limit';
import { IdleTeardown } from './IdleTeardown';
import { type OvenHost, OvenPage } from './OvenPage';
import { ovenLog as log } from './ovenLog';
import { OvenCaptureError } from './renderProtocol';

/** Longer than the gaps within one burst of captures, so that a burst pays for one window. */
const OVEN_IDLE_TEARDOWN_MS = 120_000;

type CaptureOrder = Omit<CaptureRequest, 'requestId' | 'mode'>;

interface Clip {
  requestId: string;
  presetId: string;
  controller: AbortController;
}

/** Answers false for a clip that has been cancelled already. */
function cancelClip({ requestId, controller }: Clip, reason: 'still-preempt' | 'explicit-cancel'): boolean {
  if (controller.signal.aborted) return false;

  log.info('Cancelling in-flight oven clip capture', { requestId, reason });
  controller.abort(new OvenCaptureError('Clip capture cancelled'));
  return true;
}

/** Draws designs out of sight, one at a time. It has a window only while captures keep coming. */
export class OvenWindow {
  private readonly queue = pLimit(1);
  private readonly idle = new IdleTeardown(OVEN_IDLE_TEARDOWN_MS, () => this.destroyIdleWindow());
  /** Those that wait in the queue, and the active one. */
  private readonly clips = new Set<Clip>();
  private activeClip: Clip | undefined;
  private page: OvenPage | undefined;
  private isStopped = false;

  constructor(private readonly host: OvenHost) {}

  /**
   * Someone is waiting for a still, so a clip that is being recorded gives way to it. The design is laid out
   * on its whole canvas, whatever the `scale` at which it is copied.
   */
  capture(order: CaptureOrder, scale = 1): Promise<CapturedImage> {
    if (this.activeClip) cancelClip(this.activeClip, 'still-preempt');

    return this.enqueue(async () => {
      const page = await this.ensureWindow();
      return page.captureStill({ ...order, requestId: randomUUID() }, scale);
    });
  }

  captureClip(order: CaptureOrder): Promise<ClipBytesPayload> {
    const clip = { requestId: randomUUID(), presetId: order.presetId, controller: new AbortController() };
    const { signal } = clip.controller;
    this.clips.add(clip);

    return this.enqueue(async () => {
      // Claimed first, so that a still can take its place while the window is being made.
      this.activeClip = clip;

      try {
        signal.throwIfAborted();
        const page = await this.ensureWindow();
        return await page.captureClip({ ...order, requestId: clip.requestId, mode: 'clip' }, signal);
      } finally {
        this.activeClip = undefined;
        this.clips.delete(clip);
      }
    });
  }

  /** Also one that still waits behind stills: it would otherwise be recorded while the screens are live. */
  cancelClipForPreset(presetId: string): boolean {
    return [...this.clips]
      .filter((clip) => clip.presetId === presetId)
      .map((clip) => cancelClip(clip, 'explicit-cancel'))
      .includes(true);
  }

  /** The oven's current page, provided that it is the sender of a message. */
  pageOf(sender: ShellWebContents): OvenPage | undefined {
    return this.page?.isAlive && this.page.window.webContents === sender ? this.page : undefined;
  }

  /** For good: what is running or queued fails at once. */
  stop(): void {
    this.isStopped = true;
    this.idle.dispose();
    this.page?.releaseWindow('Oven window stopping');
  }

  private enqueue<Outcome>(job: () => Promise<Outcome>): Promise<Outcome> {
    const clearIfLast = () => this.queue.pendingCount === 0 && this.page?.clearStage();
    return this.idle.track(() => this.queue(() => job().finally(clearIfLast)));
  }

  private destroyIdleWindow(): void {
    if (!this.page?.isAlive) return;

    log.debug('Destroying idle oven window');
    this.page.releaseWindow('Oven window released while idle');
  }

  private async ensureWindow(): Promise<OvenPage> {
    if (this.page?.isAlive) return this.page;
    if (this.isStopped) throw new Error('Oven window stopped');

    log.debug('Oven window not running — creating before capture');
    const page = new OvenPage(this.host);
    this.page = page;

    try {
      await page.start();
    } catch (error) {
      const message = 'Oven window failed to start; tearing down partial window';
      if (!this.isStopped) log.throttle('oven-start-failed', 60_000, 'error', message, errorFields(error));

      page.releaseWindow('Oven window failed to start');
      throw error;
    }

    if (!page.isAlive) throw new Error('Oven window failed to restart');
    return page;
  }
}
