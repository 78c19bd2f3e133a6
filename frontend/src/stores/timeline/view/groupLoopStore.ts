/*
 * Keeps the state of one group's playback loop in a store that starts from the shared NO_LOOP
 * value, with no group active.
 */
import { create } from 'zustand';

export interface GroupLoopState {
  activeGroupId: string | null;
  playbackState: 'playing' | 'paused' | 'stopped';
  currentChildIndex: number;
  remainingTimeMs: number;
  waitingForVideo: boolean;
}

export const NO_LOOP: GroupLoopState = {
  activeGroupId: null,
  playbackState: 'stopped',
  currentChildIndex: 0,
  remainingTimeMs: 0,
  waitingForVideo: false,
};

export const useGroupLoopStore = create<GroupLoopState>(() => NO_LOOP);
