import { dirname } from 'node:path';
import { pathExists } from '@backend/utils/files/pathExists';
import { createLogger } from '@backend/utils/logger';
import { generateImageThumb } from './imageThumb';
import { removeSupersededThumbs } from './thumbFiles';

const DEFAULT_START_DELAY_MS = 500;
const DEFAULT_GAP_MS = 150;

const log = createLogger('MediaThumbnailQueue');

export interface ThumbnailJob {
  id: string;
  originalPath: string;
  thumbPath: string;
}

/** Makes missing photo thumbnails one at a time, after the listing that noticed them has been answered. */
export class MediaThumbnailQueue {
  /** The job in flight stays here until it ends, so that it cannot be queued twice. */
  private readonly pending = new Map<string, ThumbnailJob>();
  private readonly failed = new Set<string>();

  constructor(private readonly onGenerated: (id: string) => void) {}

  enqueue(job: ThumbnailJob): boolean {
    if (this.pending.has(job.id) || this.failed.has(job.id)) return false;

    if (this.pending.size === 0) this.scheduleNext(DEFAULT_START_DELAY_MS);
    this.pending.set(job.id, job);
    return true;
  }

  private scheduleNext(delayMs: number): void {
    setTimeout(() => void this.generateNext(), delayMs).unref();
  }

  private async generateNext(): Promise<void> {
    const [job] = this.pending.values();
    if (!job) return;

    const generated = await generateImageThumb(job.originalPath, job.thumbPath);

    if (generated) {
      await removeSupersededThumbs(dirname(job.thumbPath));
    } else if (await pathExists(job.originalPath)) {
      // A photo that was only deleted meanwhile may come back; one that cannot be read is not tried again.
      this.failed.add(job.id);
      log.throttle('media-thumb-declined', 60_000, 'warn', 'Thumbnail could not be generated', {
        id: job.id,
      });
    } else {
      log.throttle(
        'media-thumb-source-vanished',
        60_000,
        'warn',
        'Thumbnail source vanished before generation',
        { id: job.id },
      );
    }

    this.pending.delete(job.id);
    if (this.pending.size > 0) this.scheduleNext(DEFAULT_GAP_MS);
    if (generated) this.onGenerated(job.id);
  }
}
