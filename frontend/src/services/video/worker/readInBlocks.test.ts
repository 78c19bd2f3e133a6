/*
 * Checks the block reader on a file of 95 bytes, each equal to its index, in blocks of 10, so that
 * a wrong offset shows in the bytes.
 */
import { expect, test, vi } from 'vitest';
import { readInBlocks } from './readInBlocks';

const FILE = Uint8Array.from({ length: 95 }, (_, index) => index);

function openFile() {
  const readRange = vi.fn(async (start: number, end: number) => ({
    bytes: FILE.slice(start, end),
    totalSize: FILE.length,
  }));
  return { readRange, read: readInBlocks(readRange, 10) };
}

// 8 to 91 spans ten blocks, 90 to 120 is cut at 95, and 100 to 110 gives no bytes but still the
// size.
test.each([
  [0, 0],
  [3, 7],
  [10, 20],
  [8, 91],
  [90, 120],
  [100, 110],
])('answers %i to %i as the file would', async (start, end) => {
  expect(await openFile().read(start, end)).toEqual({ bytes: FILE.slice(start, end), totalSize: 95 });
});

test('fetches each block once on the way through the file, and does not keep them all', async () => {
  const { read, readRange } = openFile();

  for (let start = 0; start < FILE.length; start += 3) await read(start, start + 3);
  // 95 bytes make ten blocks, the last one of 5.
  expect(readRange).toHaveBeenCalledTimes(10);

  readRange.mockClear();
  // Only the last six blocks are kept, so the first must be fetched again.
  await read(0, 3);
  expect(readRange).toHaveBeenCalledWith(0, 10);
});

test('a block that could not be read is asked for again', async () => {
  const { read, readRange } = openFile();
  readRange.mockRejectedValueOnce(new Error('source-read-failed'));

  await expect(read(0, 3)).rejects.toThrow('source-read-failed');
  expect((await read(0, 3)).bytes).toEqual(FILE.slice(0, 3));
});
