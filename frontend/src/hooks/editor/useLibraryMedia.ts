import type { MediaItem, MediaType } from '@shared/media/mediaItem';
import { useMemo } from 'react';
import { filterMediaItems } from '@/stores/media/mediaItems';
import { useUnifiedStore } from '@/stores/unifiedStore';

/** The library's pictures and videos that a design can use, newest first. */
export function useLibraryMedia(searchQuery: string, filterType: MediaType | 'all' = 'all'): MediaItem[] {
  const items = useUnifiedStore((state) => state.media.items);

  return useMemo(
    () => filterMediaItems(items, { searchQuery, filterType, sortBy: 'date' }).filter((item) => !item.broken),
    [items, searchQuery, filterType],
  );
}
