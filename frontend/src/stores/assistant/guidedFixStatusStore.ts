import { create } from 'zustand';

interface GuidedFixStatus {
  /** Of the fix that runs, or else of the last one. */
  status: {
    id: string;
    step: string | null;
    outcome: 'running' | 'fixed' | 'not-fixed' | 'stopped';
  } | null;
}

/** How the guided fix fares that the operator is in. */
export const useGuidedFixStatusStore = create<GuidedFixStatus>(() => ({ status: null }));
