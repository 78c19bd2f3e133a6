import { removeFolderWithRetry, removeWithRetry } from './renameWithRetry';

/** Clears away a file that is of no more use. One that will not go is left, and is no failure. */
export async function removeQuietly(path: string): Promise<void> {
  await removeWithRetry(path).catch(() => {});
}

export async function removeFolderQuietly(path: string): Promise<void> {
  await removeFolderWithRetry(path).catch(() => {});
}
