import { isVideoElement, type MediaElement } from '@/utils/playback/mediaElements';
import type { ElementLoadOptions } from './elementLoaders';

export type MediaKind = 'video' | 'image';

export interface MediaLoadOptions extends Partial<ElementLoadOptions> {
  /** Keeps the entry until its group changes. */
  isBackground?: boolean;
  type?: MediaKind;
  groupId?: string | null;
  url?: string | null;
}

export interface MediaCacheEntry {
  key: string;
  type: MediaKind;
  status: 'loading' | 'ready' | 'error';
  element?: MediaElement;
  /** Shared by everyone who asks for the key. */
  promise: Promise<MediaElement>;
  /** Settles only if an attempt fails and another is to follow. */
  retrying: Promise<void>;
  /** 0 is the most urgent. */
  priority: number;
  /** For a load that somebody now needs more urgently than it was asked for. */
  hurry(priority: number): void;
  groupId: string | null;
  /** The entry survives eviction until its group is cleared. */
  persistUntilGroupChange: boolean;
  createdAt: number;
  lastAccess: number;
}

/** The cache group of slides that stand alone in the timeline. */
export const TIMELINE_GROUP = 'TIMELINE';

const STALE_AFTER_MS = 6 * 60 * 60 * 1000;
const BYTES_PER_PIXEL = 4;
const BUFFERED_VIDEO_FRAMES = 60;

/** A video can break, lose its source or lose its window while it waits in the cache. */
export function isElementUsable(element: MediaElement | undefined): boolean {
  if (!isVideoElement(element)) return true;

  const window = element.ownerDocument.defaultView;
  return Boolean(element.getAttribute('src')) && !element.error && window !== null && !window.closed;
}

export function estimatedMegabytes({ element }: MediaCacheEntry): number {
  if (!element) return 0;

  const pixels = isVideoElement(element)
    ? element.videoWidth * element.videoHeight * BUFFERED_VIDEO_FRAMES
    : element.naturalWidth * element.naturalHeight;
  return (pixels * BYTES_PER_PIXEL) / 2 ** 20;
}

export function isStale({ createdAt }: MediaCacheEntry): boolean {
  return Date.now() - createdAt > STALE_AFTER_MS;
}
