/*
 * Works through poster requests in order, with a pause after each attempt so that extraction
 * doesn't run without a break. `requests` holds the current request of each video and `due` holds
 * those ready to be tried. A failed request leaves `due` and returns by a timer, so the others go
 * on while it waits.
 */
import { errorName } from '@shared/utils/errorName';
import { sleep } from '@shared/utils/sleep';
import { createRendererLogger } from '@/utils/logger';

const START_DELAY_MS = 300;
const GAP_MS = 200;
const RETRY_DELAYS_MS = [2000, 10_000, 60_000];

interface PosterRequest {
  id: string;
  relPath: string;
  failures: number;
}

const logger = createRendererLogger('VideoPosters');

/** Takes the posters of videos one at a time. A video that keeps failing is left alone until its file changes. */
export class VideoPosterQueue {
  /** Every video that waits, is being tried or was given up. */
  private readonly requests = new Map<string, PosterRequest>();
  private readonly due: PosterRequest[] = [];
  private isDraining = false;

  /** `takePoster` answers whether a poster was stored. */
  constructor(private readonly takePoster: (id: string, relPath: string) => Promise<boolean>) {}

  request(id: string, relPath: string): boolean {
    // The same path is refused even after the queue gave up on it. A new path replaces the entry
    // and starts again with no failures.
    if (this.requests.get(id)?.relPath === relPath) return false;

    const request = { id, relPath, failures: 0 };
    this.requests.set(id, request);
    this.enqueue(request);
    return true;
  }

  private enqueue(request: PosterRequest): void {
    this.due.push(request);
    // `drain` sets its flag before its first await, so two loops can't run at once.
    if (!this.isDraining) void this.drain();
  }

  private async drain(): Promise<void> {
    this.isDraining = true;
    await sleep(START_DELAY_MS);

    for (let request = this.due.shift(); request; request = this.due.shift()) {
      // A request that was replaced while it waited is no longer the one in the map, and is
      // dropped here.
      if (!this.isCurrent(request)) continue;

      await this.attempt(request);
      await sleep(GAP_MS);
    }

    this.isDraining = false;
  }

  private async attempt(request: PosterRequest): Promise<void> {
    const { id, relPath } = request;

    const isStored = await this.takePoster(id, relPath).catch((error: unknown) => {
      logger.throttle('video-poster-failed', 60_000, 'warn', 'Video poster extraction failed', {
        id,
        error: errorName(error),
      });
      return false;
    });

    if (isStored) this.requests.delete(id);
    else this.retryOrGiveUp(request);
  }

  private retryOrGiveUp(request: PosterRequest): void {
    // Failures 0, 1 and 2 wait 2, 10 and 60 seconds. The fourth failure finds no delay, and the
    // request is given up.
    const delayMs = RETRY_DELAYS_MS[request.failures];
    request.failures += 1;

    if (delayMs === undefined)
      logger.once(
        `video-poster-given-up:${request.id}`,
        'warn',
        'Video poster gave up after retries',
        request,
      );
    else setTimeout(() => this.enqueue(request), delayMs);
  }

  private isCurrent(request: PosterRequest): boolean {
    return this.requests.get(request.id) === request;
  }
}
