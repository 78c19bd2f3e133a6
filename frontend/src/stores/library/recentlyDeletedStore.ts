/*
 * Mirrors the trash for the panel that shows it: one kind's entries, or all, with counts per kind
 * and the space used. Refreshing the list also refreshes the totals, which can be fetched alone
 * too.
 */
import type { LibraryKind, RecentlyDeletedEntry } from '@shared/trash/trashTypes';
import { create } from 'zustand';
import { createRendererLogger } from '@/utils/logger';

const log = createRendererLogger('RecentlyDeleted');

const NO_COUNTS = { media: 0, slide: 0, song: 0 };

interface RecentlyDeletedStore {
  items: RecentlyDeletedEntry[];
  /** The kind that `items` lists; none means all. */
  loadedKind: LibraryKind | undefined;
  counts: Record<LibraryKind, number>;
  usageBytes: number;
  loading: boolean;
  refresh(kind?: LibraryKind): Promise<void>;
  refreshCounts(): Promise<void>;
}

export const useRecentlyDeletedStore = create<RecentlyDeletedStore>((set, get) => ({
  items: [],
  loadedKind: undefined,
  counts: NO_COUNTS,
  usageBytes: 0,
  loading: false,

  async refresh(kind) {
    // Another kind's entries must not be offered, even for a moment, under this kind's "Empty All".
    set({ loading: true, loadedKind: kind, ...(kind !== get().loadedKind && { items: [] }) });

    try {
      const [list] = await Promise.all([window.trashAPI.list(kind), get().refreshCounts()]);
      if (!list.success) log.error('Recently Deleted list failed', { kind: kind ?? 'all' });
      // `loadedKind` was set before the request, so it tells a late reply apart: if 'media' is
      // asked for while 'song' is loading, the song entries are dropped.
      if (kind === get().loadedKind) set({ items: list.success ? list.items : [] });
    } finally {
      set({ loading: false });
    }
  },

  async refreshCounts() {
    const [counts, usage] = await Promise.all([window.trashAPI.counts(), window.trashAPI.usage()]);
    // Each reply falls back to zero by itself, so failed counts don't discard a good usage figure.
    set({ counts: counts.success ? counts.counts : NO_COUNTS, usageBytes: usage.success ? usage.bytes : 0 });
  },
}));
