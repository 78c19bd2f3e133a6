import { readFileHead } from '@backend/utils/files/readFileHead';
import type { MediaCacheStats } from '@shared/bridge/media';
import { LRUCache } from 'lru-cache';

const MEBIBYTE = 1024 ** 2;
const MAX_BYTES = 100 * MEBIBYTE;

/** The first bytes of videos that are coming up, read ahead so that the disk is warm when they go live. */
export class FirstChunkCache {
  // Only ever asked with `has`, which leaves the order alone: the oldest entry is the first to go.
  private readonly chunks = new LRUCache<string, Buffer>({
    maxSize: MAX_BYTES,
    sizeCalculation: (chunk) => Math.max(chunk.length, 1),
  });

  async preload(fullPath: string, chunkSize: number): Promise<void> {
    if (this.chunks.has(fullPath)) return;

    this.chunks.set(fullPath, await readFileHead(fullPath, Math.min(chunkSize, MAX_BYTES)));
  }

  getStats(): MediaCacheStats {
    const { size: itemCount, calculatedSize: currentSize } = this.chunks;

    return {
      itemCount,
      currentSize,
      maxSize: MAX_BYTES,
      currentSizeMB: (currentSize / MEBIBYTE).toFixed(2),
      maxSizeMB: (MAX_BYTES / MEBIBYTE).toFixed(2),
    };
  }
}
