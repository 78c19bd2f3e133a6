/*
 * Finds the natural size of a picture or video, either from an element that exists already or by
 * loading a source into a temporary one. Failure and timeout both show as a missing size, so
 * callers need a fallback.
 */
import type { CanvasSize } from '@shared/presets/canvas';
import { naturalSizeOf } from '@/utils/editor/nodeElements';
import { disposeMediaElement } from '@/utils/playback/mediaElements';
import { loadableMediaUrl } from '@/utils/playback/mediaPaths';
import { waitForEvent } from '@/utils/playback/waitForEvent';

const PROBE_TIMEOUT_MS = 8000;

/** The size of an element's picture or video, once it has loaded; nothing when it fails or takes too long. */
export async function awaitNaturalSize(
  media: Element | undefined,
  timeoutMs: number,
): Promise<CanvasSize | undefined> {
  // An element that has its size may have fired its load event already, and waiting for another
  // would run into the timeout.
  if (!media || naturalSizeOf(media)) return naturalSizeOf(media);

  // Pictures fire load and videos loadedmetadata. Which event came does not matter, as the size is
  // simply read again.
  await waitForEvent(media, ['load', 'loadedmetadata', 'error'], timeoutMs);
  return naturalSizeOf(media);
}

export async function probeNaturalSize(
  source: string,
  type: 'photo' | 'video',
): Promise<CanvasSize | undefined> {
  const media =
    type === 'video' ? Object.assign(document.createElement('video'), { preload: 'metadata' }) : new Image();
  media.src = loadableMediaUrl(source);

  const size = await awaitNaturalSize(media, PROBE_TIMEOUT_MS);
  // Disposed of only after the size has been read from it.
  disposeMediaElement(media);
  return size;
}
