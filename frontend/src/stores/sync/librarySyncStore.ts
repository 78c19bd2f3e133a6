import { create } from 'zustand';

interface TeamLabel {
  labelId: string;
  name: string;
  color: string;
}

interface LibrarySyncState {
  enabled: boolean;
  /** Both maps are keyed by the library kind, a colon and the item's id. */
  statuses: ReadonlyMap<string, 'synced' | 'pending' | 'conflict'>;
  labelIdsByItem: ReadonlyMap<string, readonly string[]>;
  labels: readonly TeamLabel[];
}

/** What library sync knows of this church's items. It stays empty while sync is off. */
export const useLibrarySyncStore = create<LibrarySyncState>(() => ({
  enabled: false,
  statuses: new Map(),
  labelIdsByItem: new Map(),
  labels: [],
}));
