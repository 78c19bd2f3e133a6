/*
 * Finds, filters and sorts media items without touching the store, so the functions work on
 * whatever list they are given. The lookups for aspect and rotation go through `findMediaItem` and
 * give undefined when no item matches or the item has no such setting.
 */
import type { AspectBehavior, MediaRotation } from '@shared/media/displaySettings';
import { mediaIdFromLibraryRelPath } from '@shared/media/mediaIdFromLibraryRelPath';
import type { MediaItem } from '@shared/media/mediaItem';
import { isHiddenFromChurch } from '@shared/media/mediaOrigin';
import { compareLibraryNames } from '@shared/utils/compareLibraryNames';
import { bestMatches, searchableText } from '@/utils/library/textSearch';
import type { MediaListView, MediaSortKey } from './mediaState';

export const DEFAULT_ASPECT_BEHAVIOR: AspectBehavior = 'contain';

const ORDERS: Record<MediaSortKey, (a: MediaItem, b: MediaItem) => number> = {
  // Newest first: an item added at 200 comes before one added at 100.
  date: (a, b) => b.addedAt - a.addedAt,
  name: (a, b) => compareLibraryNames(a.name, b.name),
  type: (a, b) => a.type.localeCompare(b.type),
};

/** `key` is an item's id or the path of one of its files. */
export function findMediaItem<Item extends MediaItem>(
  items: readonly Item[],
  key: string | null | undefined,
): Item | undefined {
  // A key that yields no id as a path is taken as the id itself. Null and undefined match no item.
  const id = mediaIdFromLibraryRelPath(key) ?? key;
  return items.find((item) => item.id === id);
}

export function getMediaItemAspect(
  items: readonly MediaItem[],
  key: string | null | undefined,
): AspectBehavior | undefined {
  return findMediaItem(items, key)?.aspectBehavior;
}

export function getMediaItemRotation(
  items: readonly MediaItem[],
  key: string | null | undefined,
): MediaRotation | undefined {
  return findMediaItem(items, key)?.rotation;
}

/** The items that the Media tab lists. */
export function filterMediaItems<Item extends MediaItem>(
  items: readonly Item[],
  view: MediaListView,
): readonly Item[] {
  // `filter` makes a new array, so `sort`, which works in place, does not reorder the list in the
  // store.
  const listed = items
    .filter((item) => !isHiddenFromChurch(item))
    .filter((item) => view.filterType === 'all' || item.type === view.filterType)
    .sort(ORDERS[view.sortBy]);
  return bestMatches(listed, view.searchQuery, ({ name }) => [searchableText(name)]);
}
