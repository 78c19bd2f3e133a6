import type { PreloadEntry } from './preloadEntry';
import { unifiedMediaCache } from './unifiedMediaCache';

/** What one pass of a preloader can wait for, and the keys that it must release afterwards. */
export interface BlockingSet {
  blockingPromises: Promise<unknown>[];
  acquiredKeys: Set<string>;
  /** The window that will show the frame. Its videos are loaded there. */
  ownerDocument: Document;
}

export function createBlockingSet(ownerDocument: Document = document): BlockingSet {
  return { blockingPromises: [], acquiredKeys: new Set(), ownerDocument };
}

/** The cache keeps what is released long enough for the element that draws it to take it over. */
export function releaseBlockingSet({ acquiredKeys }: BlockingSet): void {
  for (const key of acquiredKeys) unifiedMediaCache.release(key);
  acquiredKeys.clear();
}

function acquireBlocking(key: string, entry: PreloadEntry, set: BlockingSet): void {
  if (set.acquiredKeys.has(key)) return;

  // A video waits on its first frame: playing out of sight, it would not be seen from its start.
  const options = { ...entry, autoPlay: false, ownerDocument: set.ownerDocument };
  const loaded = unifiedMediaCache.acquire(key, options);
  set.acquiredKeys.add(key);

  // Nobody waits through the retries of a file that is missing.
  set.blockingPromises.push(Promise.race([loaded, unifiedMediaCache.whenRetrying(key)]));
}

/** Loads a picture of a coming frame, or joins its load. */
export function preloadMediaEntry(entry: PreloadEntry, set: BlockingSet): void {
  acquireBlocking(entry.relPath, entry, set);
}

/** The same for one surface's own copy of a video. */
export function preloadVideoEntry(entry: PreloadEntry, multiviewKey: string, set: BlockingSet): void {
  acquireBlocking(multiviewKey, { ...entry, muted: true }, set);
}
