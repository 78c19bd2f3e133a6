import { randomUUID } from 'node:crypto';
import { open, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { MAX_ENCODED_BYTES } from '@shared/media/video/encodeLimits';
import { type NormalizeTarget, normalizeTempFileName } from '@shared/media/video/normalizeJob';

const MAX_CHUNK_BYTES = 8 * 1024 ** 2;

export interface SinkJob extends NormalizeTarget {
  handle: string;
  itemDir: string;
  tempPath: string;
}

/** The files into which running encodes write: one for each item and kind at a time. */
export class NormalizeSink {
  private readonly jobs = new Map<string, SinkJob>();

  /** What a quit left in the file is thrown away, never resumed. */
  async begin(itemDir: string, target: NormalizeTarget): Promise<SinkJob> {
    const isTaken = this.jobs
      .values()
      .some((job) => job.mediaId === target.mediaId && job.kind === target.kind);
    if (isTaken) throw new Error('normalize job already in flight');

    const job = {
      ...target,
      handle: randomUUID(),
      itemDir,
      tempPath: join(itemDir, normalizeTempFileName(target)),
    };
    this.jobs.set(job.handle, job);

    try {
      await writeFile(job.tempPath, '');
      return job;
    } catch (error) {
      this.jobs.delete(job.handle);
      throw error;
    }
  }

  /** Positions need not rise: the muxer goes back to finish what it wrote first. */
  async append(handle: string, bytes: Uint8Array, position: number): Promise<void> {
    const job = this.jobs.get(handle);

    if (!job) throw new Error('unknown handle');
    if (!Number.isInteger(position) || position < 0) throw new Error('bad position');
    if (bytes.length > MAX_CHUNK_BYTES) throw new Error('chunk too large');
    if (position + bytes.length > MAX_ENCODED_BYTES) throw new Error('output too large');

    await using file = await open(job.tempPath, 'r+');
    const { bytesWritten } = await file.write(bytes, 0, bytes.length, position);
    if (bytesWritten < bytes.length) throw new Error('chunk written in part');
  }

  /** Ends a job's writing. Its file is then the caller's to install or discard. */
  take(handle: string): SinkJob | undefined {
    const job = this.jobs.get(handle);

    this.jobs.delete(handle);
    return job;
  }

  takeAll(): SinkJob[] {
    return [...this.jobs.keys()].flatMap((handle) => this.take(handle) ?? []);
  }
}
