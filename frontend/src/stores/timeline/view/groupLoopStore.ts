import { create } from 'zustand';

export interface GroupLoopState {
  activeGroupId: string | null;
  playbackState: 'playing' | 'paused' | 'stopped';
  currentChildIndex: number;
  remainingTimeMs: number;
  waitingForVideo: boolean;
  /** Whether the video that the loop waits for starts over at its end. Null while it waits for none. */
  videoRepeats: boolean | null;
}

export const NO_LOOP: GroupLoopState = {
  activeGroupId: null,
  playbackState: 'stopped',
  currentChildIndex: 0,
  remainingTimeMs: 0,
  waitingForVideo: false,
  videoRepeats: null,
};

export const useGroupLoopStore = create<GroupLoopState>(() => NO_LOOP);
