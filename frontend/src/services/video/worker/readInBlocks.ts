import type { MediaRange } from '@shared/bridge/mediaNormalize';
import type { ReadRange } from '../probe/rangeInput';

const BLOCK_BYTES = 2 * 1024 ** 2;
/** Picture and sound may be read in two places of the file, each with the block ahead of it. */
const BLOCKS_KEPT = 6;

/**
 * For a file that is read from end to end. The toolkit asks for a frame or two at a time, and a trip to the
 * main process for each would cost more than decoding them.
 */
export function readInBlocks(readRange: ReadRange, blockBytes = BLOCK_BYTES): ReadRange {
  const recentBlocks = new Map<number, Promise<MediaRange>>();

  function blockAt(start: number): Promise<MediaRange> {
    const block = recentBlocks.get(start) ?? readRange(start, start + blockBytes);
    block.catch(() => recentBlocks.delete(start));

    recentBlocks.delete(start);
    recentBlocks.set(start, block);
    for (const stale of [...recentBlocks.keys()].slice(0, -BLOCKS_KEPT)) recentBlocks.delete(stale);
    return block;
  }

  return async (start, end) => {
    const bytes = new Uint8Array(end - start);
    let position = start;
    let totalSize: number;

    do {
      const blockStart = position - (position % blockBytes);
      const block = await blockAt(blockStart);
      const part = block.bytes.subarray(position - blockStart, end - blockStart);

      totalSize = block.totalSize;
      if (blockStart + blockBytes < totalSize) void blockAt(blockStart + blockBytes);
      if (part.length === 0) break;

      bytes.set(part, position - start);
      position += part.length;
    } while (position < end);

    return { bytes: bytes.subarray(0, position - start), totalSize };
  };
}
