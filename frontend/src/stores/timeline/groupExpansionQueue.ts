import { create } from 'zustand';

interface GroupExpansionQueue {
  pendingExpansions: ReadonlySet<string>;
  queueExpansion(groupId: string): void;
  dequeueExpansion(groupId: string): void;
  hasPendingExpansion(groupId: string): boolean;
  clearQueue(): void;
}

/** Groups that should open because something was dropped into them. The timeline view works it off. */
export const useGroupExpansionQueue = create<GroupExpansionQueue>((set, get) => ({
  pendingExpansions: new Set(),
  queueExpansion: (groupId) => set({ pendingExpansions: new Set(get().pendingExpansions).add(groupId) }),
  dequeueExpansion: (groupId) =>
    set({ pendingExpansions: new Set([...get().pendingExpansions].filter((id) => id !== groupId)) }),
  hasPendingExpansion: (groupId) => get().pendingExpansions.has(groupId),
  clearQueue: () => set({ pendingExpansions: new Set() }),
}));
