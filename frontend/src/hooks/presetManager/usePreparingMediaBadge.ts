import { isDerivedVideoPreparing } from '@shared/media/derivedMedia';
import type { MediaItem } from '@shared/media/mediaItem';
import { presetLibraryMediaIds } from '@shared/store/presetMediaRefs';
import { useMemo } from 'react';
import { useShallow } from 'zustand/shallow';
import { usePresetStore } from '@/stores/presets/presetStore';
import { useUnifiedStore } from '@/stores/unifiedStore';

const idsByItems = new WeakMap<readonly MediaItem[], string[]>();

/** Worked out once for each list of items, however many cards ask. */
function preparingIdsOf(items: readonly MediaItem[]): string[] {
  const ids = idsByItems.get(items) ?? items.filter(isDerivedVideoPreparing).map(({ id }) => id);
  idsByItems.set(items, ids);
  return ids;
}

/** Whether a loaded preset uses an edited video that cannot show its edit yet. */
export function usePreparingMediaBadge(presetId: string): boolean {
  const preparingIds = useUnifiedStore(useShallow((state) => preparingIdsOf(state.media.items)));
  const isAnyPreparing = preparingIds.length > 0;
  const preset = usePresetStore((state) => (isAnyPreparing ? state.presetCache.get(presetId) : undefined));

  return useMemo(
    () => presetLibraryMediaIds(preset).some((id) => preparingIds.includes(id)),
    [preset, preparingIds],
  );
}
