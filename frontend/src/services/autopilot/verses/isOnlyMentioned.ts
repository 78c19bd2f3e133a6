import type { SlideV3 } from '@shared/timeline/slide';
import { isSongKind } from '@shared/timeline/slideKinds';
import type { TimelineV3 } from '@shared/timeline/timeline';
import { serviceLedger } from '@/services/autopilot/ServiceLedgerClient';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { isAhead } from '@/utils/autopilot/follower/isAhead';
import { planItemOf } from '@/utils/autopilot/servicePlan';
import { parseGapKey, slideIdOfKey } from '@/utils/timeline/navigation/keys';

/**
 * Whether the service goes on from the operator's position, and not from a slide that was heard. A sermon often comes back to
 * what was read earlier, and a welcome names what the sermon will be about. A song that comes back is sung on, and a passage
 * that was left for later is read on. So is an item from the slide just before: the operator was early, and the slide that is
 * taken off again must still come.
 */
export function isOnlyMentioned(slide: SlideV3): boolean {
  const { timeline, navigation, live } = useUnifiedStore.getState();
  const { currentKey } = navigation;
  const position = timeline.slides.get(slideIdOfKey(currentKey) ?? '');
  const isAtStart = !currentKey || parseGapKey(currentKey)?.beforeKey === null;
  if ((!position && !isAtStart) || isSongKind(slide.kind)) return false;

  const group = timeline.groups.get(slide.parentId ?? '');
  const siblingIds = group?.childIds ?? timeline.timelineOrder;
  const place = siblingIds.indexOf(slide.id);
  const itemId = position?.parentId ?? position?.id ?? null;
  if (isAhead(slide, { itemId, liveSlide: position }, timeline)) {
    const isReadOn = place > 0 && siblingIds[place - 1] === live.current?.id;
    return !isReadOn && isBeyondSong(slide, position, timeline);
  }

  const followingId = group?.childIds[place + 1];
  if (followingId === position?.id) return false;
  const reading = group && followingId && planItemOf(group, timeline.slides);
  return !reading || serviceLedger.getRow(reading).firstActiveWallMs !== null;
}

/** Without `from`, from the start of the service. */
function isBeyondSong(slide: SlideV3, from: SlideV3 | undefined, service: TimelineV3): boolean {
  const { timelineOrder, slides, groups } = service;
  const [start, end] = [from, slide].map((place) =>
    timelineOrder.indexOf(place?.parentId ?? place?.id ?? ''),
  );
  return timelineOrder.slice((start ?? 0) + 1, end).some((id) => {
    const item = groups.get(id) ?? slides.get(id);
    return item && planItemOf(item, slides)?.kind === 'song';
  });
}
