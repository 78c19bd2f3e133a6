/*
 * Answers questions about what is showing, without changing any state. Registered videos are read
 * from the store at each call, and some answers also take in video elements found in the page.
 * Where a question names a source, copies are matched by media key, so a proxy answers for its
 * master.
 */
import { pathForLog } from '@/utils/playback/mediaPaths';
import { isSameMedia, pageVideos } from './registeredVideos';
import type { FoundVideo, GetTransport, VideoQueries } from './videoControlState';

/**
 * The duration is NaN until the metadata has loaded, and NaN > 0 is false.
 */
const hasDuration = (video: HTMLVideoElement) => video.duration > 0;
const isPlaying = (video: HTMLVideoElement) => !video.paused && hasDuration(video);

export function createVideoQueries(get: GetTransport): VideoQueries {
  const videos = () => [...get().registeredVideos.values()];
  const foregroundVideos = () => videos().filter(({ isBackground }) => !isBackground);

  /** Looks at the active video, then the other foreground videos, then whatever else the page shows. */
  function find(test: (video: HTMLVideoElement) => boolean, others: HTMLVideoElement[]): FoundVideo | null {
    const { activeVideo, activeVideoId } = get();
    // The active video may appear twice, which does no harm because the first match wins. It may
    // also be a background, which the second group leaves out.
    const candidates = [
      ...(activeVideo && activeVideoId ? [{ video: activeVideo, id: activeVideoId }] : []),
      ...foregroundVideos().map(({ element, id }) => ({ video: element, id })),
      ...others.map((video) => ({ video, id: `DOM:${pathForLog(video.src) || 'unknown'}` })),
    ];

    return candidates.find(({ video }) => test(video)) ?? null;
  }

  return {
    hasAnyVideoPlaying: () => get().activeVideo?.paused === false || pageVideos().some(isPlaying),
    hasAnyVideoElement: () => videos().length > 0 || pageVideos().some(hasDuration),
    hasForegroundVideo: () =>
      foregroundVideos().some(({ isReady, element }) => isReady && hasDuration(element)),
    hasAnyForegroundVideo: () => foregroundVideos().length > 0,
    isClipPlaying: (source) =>
      foregroundVideos().some(({ element, id }) => isPlaying(element) && isSameMedia(id, source)),
    hasClipEnded: (source) =>
      foregroundVideos().some(({ element, id }) => element.ended && isSameMedia(id, source)),
    getAnyPlayingVideo: () => find(isPlaying, pageVideos()),

    getAnyControllableVideo() {
      // Registered elements are taken out of the page's list, so a background is found here only
      // while it is the active video.
      const registered = videos().map(({ element }) => element);
      return find(
        hasDuration,
        pageVideos().filter((video) => !registered.includes(video)),
      );
    },
  };
}
