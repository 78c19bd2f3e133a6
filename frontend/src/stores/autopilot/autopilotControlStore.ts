import { create } from 'zustand';
import { emitTelemetry } from '@/services/telemetry/emitTelemetry';

interface AutopilotControlStore {
  /** What is detected with less confidence than this is not presented unasked. */
  config: { confidenceThreshold: number };
  /** Of the latest automatic present. */
  status: 'idle' | 'presenting' | 'success' | 'error';
  error: Error | null;
  isListening: boolean;
  /** The operator holds the song follower by hand. */
  followerManualHold: boolean;
  setListening(isListening: boolean): void;
  setFollowerManualHold(hold: boolean): void;
}

let listeningSince = 0;

/** What the rest of the page needs to know about AutoPilot. */
export const useAutopilotControlStore = create<AutopilotControlStore>((set, get) => ({
  config: { confidenceThreshold: 0.6 },
  status: 'idle',
  error: null,
  isListening: false,
  followerManualHold: false,

  setListening(isListening) {
    if (isListening === get().isListening) return;
    set({ isListening });

    if (isListening) {
      listeningSince = Date.now();
      emitTelemetry({ kind: 'autopilot.session_started', v: 1, props: {} });
    } else {
      const durationSec = Math.max(0, Math.round((Date.now() - listeningSince) / 1000));
      emitTelemetry({ kind: 'autopilot.session_ended', v: 1, props: { durationSec } });
    }
  },

  setFollowerManualHold: (followerManualHold) => set({ followerManualHold }),
}));
