import { create } from 'zustand';

interface MicrophoneStore {
  phase: 'off' | 'starting' | 'on';
  /** The relay is out of reach for the moment. */
  isReconnecting: boolean;
  /** Of the last start, in words for the operator. */
  failure: { title: string; reason: string } | null;
  /** Hears the voice while the microphone is on. */
  analyser: AnalyserNode | null;
}

/** This computer's microphone, as AutoPilot uses it. */
export const useMicrophoneStore = create<MicrophoneStore>(() => ({
  phase: 'off',
  isReconnecting: false,
  failure: null,
  analyser: null,
}));
