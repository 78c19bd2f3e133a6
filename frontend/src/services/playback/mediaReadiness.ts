import { listenTo } from '@/utils/playback/listenTo';
import { HAVE_ENOUGH_DATA } from '@/utils/playback/mediaElements';

type Cancel = () => void;

const BACKGROUND_CANVAS_SELECTOR = 'canvas[data-bg-canvas="1"]';
export const CANVAS_DRAWN_ATTRIBUTE = 'data-bg-drawn';
export const CANVAS_DRAWN_EVENT = 'bg-canvas-drawn';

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

function watchPicture(picture: HTMLImageElement, report: () => void): Cancel {
  const view = picture.ownerDocument.defaultView ?? window;

  picture.decode().then(
    () => view.requestAnimationFrame(() => view.requestAnimationFrame(report)),
    () => {},
  );
  return listenTo(picture, { load: report, error: report });
}

function watchNothing(report: () => void): Cancel {
  queueMicrotask(report);
  return () => {};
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
  const canvas = container?.querySelector(BACKGROUND_CANVAS_SELECTOR);
  if (canvas?.getAttribute(CANVAS_DRAWN_ATTRIBUTE) === '1')
    return firstOrTimeout(watchNothing, onReady, limitMs);
  if (canvas)
    return firstOrTimeout((report) => listenTo(canvas, { [CANVAS_DRAWN_EVENT]: report }), onReady, limitMs);

  const video = container?.querySelector('video');
  if (video) return whenVideoPlaybackSettles(video, onReady, limitMs);

  const picture = container?.querySelector('img');
  if (!picture) return firstOrTimeout(watchNothing, onReady, limitMs);
  if (!picture.complete) {
    return firstOrTimeout((report) => watchPicture(picture, report), onReady, limitMs);
  }

  onReady();
  return () => {};
}
