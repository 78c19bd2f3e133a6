import { create } from 'zustand';

interface CompanionState {
  /** This computer's live claim on its seat. */
  connectionId: string | null;
}

/** This computer's part in its seat's session. */
export const useCompanionStore = create<CompanionState>(() => ({ connectionId: null }));
