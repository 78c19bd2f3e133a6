import { randomUUID } from 'node:crypto';
import { mkdirSync, writeFileSync } from 'node:fs';
import { mkdir, writeFile } from 'node:fs/promises';
import { dirname } from 'node:path';
import { removeQuietly } from './removeQuietly';
import { removeWithRetrySync, renameWithRetry, renameWithRetrySync } from './renameWithRetry';

const temporaryPathFor = (path: string) => `${path}.${randomUUID()}.tmp`;

/** Replaces a file so that a crash leaves the old content or the new, never a mix. Makes missing folders. */
export async function writeFileAtomic(path: string, content: string | Uint8Array): Promise<void> {
  await mkdir(dirname(path), { recursive: true });
  await writeThenRename(temporaryPathFor(path), path, content);
}

/** The atomic write itself, for a caller that names the temporary file and wants no folder made. */
export async function writeThenRename(
  temporaryPath: string,
  path: string,
  content: string | Uint8Array,
): Promise<void> {
  try {
    await writeFile(temporaryPath, content, { flush: true });
    await renameWithRetry(temporaryPath, path);
  } catch (error) {
    await removeQuietly(temporaryPath);
    throw error;
  }
}

export function writeFileAtomicSync(path: string, content: string | Uint8Array, mode?: number): void {
  const temporaryPath = temporaryPathFor(path);
  mkdirSync(dirname(path), { recursive: true });

  try {
    writeFileSync(temporaryPath, content, { flush: true, mode });
    renameWithRetrySync(temporaryPath, path);
  } catch (error) {
    removeWithRetrySync(temporaryPath);
    throw error;
  }
}
