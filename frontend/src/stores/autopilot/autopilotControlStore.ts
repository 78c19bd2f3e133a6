/*
 * Keeps AutoPilot's settings, the outcome of its latest present and its listening flag in one
 * Zustand store. Most setters only replace their field. `setListening` also reports the start and
 * end of a listening session to telemetry, and measures its length from a start time kept outside
 * the store.
 */
import { CLEAR_CONFIDENCE, type InputSource } from '@shared/autopilot/listening';
import { create } from 'zustand';
import { emitTelemetry } from '@/utils/telemetry/emitTelemetry';

interface AutopilotConfig {
  /** What is detected with less confidence than this is not presented unasked. */
  confidenceThreshold: number;
  showFeedback: boolean;
  enableTransitions: boolean;
}

interface AutopilotControl {
  config: AutopilotConfig;
  /** Of the latest automatic present. */
  status: 'idle' | 'presenting' | 'success' | 'error';
  error: Error | null;
  isListening: boolean;
  inputSource: InputSource;
  /** The operator holds the song follower by hand. */
  followerManualHold: boolean;
}

interface AutopilotControlStore extends AutopilotControl {
  updateConfig(fields: Partial<AutopilotConfig>): void;
  setStatus(status: AutopilotControl['status']): void;
  setError(error: Error | null): void;
  reset(): void;
  setListening(isListening: boolean): void;
  setFollowerManualHold(hold: boolean): void;
}

const AUTOPILOT_CONTROL_DEFAULTS: AutopilotControl = {
  config: { confidenceThreshold: CLEAR_CONFIDENCE, showFeedback: true, enableTransitions: true },
  status: 'idle',
  error: null,
  isListening: false,
  inputSource: 'local-mic',
  followerManualHold: false,
};

/**
 * In milliseconds, written when listening starts and read when it stops. It is no part of the
 * state, so setting it notifies no subscriber.
 */
let listeningSince = 0;

/** What the rest of the page needs to know about AutoPilot. */
export const useAutopilotControlStore = create<AutopilotControlStore>((set, get) => ({
  ...AUTOPILOT_CONTROL_DEFAULTS,

  updateConfig: (fields) => set({ config: { ...get().config, ...fields } }),
  setStatus: (status) => set({ status }),
  // Null clears the error and puts the status back to "idle", whatever it was before.
  setError: (error) => set({ error, status: error ? 'error' : 'idle' }),
  reset: () => set(AUTOPILOT_CONTROL_DEFAULTS),

  setListening(isListening) {
    // A repeated value must stop here, or it would report the session twice and move its start.
    if (isListening === get().isListening) return;
    set({ isListening });

    if (isListening) {
      listeningSince = Date.now();
      emitTelemetry({ kind: 'autopilot.session_started', v: 1, props: {} });
    } else {
      // 12,600 ms gives 13 seconds. A clock that was set back meanwhile gives 0, not a negative
      // length.
      const durationSec = Math.max(0, Math.round((Date.now() - listeningSince) / 1000));
      emitTelemetry({ kind: 'autopilot.session_ended', v: 1, props: { durationSec } });
    }
  },

  setFollowerManualHold: (followerManualHold) => set({ followerManualHold }),
}));
