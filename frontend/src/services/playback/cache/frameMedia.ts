import { waitForEvent } from '@/utils/playback/waitForEvent';
import { HAVE_CURRENT_DATA, isVideoElement } from '../mediaElements';
import type { PreloadEntry } from './preloadEntry';
import { unifiedMediaCache } from './unifiedMediaCache';

/** What one pass of the preloader has to wait for, and the keys that it must release afterwards. */
export interface BlockingSet {
  blockingPromises: Promise<unknown>[];
  acquiredKeys: Set<string>;
  /** The window that will show the frame. Its videos are loaded there. */
  ownerDocument: Document;
}

const PLAYABLE_WAIT_LIMIT_MS = 5000;

export function createBlockingSet(ownerDocument: Document = document): BlockingSet {
  return { blockingPromises: [], acquiredKeys: new Set(), ownerDocument };
}

function whenPlayable(video: HTMLVideoElement): Promise<unknown> {
  return waitForEvent(video, ['canplay', 'seeked', 'error'], PLAYABLE_WAIT_LIMIT_MS);
}

function acquireBlocking(key: string, entry: PreloadEntry, set: BlockingSet): void {
  if (set.acquiredKeys.has(key)) return;

  // The video waits on its first frame: playing out of sight, it would be heard before it is seen.
  const options = { ...entry, priority: 0, autoPlay: false, ownerDocument: set.ownerDocument };
  set.blockingPromises.push(unifiedMediaCache.acquire(key, options));
  set.acquiredKeys.add(key);
}

function preload(key: string, entry: PreloadEntry, set: BlockingSet): void {
  const element = unifiedMediaCache.getElement(key);

  if (!element) acquireBlocking(key, entry, set);
  else if (isVideoElement(element) && element.readyState < HAVE_CURRENT_DATA)
    set.blockingPromises.push(whenPlayable(element));
  else if (isVideoElement(element) && entry.isBackground && entry.groupId)
    unifiedMediaCache.persist(key, entry.groupId);
}

/** Makes sure that a picture or video of the coming frame is loaded. */
export function preloadMediaEntry(entry: PreloadEntry, set: BlockingSet): void {
  preload(entry.relPath, entry, set);
}

/** The same for one surface's own copy of a video. */
export function preloadVideoEntry(entry: PreloadEntry, multiviewKey: string, set: BlockingSet): void {
  preload(multiviewKey, { ...entry, isBackground: true }, set);
}
