import type { GroupV3 } from '@shared/timeline/group';
import { parentOf, slidesOf } from '@shared/timeline/queries';
import type { SlideV3 } from '@shared/timeline/slide';
import type { TimelineV3 } from '@shared/timeline/timeline';

/** Copies of the timeline's maps, which an edit may change before they replace the originals. */
export interface RecordsDraft {
  slides: Map<string, SlideV3>;
  groups: Map<string, GroupV3>;
}

export function draftRecords({ slides, groups }: TimelineV3): RecordsDraft {
  return { slides: new Map(slides), groups: new Map(groups) };
}

export function putSlides({ slides }: Pick<RecordsDraft, 'slides'>, records: readonly SlideV3[]): void {
  for (const slide of records) slides.set(slide.id, slide);
}

/** Stores a group with these children, each of which then names it as parent and knows its position. */
export function putGroup(draft: RecordsDraft, group: GroupV3, childIds = group.childIds): void {
  draft.groups.set(group.id, { ...group, childIds, totalSlides: childIds.length });

  for (const [slideIndex, child] of slidesOf(childIds, draft.slides).entries()) {
    if (child.parentId === group.id && child.slideIndex === slideIndex) continue;
    draft.slides.set(child.id, { ...child, parentId: group.id, slideIndex });
  }
}

export function standingAlone({ parentId: _parent, slideIndex: _index, ...slide }: SlideV3): SlideV3 {
  return slide;
}

/** An index past the end appends. */
export function insertedAt(ids: readonly string[], index: number, ...added: string[]): string[] {
  return ids.toSpliced(Math.max(0, index), 0, ...added);
}

/** `to` counts places in the list without the moved entry. Null when an index is out of range. */
export function movedWithin(ids: readonly string[], from: number, to: number): string[] | null {
  const moved = ids[from];
  if (moved === undefined || to < 0 || to > ids.length) return null;
  return insertedAt(ids.toSpliced(from, 1), to, moved);
}

/** A group takes its children along, and a group that loses its last child goes too. */
export function buildRemoveIdsResult(
  ids: readonly string[],
  timeline: TimelineV3,
): TimelineV3 & { removedIds: string[] } {
  const removed = new Set(ids.flatMap((id) => [...(timeline.groups.get(id)?.childIds ?? []), id]));
  const parents = new Set(
    slidesOf(ids, timeline.slides).flatMap((slide) => parentOf(slide, timeline.groups) ?? []),
  );
  const draft = draftRecords(timeline);

  for (const parent of parents) {
    const remaining = parent.childIds.filter((id) => !removed.has(id));
    if (remaining.length > 0) putGroup(draft, parent, remaining);
    else removed.add(parent.id);
  }

  const removedIds = [...removed].filter((id) => draft.slides.delete(id) || draft.groups.delete(id));
  return { ...draft, timelineOrder: timeline.timelineOrder.filter((id) => !removed.has(id)), removedIds };
}
