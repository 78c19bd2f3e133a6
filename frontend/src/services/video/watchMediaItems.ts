import type { MediaItem } from '@shared/media/mediaItem';
import { useUnifiedStore } from '@/stores/unifiedStore';

/** Reports the library's items at once, and again after every change. Gives the function that stops it. */
export function watchMediaItems(onChange: (items: readonly MediaItem[]) => void): () => void {
  onChange(useUnifiedStore.getState().media.items);

  return useUnifiedStore.subscribe(({ media }, previous) => {
    if (media.items !== previous.media.items) onChange(media.items);
  });
}
