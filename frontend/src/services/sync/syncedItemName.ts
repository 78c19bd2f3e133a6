import { SlideLibraryClient } from '@/stores/library/SlideLibraryClient';
import { SongLibraryClient } from '@/stores/library/SongLibraryClient';
import { findMediaItem } from '@/stores/media/mediaItems';
import { usePresetStore } from '@/stores/presets/presetStore';
import { useUnifiedStore } from '@/stores/unifiedStore';

const byId = (id: string) => (item: { id: string }) => item.id === id;

const NAME_IN: Record<string, (id: string) => string | undefined> = {
  song: (id) => SongLibraryClient.getAll().find(byId(id))?.title,
  slide: (id) => SlideLibraryClient.getAll().find(byId(id))?.title,
  preset: (id) => usePresetStore.getState().catalog.find(byId(id))?.name,
  media: (id) => findMediaItem(useUnifiedStore.getState().media.items, id)?.name,
};

/** What the library calls the item. */
export function syncedItemName(kind: string, id: string): string {
  // A preset is listed only once no show and no dialog can be disturbed by it, and a file once it has arrived.
  return (
    NAME_IN[kind]?.(id) || (kind === 'preset' || kind === 'media' ? 'From another computer' : 'Untitled')
  );
}
