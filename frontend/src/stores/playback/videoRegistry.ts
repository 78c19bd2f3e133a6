/*
 * Keeps the list of video elements in the playback store and chooses the one that the transport
 * state follows. Registering or unregistering an element rewrites the list and may hand control to
 * another through activate, which copies that element's state into the store and listens for its
 * changes. The stop function of the current listeners and the relieved copies are kept here,
 * outside the store.
 */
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
import { volumeOfNextClip, withoutChoiceFor } from './videoCommands';
import {
  type GetTransport,
  IDLE_TRANSPORT,
  type SetTransport,
  type VideoRegistry,
} from './videoControlState';

function transportOf({ paused, currentTime, duration, playbackRate }: HTMLVideoElement) {
  // The duration is NaN until the metadata has loaded, and counts as 0 until then.
  return { paused, currentTime, duration: duration || 0, playbackRate };
}

const isReady = ({ readyState }: HTMLVideoElement) => readyState >= HAVE_CURRENT_DATA;

export function createVideoRegistry(set: SetTransport, get: GetTransport): VideoRegistry {
  let stopFollowing: (() => void) | undefined;
  /** Each gave its id to the copy that is to follow it on its surface, and takes it back if that one never shows. */
  let relieved: RegisteredVideo[] = [];

  const videos = () => [...get().registeredVideos.values()];
  const setVideos = (list: RegisteredVideo[]) =>
    set({ registeredVideos: new Map(list.map((video) => [video.id, video])) });

  // Only one element is followed at a time: the old listeners go first, or a video that has lost
  // control would go on overwriting the transport.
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
      const isFirstCopy = !videos().some((other) => !other.isBackground && isSameMedia(other.id, id));
      // Has to come before the element is given its volume, which this may change. Further copies
      // of a clip leave the stored volume alone.
      if (!isBackground && isFirstCopy) set(volumeOfNextClip(get()));
      if (!isBackground) element.volume = get().volume;

      const video = { element, id, isBackground, isReady: isReady(element) };
      // Done before the list is set, since the map keeps one video for each id and the new one
      // pushes the old one out.
      relieved.push(...videos().filter((other) => other.id === id && other.element !== element));
      setVideos([...videos(), video]);
      if (!video.isReady) element.addEventListener('canplay', () => markReady(element), { once: true });

      const { activeVideoId } = get();
      // A background copy under another id leaves control where it is, but one that takes over the
      // active id is followed, as its predecessor has left the list.
      const isCopyOfActive = activeVideoId !== null && activeVideoId !== id && isSameMedia(activeVideoId, id);
      if (!isBackground || !isCopyOfActive) activate(video);
    },

    unregisterVideo(element) {
      const { activeVideo, activeVideoId } = get();
      const id = videos().find((video) => video.element === element)?.id;
      const remaining = videos().filter((video) => video.element !== element);

      relieved = relieved.filter((video) => video.element !== element);
      const returning = relieved.findLast((video) => video.id === id);
      if (returning) {
        relieved = relieved.filter((video) => video !== returning);
        // Its canplay may have fired while it was off the list, where markReady could not find it,
        // so readiness is read anew.
        remaining.unshift({ ...returning, isReady: isReady(returning.element) });
      }

      setVideos(remaining);
      if (id !== undefined && !remaining.some((video) => isSameMedia(video.id, id)))
        set({ loopChoices: withoutChoiceFor(id, get().loopChoices) });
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

      // Otherwise a later unregistering under the same id could bring back a stopped copy.
      relieved = [];
      setVideos([]);
      activate(undefined);
    },
  };
}
