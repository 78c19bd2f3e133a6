import type { GroupV3 } from '@shared/timeline/group';
import type { SlideV3 } from '@shared/timeline/slide';
import { shallow } from 'zustand/shallow';
import { useUnifiedStore } from '@/stores/unifiedStore';

/** One top-level item of the timeline: a group with its slides, or a slide that stands alone. */
export interface TimelineItemSnapshot {
  id: string;
  /** Its place in the service. */
  index: number;
  group?: GroupV3;
  /** None once the item has been deleted. */
  slides: SlideV3[];
}

const timeline = () => useUnifiedStore.getState().timeline;

export function captureTimelineItem(id: string): TimelineItemSnapshot {
  const { slides, groups, timelineOrder } = timeline();
  const group = groups.get(id);
  const members = (group?.childIds ?? [id]).flatMap((slideId) => slides.get(slideId) ?? []);
  return { id, index: timelineOrder.indexOf(id), group, slides: members };
}

/** Puts an item in place of the one that the timeline holds under `replacedId`, in one write. */
export function putTimelineItem(item: TimelineItemSnapshot, replacedId: string): void {
  const { slides, writeTimelineItems } = timeline();
  const replaced = captureTimelineItem(replacedId);
  const group = item.slides.length > 0 ? item.group : undefined;

  // A slide that only moved is left alone: writing it would show it again if it is live.
  const isUnchanged = (slide: SlideV3) =>
    shallow({ ...slide, slideIndex: 0 }, { ...slides.get(slide.id), slideIndex: 0 });

  const result = writeTimelineItems({
    slides: item.slides.filter((slide) => !isUnchanged(slide)),
    groups: group ? [group] : [],
    removeSlideIds: replaced.slides
      .map(({ id }) => id)
      .filter((id) => !item.slides.some((slide) => slide.id === id)),
    removeGroupIds: replaced.group && replaced.id !== group?.id ? [replaced.id] : [],
    topLevel: {
      replace: [replacedId, item.id],
      place: item.slides.length > 0 ? { id: item.id, index: item.index } : null,
    },
  });
  if (result !== 'written') {
    throw new Error('Slide editor: the timeline could not take that change. Nothing was changed.');
  }
}
