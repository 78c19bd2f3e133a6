import type { SlideV3 } from '@shared/timeline/slide';
import type { TimelineV3 } from '@shared/timeline/timeline';

type Service = Pick<TimelineV3, 'timelineOrder' | 'groups'>;

interface Progress {
  /** The item that the service has reached. */
  itemId: string | null;
  liveSlide: SlideV3 | undefined;
}

/**
 * Whether a slide is still to come: in the live item, it lies after the live slide; elsewhere, after the item that the
 * service has reached or, should that stand earlier, after the live one.
 */
export function isAhead(slide: SlideV3, { itemId, liveSlide }: Progress, service: Service): boolean {
  const place = placeOf(slide, service);
  const live = liveSlide && placeOf(liveSlide, service);
  if (live?.top === place.top) return place.child > live.child;

  const reached = service.timelineOrder.indexOf(itemId ?? '');
  return place.top > Math.min(reached, live?.top ?? reached);
}

/** The place of a slide's item in the service, and its own within the item. */
export function placeOf({ id, parentId = '' }: SlideV3, { timelineOrder, groups }: Service) {
  const group = groups.get(parentId);
  return { top: timelineOrder.indexOf(group?.id ?? id), child: group?.childIds.indexOf(id) ?? 0 };
}
