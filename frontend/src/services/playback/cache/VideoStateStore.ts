/**
 * Remembers, under a key, where a video stood and whether it was playing, for at most five
 * seconds. No timer runs: a state that is too old is deleted only when getState next asks for it.
 */
export interface SavedVideoState {
  currentTime: number;
  wasPlaying: boolean;
  savedAt: number;
}

const STATE_LIFETIME_MS = 5000;

/** Where videos stood when they left the screen, kept for a few seconds. */
export class VideoStateStore {
  readonly #states = new Map<string, SavedVideoState>();

  saveState(key: string, video: HTMLVideoElement): void {
    this.#states.set(key, { currentTime: video.currentTime, wasPlaying: !video.paused, savedAt: Date.now() });
  }

  getState(key: string): SavedVideoState | null {
    const state = this.#states.get(key);
    if (state && Date.now() - state.savedAt <= STATE_LIFETIME_MS) return state;

    this.clearState(key);
    return null;
  }

  clearState(key: string): void {
    this.#states.delete(key);
  }
}
