import { joinRunningCopy } from '@/services/playback/joinRunningCopy';
import { whenLayerMediaReady } from '@/services/playback/mediaReadiness';
import { isSameMedia } from '@/stores/playback/registeredVideos';
import { useVideoControlStore } from '@/stores/playback/videoControlStore';
import { listenTo } from '@/utils/playback/listenTo';
import { HAVE_CURRENT_DATA } from '@/utils/playback/mediaElements';

/** Copies that start together are closer than this, and are left alone. */
const JOIN_AFTER_SECONDS = 0.5;

/** For a video that waits on its first frame instead of playing out of sight. */
export function whenFirstFrameLoaded(container: Element, onReady: () => void, limitMs: number): () => void {
  const video = container.querySelector('video');
  if (!video) return whenLayerMediaReady(container, onReady, limitMs);

  const timer = setTimeout(report, video.readyState >= HAVE_CURRENT_DATA ? 0 : limitMs);
  const stopListening = listenTo(video, { loadeddata: report, seeked: report, error: report });

  function stop() {
    clearTimeout(timer);
    stopListening();
  }

  function report() {
    stop();
    onReady();
  }

  return stop;
}

/** A screen that starts to show a video while it is already running elsewhere joins it, at its place. */
export function joinRunningCopies(video: HTMLVideoElement, source: string): void {
  const lead = [...useVideoControlStore.getState().registeredVideos.values()].find(
    ({ element, id, isBackground }) =>
      element !== video &&
      !isBackground &&
      isSameMedia(id, source) &&
      element.currentTime > JOIN_AFTER_SECONDS,
  )?.element;
  if (lead) joinRunningCopy(video, lead);
}
