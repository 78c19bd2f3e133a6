import { create } from 'zustand';

interface VideoLoopOverrideState {
  /** By media path. Lets the operator change the looping of a video that is already on screen. */
  videoLoop: Readonly<Record<string, boolean>>;
  setVideoLoop(relPath: string, loop: boolean | undefined): void;
}

export const useVideoLoopOverrideStore = create<VideoLoopOverrideState>()((set) => ({
  videoLoop: {},
  setVideoLoop: (relPath, loop) =>
    set(({ videoLoop: { [relPath]: _replaced, ...others } }) => ({
      videoLoop: loop === undefined ? others : { ...others, [relPath]: loop },
    })),
}));
