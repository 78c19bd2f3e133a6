import type { MediaDisplaySettings } from '@shared/media/displaySettings';
import type { MediaItem } from '@shared/media/mediaItem';
import { isAppSuppliedOrigin } from '@shared/media/mediaOrigin';
import { normalizeRotation } from '@shared/media/rotation';
import { slidesOf } from '@shared/timeline/queries';
import type { SlideV3 } from '@shared/timeline/slide';
import { findMediaItem } from '@/stores/media/mediaItems';
import { slicePatcher } from '@/stores/slicePatcher';
import { useUnifiedStore } from '@/stores/unifiedStore';

/** The slides of each item that carry a display value of their own, in the service's order. */
function legacySlidesByItem(): Map<MediaItem, SlideV3[]> {
  const { timeline, media } = useUnifiedStore.getState();
  const ids = timeline.timelineOrder.flatMap((id) => timeline.groups.get(id)?.childIds ?? id);
  const slidesByItem = new Map<MediaItem, SlideV3[]>();

  for (const slide of slidesOf(ids, timeline.slides)) {
    if (!slide.rotation && !slide.fit) continue;

    const item = findMediaItem(media.items, slide.mediaId ?? slide.relPath);
    if (item && !isAppSuppliedOrigin(item.origin))
      slidesByItem.set(item, [...(slidesByItem.get(item) ?? []), slide]);
  }

  return slidesByItem;
}

/** The item's own value wins, and then the first slide's. */
function settingsToPromote(item: MediaItem, slides: SlideV3[]): MediaDisplaySettings {
  const rotation = slides.find((slide) => slide.rotation)?.rotation;
  const fit = slides.find((slide) => slide.fit)?.fit;

  return {
    ...(rotation && item.rotation === undefined && { rotation: normalizeRotation(rotation) }),
    ...(fit && item.aspectBehavior === undefined && { aspectBehavior: fit }),
  };
}

function withoutDisplayValues({ rotation: _rotation, fit: _fit, metadata, ...slide }: SlideV3): SlideV3 {
  if (!metadata) return slide;

  const { rotation: _storedRotation, ...rest } = metadata;
  return { ...slide, metadata: rest };
}

/** An older version kept rotation and scaling on each slide. Moves them onto the media, where they are read now. */
export async function promoteLegacySlideDisplay(): Promise<void> {
  const { promoteMediaDisplay } = useUnifiedStore.getState().media;

  const promotions = [...legacySlidesByItem()].map(async ([item, slides]) =>
    (await promoteMediaDisplay(item.id, settingsToPromote(item, slides))) ? slides : [],
  );
  const promotedIds = (await Promise.all(promotions)).flat().map(({ id }) => id);
  if (promotedIds.length === 0) return;

  // A patch is saved, but makes no undo step.
  const slides = new Map(useUnifiedStore.getState().timeline.slides);
  for (const slide of slidesOf(promotedIds, slides)) slides.set(slide.id, withoutDisplayValues(slide));
  slicePatcher(useUnifiedStore.setState, 'timeline')({ slides });
}
