import { randomUUID } from 'node:crypto';
import { createLogger } from '@backend/utils/logger';
import type { CaptureRequest, ClipBytesPayload } from '@shared/thumbnails/capture';
import { errorFields } from '@shared/utils/errorName';
import type { CapturedImage, ShellWebContents } from '@shell/windows';
import pLimit from 'p-limit';
import { type OvenHost, OvenPage } from './OvenPage';
import { OvenCaptureError } from './renderProtocol';

/** Longer than the gaps within one burst of captures, so that a burst pays for one window. */
const OVEN_IDLE_TEARDOWN_MS = 120_000;

const log = createLogger('PresetThumbnailOven');

type CaptureOrder = Omit<CaptureRequest, 'requestId' | 'mode'>;

/** Draws designs out of sight, one at a time. It has a window only while captures keep coming. */
export class OvenWindow {
  private readonly inTurn = pLimit(1);
  private page: OvenPage | undefined;
  private activeClip: { presetId: string; controller: AbortController } | undefined;
  private unsettled = 0;
  private idleTimer: NodeJS.Timeout | undefined;
  private isStopped = false;

  constructor(private readonly host: OvenHost) {}

  /**
   * Someone is waiting for a still, so a clip that is being recorded gives way to it. The design is laid out
   * on its whole canvas, whatever the `scale` at which it is copied.
   */
  capture(order: CaptureOrder, scale = 1): Promise<CapturedImage> {
    this.cancelActiveClip();

    return this.enqueue(async () => {
      const page = await this.ensurePage();
      return page.captureStill({ ...order, requestId: randomUUID() }, scale);
    });
  }

  captureClip(order: CaptureOrder): Promise<ClipBytesPayload> {
    return this.enqueue(async () => {
      // Claimed first, so that it can be cancelled while the window is still being made.
      const controller = new AbortController();
      this.activeClip = { presetId: order.presetId, controller };

      try {
        const page = await this.ensurePage();
        return await page.captureClip({ ...order, requestId: randomUUID(), mode: 'clip' }, controller.signal);
      } finally {
        this.activeClip = undefined;
      }
    });
  }

  cancelClipForPreset(presetId: string): boolean {
    if (this.activeClip?.presetId !== presetId) return false;

    this.cancelActiveClip();
    return true;
  }

  /** The oven's current page, provided that it is the sender of a message. */
  pageOf(sender: ShellWebContents): OvenPage | undefined {
    return this.page?.isAlive && this.page.window.webContents === sender ? this.page : undefined;
  }

  /** For good: what is running or queued fails at once. */
  stop(): void {
    this.isStopped = true;
    clearTimeout(this.idleTimer);
    this.page?.release('Oven window stopping');
  }

  private cancelActiveClip(): void {
    this.activeClip?.controller.abort(new OvenCaptureError('Clip capture cancelled'));
    this.activeClip = undefined;
  }

  private async enqueue<Outcome>(job: () => Promise<Outcome>): Promise<Outcome> {
    clearTimeout(this.idleTimer);
    this.unsettled += 1;

    try {
      return await this.inTurn(job);
    } finally {
      this.unsettled -= 1;
      if (this.unsettled === 0 && !this.isStopped) {
        this.page?.clearStage();
        const release = () => this.page?.release('Oven window released while idle');
        this.idleTimer = setTimeout(release, OVEN_IDLE_TEARDOWN_MS);
      }
    }
  }

  private async ensurePage(): Promise<OvenPage> {
    if (this.page?.isAlive) return this.page;
    if (this.isStopped) throw new Error('Oven window stopped');

    const page = new OvenPage(this.host);
    this.page = page;

    try {
      await page.load();
      return page;
    } catch (error) {
      const message = 'Oven window failed to start; tearing down partial window';
      if (!this.isStopped) log.throttle('oven-start-failed', 60_000, 'error', message, errorFields(error));

      page.release('Oven window failed to start');
      throw error;
    }
  }
}
