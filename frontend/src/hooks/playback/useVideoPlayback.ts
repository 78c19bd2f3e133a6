import { useEffect, useLayoutEffect } from 'react';
import { routeSound } from '@/services/playback/soundRouting';
import { mediaKeyOf } from '@/stores/playback/renditions';
import { useVideoControlStore } from '@/stores/playback/videoControlStore';
import { playVideo } from '@/utils/playback/mediaElements';

interface PlaybackOptions {
  cacheKey: string;
  /** Applies unless the operator has chosen otherwise in the controls. */
  loopsByDefault: boolean;
  muted: boolean;
  autoPlay: boolean;
  isBackground: boolean;
  /** A design's own video, which waits for no cleared screen. */
  continues: boolean;
  skipRegistration: boolean;
}

/** Sets an attached video playing, and puts it under the transport controls. */
export function useVideoPlayback(video: HTMLVideoElement | null, options: PlaybackOptions): void {
  const { cacheKey, loopsByDefault, muted, autoPlay, isBackground, continues, skipRegistration } = options;
  const mediaKey = mediaKeyOf(cacheKey);
  const loop = useVideoControlStore((state) => state.loopChoices[mediaKey] ?? loopsByDefault);

  useLayoutEffect(() => {
    if (!video) return;

    video.muted = muted;
    if (!muted) void routeSound(video);
  }, [video, muted]);

  useLayoutEffect(() => {
    if (video) useVideoControlStore.getState().applyLoop(video, loop);
  }, [video, loop]);

  useLayoutEffect(() => {
    if (!video || skipRegistration) return;

    const { registerVideo, unregisterVideo } = useVideoControlStore.getState();
    registerVideo(video, cacheKey, isBackground);
    return () => unregisterVideo(video);
  }, [video, cacheKey, isBackground, skipRegistration]);

  // Apart from the other settings, so that muting a video that the operator paused does not start it.
  const mayBeHeld = !isBackground && !continues && !skipRegistration;
  const isHeld = useVideoControlStore((state) => state.isHeld && mayBeHeld);
  useEffect(() => {
    if (video && autoPlay && !isHeld) void playVideo(video).then(useVideoControlStore.getState().keepInStep);
  }, [video, autoPlay, isHeld]);
}
