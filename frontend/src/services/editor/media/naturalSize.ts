import type { CanvasSize } from '@shared/presets/canvas';
import { toLoadableUrl } from '@shared/shell/loadableUrl';
import { disposeMediaElement } from '@/services/playback/mediaElements';
import { mediaUrlOf } from '@/services/playback/mediaPaths';
import { naturalSizeOf } from '@/utils/editor/nodeElements';

const PROBE_TIMEOUT_MS = 8000;

/** The size of an element's picture or video, once it has loaded; nothing when it fails or takes too long. */
export async function awaitNaturalSize(
  media: Element | undefined,
  timeoutMs: number,
): Promise<CanvasSize | undefined> {
  if (!media || naturalSizeOf(media)) return naturalSizeOf(media);

  const signal = AbortSignal.timeout(timeoutMs);
  await new Promise((settle) => {
    signal.addEventListener('abort', settle);
    for (const name of ['load', 'loadedmetadata', 'error']) media.addEventListener(name, settle, { signal });
  });
  return naturalSizeOf(media);
}

export async function probeNaturalSize(
  source: string,
  type: 'photo' | 'video',
): Promise<CanvasSize | undefined> {
  const media =
    type === 'video' ? Object.assign(document.createElement('video'), { preload: 'metadata' }) : new Image();
  media.src = toLoadableUrl(mediaUrlOf(source));

  const size = await awaitNaturalSize(media, PROBE_TIMEOUT_MS);
  disposeMediaElement(media);
  return size;
}
