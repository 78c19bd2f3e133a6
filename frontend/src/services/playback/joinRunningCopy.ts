import { canBeSeen } from '@/utils/playback/mediaElements';

/** When each copy that has joined another painted its first frame. */
const firstFrames = new WeakMap<HTMLVideoElement, Promise<void>>();

/** Has a video go on from where another copy of it is by the time that this one plays. */
export function joinRunningCopy(video: HTMLVideoElement, lead: HTMLVideoElement): void {
  const wasPaused = lead.paused;
  firstFrames.set(video, new Promise((resolve) => video.requestVideoFrameCallback?.(() => resolve())));
  video.currentTime = lead.currentTime;
  video.addEventListener(
    'playing',
    () => {
      // The lead may have left meanwhile, which stops and rewinds it.
      if (lead.isConnected) video.currentTime = lead.currentTime;
      if (lead.isConnected ? lead.paused : wasPaused) video.pause();
    },
    { once: true },
  );
}

/** Of what the screens show already: they would go dark where a copy in this layer has painted nothing yet. */
export function firstFramesOfCopies(layer: Element | null): Promise<void>[] {
  return [...(layer?.querySelectorAll('video') ?? [])]
    .filter(canBeSeen)
    .flatMap((video) => firstFrames.get(video) ?? []);
}
