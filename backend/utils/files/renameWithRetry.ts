import { type RmOptions, renameSync, rmSync } from 'node:fs';
import { rename, rm } from 'node:fs/promises';
import { errorCode } from '@shared/utils/errorName';
import { sleep } from '@shared/utils/sleep';

// On Windows a virus scanner or the indexer briefly holds a file that was just written.
const SHARING_ERRORS = new Set(['EPERM', 'EACCES', 'EBUSY']);
const RETRY_DELAYS_MS = [10, 20, 40, 80, 160, 320, 640, 1280];
const SYNC_RETRY_DELAYS_MS = [20, 40, 80, 160];

interface Waiting<Done> {
  wait?: (delayMs: number) => Done;
  platform?: string;
}

interface RenameOperations<Done> extends Waiting<Done> {
  rename?: (from: string, to: string) => Done;
}

export function renameWithRetry(
  from: string,
  to: string,
  { rename: move = rename, ...waiting }: RenameOperations<Promise<void>> = {},
): Promise<void> {
  return whileHeld(() => move(from, to), waiting);
}

/** A file that is not there is no failure, unless the options say otherwise. */
export function removeWithRetry(path: string, options: RmOptions = { force: true }): Promise<void> {
  return whileHeld(() => rm(path, options));
}

/** With all that is in it. */
export function removeFolderWithRetry(path: string): Promise<void> {
  return removeWithRetry(path, { recursive: true, force: true });
}

async function whileHeld(
  change: () => Promise<void>,
  { wait = sleep, platform = process.platform }: Waiting<Promise<void>> = {},
): Promise<void> {
  for (const delayMs of RETRY_DELAYS_MS) {
    try {
      return await change();
    } catch (error) {
      if (!isSharingError(error, platform)) throw error;
      await wait(delayMs);
    }
  }
  await change();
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
  { wait = blockFor, platform = process.platform }: Waiting<void> = {},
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
