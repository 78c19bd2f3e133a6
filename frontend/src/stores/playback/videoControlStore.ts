import { create } from 'zustand';
import { persist } from 'zustand/middleware';
import { createVideoCommands } from './videoCommands';
import { IDLE_TRANSPORT, type VideoControlState } from './videoControlState';
import { createVideoQueries } from './videoQueries';
import { createVideoRegistry } from './videoRegistry';

/** Which videos are showing, and the transport that acts on them. */
export const useVideoControlStore = create<VideoControlState>()(
  persist(
    (set, get) => ({
      ...IDLE_TRANSPORT,
      registeredVideos: new Map(),
      volume: 1,
      playbackRate: 1,
      muted: false,
      loopPreferences: {},
      areControlsVisible: true,
      lastInteractionTime: 0,
      ...createVideoRegistry(set, get),
      ...createVideoQueries(get),
      ...createVideoCommands(set, get),
    }),
    { name: 'kesrin-video-preferences', partialize: ({ loopPreferences }) => ({ loopPreferences }) },
  ),
);
