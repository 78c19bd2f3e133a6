import { create } from 'zustand';
import { createVideoCommands } from './videoCommands';
import { IDLE_TRANSPORT, type VideoControlState } from './videoControlState';
import { createVideoQueries } from './videoQueries';
import { createVideoRegistry } from './videoRegistry';

/** Which videos are showing, and the transport that acts on them. */
export const useVideoControlStore = create<VideoControlState>()((set, get) => ({
  ...IDLE_TRANSPORT,
  registeredVideos: new Map(),
  volume: 1,
  volumeAtStart: 1,
  playbackRate: 1,
  muted: false,
  isHeld: false,
  loopChoices: {},
  areControlsVisible: true,
  lastInteractionTime: 0,
  ...createVideoRegistry(set, get),
  ...createVideoQueries(get),
  ...createVideoCommands(set, get),
}));
