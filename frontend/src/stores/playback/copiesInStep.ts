import { isSameMedia, type RegisteredVideo } from './registeredVideos';

/** What a congregation does not notice between the lips on one screen and the sound from another. */
const TOLERATED_SECONDS = 0.1;
/** About as long as a copy needs to play on after it has been moved. */
const SEEK_AHEAD_SECONDS = 0.1;
const SETTLE_MS = 1000;
const MOST_CORRECTIONS = 3;

/** Brings silent copies that are off to the place of the one that is heard. Answers whether there were any. */
function bringInStep(videos: readonly RegisteredVideo[]): boolean {
  const playing = videos.filter(({ element, isBackground }) => !isBackground && !element.paused);
  let hasMoved = false;

  for (const { element: heard, id } of playing.filter(({ element }) => !element.muted)) {
    for (const { element: copy } of playing.filter(
      (other) => other.element.muted && isSameMedia(other.id, id),
    )) {
      const seconds = Math.abs(copy.currentTime - heard.currentTime);
      // One that loops may be past its end already, where the other has yet to come.
      if (Math.min(seconds, heard.duration - seconds) <= TOLERATED_SECONDS) continue;

      copy.currentTime = heard.currentTime + SEEK_AHEAD_SECONDS;
      hasMoved = true;
    }
  }
  return hasMoved;
}

/** Copies start as soon as their own decoders can, and on a busy computer that differs. */
export function createStepKeeper(videos: () => readonly RegisteredVideo[]): () => void {
  let timer: ReturnType<typeof setTimeout> | undefined;

  function correctSoon(correctionsLeft = MOST_CORRECTIONS): void {
    clearTimeout(timer);
    timer = setTimeout(() => {
      if (bringInStep(videos()) && correctionsLeft > 1) correctSoon(correctionsLeft - 1);
    }, SETTLE_MS);
  }
  return () => correctSoon();
}
