import type { SlideV3 } from '@shared/timeline/slide';
import { isSongKind } from '@shared/timeline/slideKinds';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { isAhead } from '@/utils/autopilot/follower/isAhead';
import { slideIdOfKey } from '@/utils/timeline/navigation/keys';

/**
 * Whether a slide that was heard lies before the operator's position. A sermon often comes back to what was read earlier, and
 * then goes on from where it was. A song that comes back is sung on. From the slide just before, an item is read on: the
 * operator was early, and the slide that is taken off again must still come.
 */
export function isLookedBackTo(slide: SlideV3): boolean {
  const { timeline, navigation } = useUnifiedStore.getState();
  const position = timeline.slides.get(slideIdOfKey(navigation.currentKey) ?? '');
  if (!position || isSongKind(slide.kind)) return false;

  const { childIds = [] } = timeline.groups.get(slide.parentId ?? '') ?? {};
  if (childIds[childIds.indexOf(slide.id) + 1] === position.id) return false;
  return !isAhead(slide, { itemId: position.parentId ?? position.id, liveSlide: position }, timeline);
}
