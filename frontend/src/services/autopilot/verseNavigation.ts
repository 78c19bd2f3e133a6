import type { LiveSlide } from '@shared/frames/liveSlide';

/** Hears of every verse that goes live, so that listening for verses can follow on from it. Nothing listens yet. */
export function recordVerseNavigation(_verse: LiveSlide): void {}
