import { create } from 'zustand';

type Destination = 'bible-browser' | 'songs-browser' | 'new-song' | 'smart-schedule' | 'ai';

interface DestinationIntent {
  pendingDestination: Destination | null;
  requestOpen(destination: Destination): void;
  clearPending(): void;
}

/** Where a guide wants the operator to be. The panel that owns the place opens it and clears the request. */
export const useDestinationIntentStore = create<DestinationIntent>((set) => ({
  pendingDestination: null,
  requestOpen: (pendingDestination) => set({ pendingDestination }),
  clearPending: () => set({ pendingDestination: null }),
}));
