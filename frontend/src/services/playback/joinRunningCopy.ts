/** Has a video go on from where another copy of it is by the time that this one plays. */
export function joinRunningCopy(video: HTMLVideoElement, lead: HTMLVideoElement): void {
  const wasPaused = lead.paused;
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
