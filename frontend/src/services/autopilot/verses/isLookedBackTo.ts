import type { SlideV3 } from '@shared/timeline/slide';
import { isSongKind } from '@shared/timeline/slideKinds';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { isAhead } from '@/utils/autopilot/follower/isAhead';
import { slideIdOfKey } from '@/utils/timeline/navigation/keys';

/**
 * Whether a slide that was heard lies before the operator's position. A sermon often comes back to what was read earlier, and
 * then goes on from where it was. A song that comes back is sung on.
 */
export function isLookedBackTo(slide: SlideV3): boolean {
  const { timeline, navigation } = useUnifiedStore.getState();
  const position = timeline.slides.get(slideIdOfKey(navigation.currentKey) ?? '');
  if (!position || isSongKind(slide.kind)) return false;
  return !isAhead(slide, { itemId: position.parentId ?? position.id, liveSlide: position }, timeline);
}
