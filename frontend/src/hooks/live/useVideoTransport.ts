/*
 * Offers one set of video controls from two sources. The store's transport is the base, and while
 * the store has no active video, a repeated search looks for another one on the page, whose own
 * state and actions are laid over the store's.
 */
import { clamp } from '@shared/utils/clamp';
import { useEffect, useState } from 'react';
import type { FoundVideo } from '@/stores/playback/videoControlState';
import { useVideoControlStore } from '@/stores/playback/videoControlStore';
import { reportLabelledError } from '@/utils/errorReporting';
import { listenTo } from '@/utils/playback/listenTo';

const SEARCH_MS = 1000;

interface VideoTransport {
  paused: boolean;
  currentTime: number;
  duration: number;
  volume: number;
  muted: boolean;
  isLooping: boolean;
  togglePlayPause(): void;
  seek(seconds: number): void;
  setVolume(volume: number): void;
  toggleMute(): void;
  toggleLoop(): void;
}

/** The live video's transport. With no video active in the store, it drives any video that the page shows. */
export function useVideoTransport(): VideoTransport & { isLoading: boolean } {
  const store = useVideoControlStore();
  const isLoading = store.hasAnyForegroundVideo() && !store.hasForegroundVideo();
  const stray = useStrayVideo(store.activeVideoId === null);

  // The later spread wins, so a stray video replaces all but muted and toggleMute. Without one,
  // nothing is overlaid.
  return { ...store, ...(stray && directTransport(stray)), isLoading };
}

function useStrayVideo(isWanted: boolean): FoundVideo | null {
  const [found, setFound] = useState<FoundVideo | null>(null);

  useEffect(() => {
    if (!isWanted) return;

    const search = () => setFound(useVideoControlStore.getState().getAnyControllableVideo());
    const timer = setInterval(search, SEARCH_MS);
    // The first search runs at once instead of after a full interval.
    search();
    return () => clearInterval(timer);
  }, [isWanted]);

  // The transport reads the element as it renders, so each of its events only needs a render.
  const video = found?.video;
  useEffect(() => {
    // The copy is a new object, so React renders, but the element in it is the same and the
    // listeners stay attached.
    const refresh = () => setFound((current) => current && { ...current });
    return (
      video && listenTo(video, { timeupdate: refresh, play: refresh, pause: refresh, volumechange: refresh })
    );
  }, [video]);

  // A video found earlier is withheld as soon as the store has an active one.
  return isWanted ? found : null;
}

function directTransport({ video }: FoundVideo): Omit<VideoTransport, 'toggleMute' | 'muted'> {
  return {
    paused: video.paused,
    currentTime: video.currentTime,
    duration: video.duration || 0,
    volume: video.volume,
    isLooping: video.loop,

    togglePlayPause() {
      // Browsers can refuse to play, which rejects the promise.
      if (video.paused) video.play().catch((error) => reportLabelledError('VideoControllerPill.play', error));
      else video.pause();
    },
    seek(seconds) {
      video.currentTime = seconds;
    },
    setVolume(volume) {
      // A media element throws on a volume outside 0 to 1, so 1.2 is set as 1.
      video.volume = clamp(volume, 0, 1);
    },
    toggleLoop() {
      video.loop = !video.loop;
    },
  };
}
