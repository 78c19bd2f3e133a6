import { rm } from 'node:fs/promises';

/** Clears away a file that is of no more use. One that will not go is left, and is no failure. */
export async function removeQuietly(path: string): Promise<void> {
  await rm(path, { force: true }).catch(() => {});
}

export async function removeFolderQuietly(path: string): Promise<void> {
  // On Windows a virus scanner may still hold what was just written.
  await rm(path, { recursive: true, force: true, maxRetries: 3 }).catch(() => {});
}
