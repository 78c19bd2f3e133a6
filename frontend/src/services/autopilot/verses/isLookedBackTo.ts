import type { SlideV3 } from '@shared/timeline/slide';
import { isSongKind } from '@shared/timeline/slideKinds';
import { serviceLedger } from '@/services/autopilot/ServiceLedgerClient';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { isAhead } from '@/utils/autopilot/follower/isAhead';
import { planItemOf } from '@/utils/autopilot/servicePlan';
import { slideIdOfKey } from '@/utils/timeline/navigation/keys';

/**
 * Whether a slide that was heard lies before the operator's position. A sermon often comes back to what was read earlier, and
 * then goes on from where it was. A song that comes back is sung on, and a passage that was left for later is read on. So
 * is an item from the slide just before: the operator was early, and the slide that is taken off again must still come.
 */
export function isLookedBackTo(slide: SlideV3): boolean {
  const { timeline, navigation } = useUnifiedStore.getState();
  const position = timeline.slides.get(slideIdOfKey(navigation.currentKey) ?? '');
  if (!position || isSongKind(slide.kind)) return false;

  const group = timeline.groups.get(slide.parentId ?? '');
  const followingId = group?.childIds[group.childIds.indexOf(slide.id) + 1];
  if (followingId === position.id) return false;

  const reading = group && followingId && planItemOf(group, timeline.slides);
  if (reading && serviceLedger.getRow(reading).firstActiveWallMs === null) return false;
  return !isAhead(slide, { itemId: position.parentId ?? position.id, liveSlide: position }, timeline);
}
