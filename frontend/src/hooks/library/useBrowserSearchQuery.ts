/*
 * Reads and writes one tab's search text in a shared store; setState merges, so other tabs keep
 * theirs.
 */
import { useCallback } from 'react';
import { useBrowserSearchStore } from '@/stores/library/browserSearchStore';

export function useBrowserSearchQuery(tab: 'bible' | 'songs' | 'slides') {
  return {
    searchQuery: useBrowserSearchStore((state) => state[tab]),
    setSearchQuery: useCallback((text: string) => useBrowserSearchStore.setState({ [tab]: text }), [tab]),
  };
}
