import { dirname, join } from 'node:path';
import { pathExists } from '@backend/utils/files/pathExists';
import { isPathWithinBase } from '@backend/utils/files/pathSecurity';
import { createLogger } from '@backend/utils/logger';
import { errorCode, errorFields } from '@shared/utils/errorName';
import { hashIntoIndex } from './hashIntoIndex';
import type { MediaIndexRow } from './indexRecords';
import type { MediaIndex } from './MediaIndex';

const DEFAULT_START_DELAY_MS = 20_000;
const DEFAULT_GAP_MS = 2_000;

const log = createLogger('MediaSha256Hasher');

/** Fills in the full digests that the index lacks, one file at a time, once start-up is over. */
export class MediaSha256Hasher {
  private readonly failed = new Set<string>();
  private running = false;
  private timer: NodeJS.Timeout | undefined;

  constructor(
    private readonly index: MediaIndex,
    private readonly userDataPath: string,
  ) {}

  start(): void {
    if (this.running) return;

    this.running = true;
    this.schedule(DEFAULT_START_DELAY_MS);
  }

  stop(): void {
    this.running = false;
    clearTimeout(this.timer);
  }

  /** False when nothing is left. Fails only when the index does. */
  async hashNext(): Promise<boolean> {
    const row = this.index.listUnhashed(this.failed.size + 1).find(({ id }) => !this.failed.has(id));
    if (row) await this.hash(row);

    return row !== undefined;
  }

  private async hash(row: MediaIndexRow): Promise<void> {
    const { id, relPath } = row;
    // The path comes back from a file that the operator can reach.
    const path = join(this.userDataPath, relPath);
    if (!isPathWithinBase(path, this.userDataPath)) {
      this.failed.add(id);
      log.warn('Media index row has an out-of-bounds path', { id });
      return;
    }

    try {
      await hashIntoIndex(this.index, row, path);
    } catch (error) {
      this.failed.add(id);

      // An item whose folder still stands keeps its row, which is what lets it be shown as broken and relinked.
      if (errorCode(error) === 'ENOENT' && !(await pathExists(dirname(path)))) this.index.remove(id);
      else
        log.throttle('media-sha256-failed', 60_000, 'warn', 'Media file could not be hashed', {
          id,
          ...errorFields(error),
        });
    }
  }

  private schedule(delayMs: number): void {
    this.timer = setTimeout(() => void this.tick(), delayMs).unref();
  }

  private async tick(): Promise<void> {
    try {
      if ((await this.hashNext()) && this.running) this.schedule(DEFAULT_GAP_MS);
      else this.stop();
    } catch (error) {
      log.error('Media sha256 backfill stopped', errorFields(error));
      this.stop();
    }
  }
}
