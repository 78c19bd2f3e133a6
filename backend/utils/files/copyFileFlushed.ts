import { chmodSync, closeSync, copyFileSync, fsyncSync, openSync } from 'node:fs';
import { chmod, copyFile, open } from 'node:fs/promises';

/** A copy inherits its source's mode, and a read-only file can be neither flushed nor replaced on Windows. */
const WRITABLE = 0o644;

/** Copies through to the disk. Renamed before that, a copy may hold only zeros after a power cut. */
export async function copyFileFlushed(from: string, to: string): Promise<void> {
  await copyFile(from, to);
  await chmod(to, WRITABLE);

  await using file = await open(to, 'r+');
  await file.sync();
}

export function copyFileFlushedSync(from: string, to: string): void {
  copyFileSync(from, to);
  chmodSync(to, WRITABLE);

  const descriptor = openSync(to, 'r+');
  try {
    fsyncSync(descriptor);
  } finally {
    closeSync(descriptor);
  }
}
