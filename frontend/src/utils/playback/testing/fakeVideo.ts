import { vi } from 'vitest';

/** A video element that is loaded and obeys its commands, which the test DOM's own does not. */
export function fakeVideo(state: Partial<HTMLVideoElement> = {}): HTMLVideoElement {
  const video = document.createElement('video');
  const setPaused = (paused: boolean) => {
    Object.assign(video, { paused });
    video.dispatchEvent(new Event(paused ? 'pause' : 'play'));
  };
  const members = {
    readyState: 4,
    duration: 10,
    currentTime: 0,
    paused: true,
    ended: false,
    error: null,
    videoWidth: 1920,
    videoHeight: 1080,
    play: vi.fn(async () => setPaused(false)),
    pause: vi.fn(() => setPaused(true)),
    load: vi.fn(),
    ...state,
  };

  video.setAttribute('src', 'clip.mp4');
  for (const [name, value] of Object.entries(members))
    Object.defineProperty(video, name, { value, writable: true });
  return video;
}
