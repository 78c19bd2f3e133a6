import type { SharedItem } from '@shared/sync/sharedId';
import { useSyncExternalStore } from 'react';
import type { LibraryCache } from '@/stores/library/LibraryCache';

/** The songs or decks of a library client, sorted by title and kept up to date. */
export function useLibraryItems<Item extends SharedItem>(client: LibraryCache<Item>) {
  const items = useSyncExternalStore(client.subscribe, () => client.getAll());

  return { items, isLoading: client.isLoading(), hasFailed: client.loadFailed() };
}
