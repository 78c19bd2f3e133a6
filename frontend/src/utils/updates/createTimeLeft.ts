import type { UpdateStatus } from '@shared/types/updateStatus';

const NEWEST_SHARE = 0.25;
const SAMPLES_NEEDED = 3;

/** Answers, for each status in turn, how many seconds a download still takes; null while nobody can tell. */
export function createTimeLeft(): (status: UpdateStatus) => number | null {
  let speed = 0;
  let samples = 0;
  let transferredBefore = 0;
  let lowest = Number.POSITIVE_INFINITY;

  return ({ state, bytesPerSecond = 0, transferred = 0, total }) => {
    if (state !== 'downloading' || transferred < transferredBefore) samples = 0;
    transferredBefore = state === 'downloading' ? transferred : 0;
    if (state !== 'downloading') return null;

    if (bytesPerSecond > 0) {
      if (samples === 0) lowest = Number.POSITIVE_INFINITY;
      speed = samples === 0 ? bytesPerSecond : speed + NEWEST_SHARE * (bytesPerSecond - speed);
      samples += 1;
    }
    if (samples < SAMPLES_NEEDED || total === undefined) return null;

    // A figure that rises again is worth less than a late one.
    lowest = Math.min(lowest, Math.max(0, total - transferred) / speed);
    return lowest;
  };
}
