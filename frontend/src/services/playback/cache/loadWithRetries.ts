/*
 * Loads one picture or video by way of the queue for its priority, and tries again with growing
 * pauses when that fails. A slot in the queue is held only during an attempt, not during the pause
 * after it. The caller's isWanted decides whether a failure is worth another try, and onRetry
 * tells it that a pause begins.
 */
import { sleep } from '@shared/utils/sleep';
import { createRendererLogger } from '@/utils/logger';
import type { MediaElement } from '@/utils/playback/mediaElements';
import { pathForLog } from '@/utils/playback/mediaPaths';
import { mediaPerformanceMonitor } from '../budget/mediaPerformanceMonitor';
import type { MediaKind } from './cacheEntry';
import { type ElementLoadOptions, loadImageElement, loadVideoElement } from './elementLoaders';
import { LoadDroppedError } from './LoadQueue';
import { mediaLoadQueues } from './mediaLoadQueues';

export interface MediaLoad extends ElementLoadOptions {
  key: string;
  type: MediaKind;
  url: string;
  /** False once the cache has dropped the entry. */
  isWanted(): boolean;
  onRetry?(): void;
}

const RETRY_DELAYS_MS = [1000, 2000, 4000];

const logger = createRendererLogger('MediaLoader');

/**
 * The priority is read afresh for each attempt, so a caller that raises it on the same object also
 * speeds up later retries. The time recorded includes the wait in the queue, and failed attempts
 * are not recorded.
 */
async function attempt(load: MediaLoad): Promise<MediaElement> {
  const startTime = performance.now();
  const element = await mediaLoadQueues.enqueue<MediaElement>(load.priority, load.key, () =>
    load.type === 'video' ? loadVideoElement(load.url, load) : loadImageElement(load.url),
  );

  mediaPerformanceMonitor.recordVideoLoad({
    relPath: load.key,
    startTime,
    endTime: performance.now(),
    fromCache: false,
  });
  return element;
}

/** Each attempt queues anew, so that a missing file does not hold up the next slide while it waits. */
export async function loadWithRetries(load: MediaLoad): Promise<MediaElement> {
  const kind = load.type === 'video' ? 'Video' : 'Image';
  const name = pathForLog(load.key);

  for (let retries = 0; ; retries += 1) {
    try {
      return await attempt(load);
    } catch (cause) {
      if (cause instanceof LoadDroppedError) throw cause;

      const delayMs = RETRY_DELAYS_MS[retries];
      // Past the last delay the lookup gives undefined, which ends the loop after the fourth
      // attempt.
      if (delayMs === undefined || !load.isWanted()) {
        logger.error(`${kind} load failed after ${retries} retries: ${name}`, cause);
        throw new Error(`Failed to load ${load.type}: ${load.key}`, { cause });
      }

      logger.warn(
        `${kind} load failed, retry ${retries + 1}/${RETRY_DELAYS_MS.length} in ${delayMs}ms: ${name}`,
      );
      load.onRetry?.();
      await sleep(delayMs);
    }
  }
}
