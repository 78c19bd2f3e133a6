import { create } from 'zustand';
import { emitTelemetry } from '@/services/telemetry/emitTelemetry';

interface AutopilotControlStore {
  isListening: boolean;
  /** The operator holds the song follower by hand. */
  followerManualHold: boolean;
  setListening(isListening: boolean): void;
  setFollowerManualHold(hold: boolean): void;
}

let listeningSince = 0;

/** What the rest of the page needs to know about AutoPilot. */
export const useAutopilotControlStore = create<AutopilotControlStore>((set, get) => ({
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
