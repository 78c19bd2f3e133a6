import type { SlideTransition } from '@shared/frames/liveSlide';
import { create } from 'zustand';
import { persist } from 'zustand/middleware';

/** What the operator chooses, and what the computers of one seat share. */
export interface TransitionChoice {
  /** The fade of text and objects. 0 is a cut. */
  durationMs: number;
  backgroundCrossfadeMs: number;
  /** While on, the background follows `durationMs`. */
  transitionsLinked: boolean;
}

interface TransitionsState extends TransitionChoice {
  /** Holds the words of a new slide back until its background has begun to change. */
  waitForBackgroundReady: boolean;
  setDurationMs(durationMs: number): void;
  setBackgroundCrossfadeMs(backgroundCrossfadeMs: number): void;
  setTransitionsLinked(transitionsLinked: boolean): void;
  setWaitForBackgroundReady(waitForBackgroundReady: boolean): void;
  applyFromCloud(choice: TransitionChoice): void;
  resetToDefaults(): void;
}

export const DEFAULT_TRANSITIONS: TransitionChoice = {
  durationMs: 300,
  backgroundCrossfadeMs: 1000,
  transitionsLinked: true,
};

export function transitionChoiceOf(state: TransitionChoice): TransitionChoice {
  const { durationMs, backgroundCrossfadeMs, transitionsLinked } = state;
  return { durationMs, backgroundCrossfadeMs, transitionsLinked };
}

export function effectiveBackgroundCrossfadeMs(choice: TransitionChoice): number {
  return choice.transitionsLinked ? choice.durationMs : choice.backgroundCrossfadeMs;
}

/** The transition of a slide that brings none of its own. */
export function defaultSlideTransition({ durationMs }: TransitionChoice): SlideTransition {
  return { type: durationMs > 0 ? 'fade' : 'cut', durationMs, easing: 'ease-in-out' };
}

export const useTransitionsStore = create<TransitionsState>()(
  persist(
    (set) => ({
      ...DEFAULT_TRANSITIONS,
      waitForBackgroundReady: true,

      setDurationMs: (durationMs) => set({ durationMs }),
      setBackgroundCrossfadeMs: (backgroundCrossfadeMs) => set({ backgroundCrossfadeMs }),
      // Unlinking starts from the length that applied, so nothing changes until a slider moves.
      setTransitionsLinked: (transitionsLinked) =>
        set((state) => ({ transitionsLinked, backgroundCrossfadeMs: effectiveBackgroundCrossfadeMs(state) })),
      setWaitForBackgroundReady: (waitForBackgroundReady) => set({ waitForBackgroundReady }),
      applyFromCloud: (choice) => set(transitionChoiceOf(choice)),
      resetToDefaults: () => set(DEFAULT_TRANSITIONS),
    }),
    { name: 'orvane-transitions', version: 1, partialize: (state) => transitionChoiceOf(state) },
  ),
);
