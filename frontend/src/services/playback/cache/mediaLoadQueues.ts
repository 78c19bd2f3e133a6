import { createRendererLogger } from '@/utils/logger';
import { LoadQueue } from './LoadQueue';

/** By priority: the frame about to be shown, then the three that follow it. */
const DEFAULT_LIMITS = [1, 2, 3, 1];
const FIRST_LOW_PRIORITY = 2;
const MOST_CONCURRENT_LOADS = 6;

const logger = createRendererLogger('MediaLoadQueues');

export const isLowPriority = (priority: number) => priority >= FIRST_LOW_PRIORITY;

/** A queue for each priority, so that preloading never holds up the frame about to be shown. */
class MediaLoadQueues {
  readonly #lanes = DEFAULT_LIMITS.map((limit) => ({ queue: new LoadQueue(limit), loads: 0, totalMs: 0 }));

  async enqueue<Result>(priority: number, name: string, task: () => Promise<Result>): Promise<Result> {
    const lane = this.#lanes[priority];
    if (!lane) throw new Error(`Invalid priority: ${priority}`);

    const queuedAt = performance.now();
    const result = await lane.queue.enqueue(name, task);
    lane.loads += 1;
    lane.totalMs += performance.now() - queuedAt;
    return result;
  }

  /** Has a load that still waits go with the more urgent ones. */
  hurry(name: string, priority: number): void {
    for (const { queue } of this.#lanes.slice(priority + 1)) {
      const load = queue.take(name);
      if (load) this.#lanes[priority]?.queue.add(load);
    }
  }

  /** Slow loads lower a queue's limit by one, and quick ones raise it. */
  autoTune(): void {
    for (const { queue, loads, totalMs } of this.#lanes.filter((lane) => lane.loads > 0)) {
      const averageMs = totalMs / loads;

      if (averageMs > 1000) queue.setLimit(queue.limit - 1);
      else if (averageMs < 300 && queue.limit < MOST_CONCURRENT_LOADS) queue.setLimit(queue.limit + 1);
    }
  }

  clearLowPriority(): void {
    logger.warn('Clearing low priority queues');
    for (const { queue } of this.#lanes.slice(FIRST_LOW_PRIORITY)) queue.clear();
  }
}

export const mediaLoadQueues = new MediaLoadQueues();
