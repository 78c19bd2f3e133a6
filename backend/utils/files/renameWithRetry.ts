import { renameSync, rmSync } from 'node:fs';
import { rename } from 'node:fs/promises';
import { errorCode } from '@shared/utils/errorName';
import { sleep } from '@shared/utils/sleep';

// On Windows a virus scanner or the indexer briefly holds a file that was just written.
const SHARING_ERRORS = new Set(['EPERM', 'EACCES', 'EBUSY']);
const RETRY_DELAYS_MS = [10, 20, 40, 80, 160, 320, 640, 1280];
const SYNC_RETRY_DELAYS_MS = [20, 40, 80, 160];

interface RenameOperations<Done> {
  rename?: (from: string, to: string) => Done;
  wait?: (delayMs: number) => Done;
  platform?: string;
}

export async function renameWithRetry(
  from: string,
  to: string,
  { rename: move = rename, wait = sleep, platform = process.platform }: RenameOperations<Promise<void>> = {},
): Promise<void> {
  for (const delayMs of RETRY_DELAYS_MS) {
    try {
      return await move(from, to);
    } catch (error) {
      if (!isSharingError(error, platform)) throw error;
      await wait(delayMs);
    }
  }
  await move(from, to);
}

/** Blocks the main thread for up to 300 ms on Windows: prefer `renameWithRetry`. */
export function renameWithRetrySync(
  from: string,
  to: string,
  { rename: move = renameSync, ...waiting }: RenameOperations<void> = {},
): void {
  whileHeldSync(() => move(from, to), waiting);
}

/** Blocks like `renameWithRetrySync`. A file that is not there is no failure. */
export function removeWithRetrySync(path: string): void {
  whileHeldSync(() => rmSync(path, { force: true }));
}

function whileHeldSync(
  change: () => void,
  { wait = blockFor, platform = process.platform }: Omit<RenameOperations<void>, 'rename'> = {},
): void {
  for (const delayMs of SYNC_RETRY_DELAYS_MS) {
    try {
      change();
      return;
    } catch (error) {
      if (!isSharingError(error, platform)) throw error;
      wait(delayMs);
    }
  }
  change();
}

function isSharingError(error: unknown, platform: string): boolean {
  return platform === 'win32' && SHARING_ERRORS.has(errorCode(error));
}

function blockFor(delayMs: number): void {
  Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, delayMs);
}
