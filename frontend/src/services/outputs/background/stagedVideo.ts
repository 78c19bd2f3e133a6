import { resourceBudgetManager } from '@/services/playback/budget/resourceBudgetManager';
import { HAVE_ENOUGH_DATA } from '@/utils/playback/mediaElements';
import { whenDrawn } from '../surface/animationFrames';

const SPARE_VIDEO_PRIORITY = 3;
const MAX_FRAMES_UNTIL_DRAWN = 20;

/** A second copy is a nicety, so it is made only while the computer has room for it. */
export function hasRoomForCopy(): boolean {
  return resourceBudgetManager.canLoadVideo(SPARE_VIDEO_PRIORITY);
}

export function findVideoIn(slot: HTMLElement): Promise<HTMLVideoElement | null> {
  return new Promise((resolve) => {
    whenDrawn(slot, () => slot.querySelector('video'), MAX_FRAMES_UNTIL_DRAWN, resolve);
  });
}

export function canPlayOn(video: HTMLVideoElement): boolean {
  return !video.error && video.readyState === HAVE_ENOUGH_DATA;
}
