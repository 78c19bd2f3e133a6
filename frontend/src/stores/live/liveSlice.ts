import type { LiveSlide } from '@shared/frames/liveSlide';
import { slicePatcher } from '../slicePatcher';
import { registerSliceReset } from '../sliceResets';
import type { SetState } from '../unifiedState';

export interface LiveSlice {
  /** The slide on air. */
  current: LiveSlide | null;
  /** What the operator asked for last, by hand, and when. It may still be on its way to the screens. */
  picked: { slide: LiveSlide; at: number } | null;
  /** From the start of a present until its frames are committed, superseded or lost. */
  isPresenting: boolean;
  setCurrent(slide: LiveSlide): void;
  setPicked(slide: LiveSlide): void;
  setPresenting(isPresenting: boolean): void;
  clearLive(): void;
  updateCurrentLoopVideo(loopVideo: boolean): void;
}

const NOTHING_LIVE = { current: null, picked: null, isPresenting: false };

export function createLiveSlice(set: SetState): LiveSlice {
  const patch = slicePatcher(set, 'live');
  registerSliceReset(() => patch(NOTHING_LIVE));

  return {
    ...NOTHING_LIVE,
    setCurrent: (current) => patch({ current }),
    setPicked: (slide) => patch({ picked: { slide, at: performance.now() } }),
    setPresenting: (isPresenting) =>
      patch((live) => (live.isPresenting === isPresenting ? null : { isPresenting })),
    clearLive: () => patch({ current: null }),
    updateCurrentLoopVideo: (loopVideo) =>
      patch(({ current }) => (current?.kind === 'media' ? { current: { ...current, loopVideo } } : null)),
  };
}
