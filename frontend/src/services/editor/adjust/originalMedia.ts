/*
 * Loads the unadjusted source as a bitmap, either from a picture file or from one frame of a
 * video. Both ways end in decodeOriginal, which shrinks the result to the size its caller wants
 * and frees the full-size one.
 */
import { withHiddenVideo } from '@/services/video/hiddenVideo';
import { mediaAddressForSurface } from '@/stores/playback/renditions';
import { loadableMediaUrl, mediaUrlOf } from '@/utils/playback/mediaPaths';

/**
 * Applies to each awaited event, so loading and seeking have 15 seconds each.
 */
const VIDEO_TIMEOUT_MS = 15_000;
const DECODE_OPTIONS: ImageBitmapOptions = { imageOrientation: 'from-image', premultiplyAlpha: 'none' };

export async function fetchOriginalBlob(source: string): Promise<Blob> {
  const response = await fetch(loadableMediaUrl(source));
  // A fetch resolves even for an error status, so that has to be checked here.
  if (!response.ok) throw new Error(`adjust-original-unreadable:${response.status}`);

  return response.blob();
}

function videoEvent(video: HTMLVideoElement, name: string): Promise<unknown> {
  // On timeout the signal also removes both listeners. If the event came in time, the later abort
  // rejects a promise that is already settled, which has no effect.
  const signal = AbortSignal.timeout(VIDEO_TIMEOUT_MS);

  return new Promise((resolve, reject) => {
    video.addEventListener(name, resolve, { signal });
    video.addEventListener('error', () => reject(new Error('adjust-original-video-unreadable')), { signal });
    signal.addEventListener('abort', () => reject(new Error('adjust-original-video-timeout')));
  });
}

function decodeVideoFrame(source: string, seconds: number): Promise<ImageBitmap> {
  const master = mediaAddressForSurface(source, { kind: 'output' });

  return withHiddenVideo(mediaUrlOf(master), 'auto', async (video) => {
    await videoEvent(video, 'loadeddata');
    video.currentTime = seconds;
    // The event is sent as a later task, so a listener added right after the seek cannot miss it.
    await videoEvent(video, 'seeked');

    return createImageBitmap(video, DECODE_OPTIONS);
  });
}

/** The picture, or the video's frame at a time, shrunk by the factor that `shrinkFor` gives for its own size. */
export async function decodeOriginal(
  source: string,
  videoSeconds: number | undefined,
  shrinkFor: (natural: ImageBitmap) => number,
): Promise<ImageBitmap> {
  const whole = await (videoSeconds === undefined
    ? createImageBitmap(await fetchOriginalBlob(source), DECODE_OPTIONS)
    : decodeVideoFrame(source, videoSeconds));
  // Never enlarges. For 4000 by 3000, a factor of 0.25 gives 1000 by 750, and a factor of 2 leaves
  // the size as it is.
  const factor = Math.min(1, shrinkFor(whole));

  try {
    // The await keeps the source open until the resize is done. A side that would round to 0 stays
    // at 1, as a bitmap cannot have an empty side.
    return await createImageBitmap(whole, {
      ...DECODE_OPTIONS,
      resizeWidth: Math.max(1, Math.round(whole.width * factor)),
      resizeHeight: Math.max(1, Math.round(whole.height * factor)),
      resizeQuality: 'high',
    });
  } finally {
    whole.close();
  }
}
