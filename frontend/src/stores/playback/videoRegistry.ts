import { listenTo } from '@/utils/playback/listenTo';
import { HAVE_CURRENT_DATA } from '@/utils/playback/mediaElements';
import {
  isOnOutput,
  isSameMedia,
  leadVideoOf,
  pageVideos,
  type RegisteredVideo,
  successorOf,
} from './registeredVideos';
import {
  type GetTransport,
  IDLE_TRANSPORT,
  type SetTransport,
  type VideoRegistry,
} from './videoControlState';

function transportOf({ paused, currentTime, duration, volume, playbackRate }: HTMLVideoElement) {
  return { paused, currentTime, duration: duration || 0, volume, playbackRate };
}

export function createVideoRegistry(set: SetTransport, get: GetTransport): VideoRegistry {
  let stopFollowing: (() => void) | undefined;

  const videos = () => [...get().registeredVideos.values()];
  const setVideos = (list: RegisteredVideo[]) =>
    set({ registeredVideos: new Map(list.map((video) => [video.id, video])) });

  function activate(video: RegisteredVideo | undefined): void {
    stopFollowing?.();
    if (!video) {
      set(IDLE_TRANSPORT);
      return;
    }

    const { element, id } = video;
    const follow = () => set(transportOf(element));
    stopFollowing = listenTo(element, {
      loadedmetadata: follow,
      timeupdate: follow,
      play: follow,
      pause: follow,
      volumechange: follow,
      ratechange: follow,
      ended: follow,
    });
    set({ activeVideo: element, activeVideoId: id, isLooping: element.loop, ...transportOf(element) });
  }

  function markReady(element: HTMLVideoElement): void {
    setVideos(videos().map((video) => (video.element === element ? { ...video, isReady: true } : video)));
  }

  return {
    registerVideo(element, id, isBackground = false) {
      const video = { element, id, isBackground, isReady: element.readyState >= HAVE_CURRENT_DATA };
      setVideos([...videos(), video]);
      if (!video.isReady) element.addEventListener('canplay', () => markReady(element), { once: true });

      const { activeVideoId } = get();
      const isCopyOfActive = activeVideoId !== null && activeVideoId !== id && isSameMedia(activeVideoId, id);
      if (!isBackground || !isCopyOfActive) activate(video);
    },

    unregisterVideo(element) {
      const remaining = videos().filter((video) => video.element !== element);
      const { activeVideo, activeVideoId } = get();

      setVideos(remaining);
      if (element === activeVideo && activeVideoId !== null) activate(successorOf(activeVideoId, remaining));
    },

    promoteActiveByOutput(output) {
      const active = get().registeredVideos.get(get().activeVideoId ?? '');
      if (!output || (active && (!active.isBackground || isOnOutput(active.id, output)))) return;

      const lead = leadVideoOf(videos(), output);
      if (lead) activate(lead);
    },

    stopAllVideos() {
      for (const element of [...videos().map((video) => video.element), ...pageVideos()]) {
        if (element.paused) continue;

        element.pause();
        element.currentTime = 0;
      }

      setVideos([]);
      activate(undefined);
    },
  };
}
