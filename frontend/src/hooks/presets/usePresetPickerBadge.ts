import { presetLibraryMediaIds } from '@shared/store/presetMediaRefs';
import { useMemo } from 'react';
import { findMediaItem } from '@/stores/media/mediaItems';
import { usePresetStore } from '@/stores/presets/presetStore';
import { useUnifiedStore } from '@/stores/unifiedStore';

/** Whether a loaded preset uses a picture or video that the library has lost or cannot play. */
export function usePresetPickerBadge(presetId: string): boolean {
  const preset = usePresetStore((state) => state.presetCache.get(presetId));
  const mediaIds = useMemo(() => presetLibraryMediaIds(preset), [preset]);

  return useUnifiedStore(
    ({ media }) =>
      media.itemsLoaded &&
      mediaIds.some((id) => {
        const item = findMediaItem(media.items, id);
        return !item || Boolean(item.broken);
      }),
  );
}
