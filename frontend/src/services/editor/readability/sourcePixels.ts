/*
 * Loads pictures as small pixel grids and keeps the most recently used ones, so that colours can
 * be read without decoding again. One function starts or joins a load, while the other only looks
 * at what is there.
 */
import { LRUCache } from 'lru-cache';
import type { Pixels } from '@/utils/editor/readability/nodeColor';
import { loadableMediaUrl } from '@/utils/playback/mediaPaths';

const LONGEST_SIDE = 256;

async function decode(source: string): Promise<Pixels | null> {
  // Without a CORS request, a picture from another origin would taint the canvas and getImageData
  // would throw.
  const picture = Object.assign(new Image(), {
    crossOrigin: 'anonymous',
    src: loadableMediaUrl(source),
  });
  await picture.decode();

  // Shrinks but never enlarges: 1920 × 1080 becomes 256 × 144. The minimum of 1 keeps a very thin
  // picture from rounding to a side of 0, which a canvas cannot read.
  const scale = Math.min(1, LONGEST_SIDE / Math.max(picture.naturalWidth, picture.naturalHeight));
  const width = Math.max(1, Math.round(picture.naturalWidth * scale));
  const height = Math.max(1, Math.round(picture.naturalHeight * scale));
  const context = new OffscreenCanvas(width, height).getContext('2d', { willReadFrequently: true });

  context?.drawImage(picture, 0, 0, width, height);
  return context?.getImageData(0, 0, width, height) ?? null;
}

/**
 * The wrapper object lets a failed picture be cached as a null result, distinct from a missing
 * entry, so it is not tried again while it stays in the cache.
 */
const sourcePixelCache = new LRUCache<string, { pixels: Pixels | null }>({
  max: 12,
  ignoreFetchAbort: true,
  fetchMethod: async (source) => ({ pixels: await decode(source).catch(() => null) }),
});

/** Null for a picture that could not be read, and nothing for one that has not been loaded. */
export function getCachedSourcePixels(source: string): Pixels | null | undefined {
  return sourcePixelCache.get(source)?.pixels;
}

export async function loadSourcePixels(source: string): Promise<Pixels | null> {
  return (await sourcePixelCache.fetch(source))?.pixels ?? null;
}
