import { listenTo } from '@/utils/playback/listenTo';
import { canBeSeen, HAVE_ENOUGH_DATA } from '@/utils/playback/mediaElements';

type Cancel = () => void;

const SETTLED_FRAME_RUN = 5;

/** Calls back once: when `watch` reports, or at the limit. `watch` answers how to stop watching. */
function firstOrTimeout(
  watch: (report: () => void) => Cancel,
  callback: () => void,
  limitMs: number,
): Cancel {
  let isOver = false;

  const cancel = () => {
    if (isOver) return;

    isOver = true;
    clearTimeout(timer);
    stopWatching();
  };
  const report = () => {
    if (isOver) return;

    cancel();
    callback();
  };
  const timer = setTimeout(report, limitMs);
  const stopWatching = watch(report);

  return cancel;
}

function watchAdvancingFrames(video: HTMLVideoElement, report: () => void): Cancel {
  if (!video.requestVideoFrameCallback) return listenTo(video, { canplaythrough: report, error: report });

  let previousTime = -1;
  let run = 0;

  const onFrame: VideoFrameRequestCallback = (_now, { mediaTime }) => {
    run = video.readyState === HAVE_ENOUGH_DATA && mediaTime > previousTime ? run + 1 : 0;
    previousTime = mediaTime;

    if (run >= SETTLED_FRAME_RUN) report();
    else request = video.requestVideoFrameCallback(onFrame);
  };
  let request = video.requestVideoFrameCallback(onFrame);
  const stopListening = listenTo(video, { error: report });

  return () => {
    video.cancelVideoFrameCallback(request);
    stopListening();
  };
}

/** One that fails has settled too. */
export function whenSettled(waits: readonly Promise<void>[], onSettled: () => void, limitMs: number): Cancel {
  return firstOrTimeout(
    (report) => {
      void Promise.allSettled(waits).then(report);
      return () => {};
    },
    onSettled,
    limitMs,
  );
}

/** Waits until a video really plays: several frames in a row that advance, with enough data. A failure ends it. */
export function whenVideoPlaybackSettles(
  video: HTMLVideoElement,
  onSettled: () => void,
  limitMs: number,
): Cancel {
  return firstOrTimeout((report) => watchAdvancingFrames(video, report), onSettled, limitMs);
}

/** Waits until the media in a layer can be shown. The limit counts as ready, so the wait never fails. */
export function whenLayerMediaReady(
  container: Element | null | undefined,
  onReady: () => void,
  limitMs: number,
): Cancel {
  const video = [...(container?.querySelectorAll('video') ?? [])].find(canBeSeen);
  if (video) return whenVideoPlaybackSettles(video, onReady, limitMs);

  // One that has only loaded would still be decoded while the screen waits for it.
  const pictures = [...(container?.querySelectorAll('img') ?? [])];
  return whenSettled(
    pictures.map((picture) => picture.decode()),
    onReady,
    limitMs,
  );
}
