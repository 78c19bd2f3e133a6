import type { TimelineV3 } from '@shared/timeline/timeline';

/** The saved service, followed by whatever the operator added while it was not open. */
export function mergeTimelines(
  saved: TimelineV3,
  current: TimelineV3,
): { timeline: TimelineV3; keptCount: number } {
  const keptIds = current.timelineOrder.filter((id) => !saved.slides.has(id) && !saved.groups.has(id));

  return {
    keptCount: keptIds.length,
    timeline: {
      timelineOrder: [...saved.timelineOrder, ...keptIds],
      slides: new Map([...current.slides, ...saved.slides]),
      groups: new Map([...current.groups, ...saved.groups]),
    },
  };
}
