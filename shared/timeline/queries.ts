import { mediaIdFromLibraryRelPath } from '../media/mediaIdFromLibraryRelPath';
import { normalizeSectionLabel } from '../song/sectionLabels';
import type { GroupV3 } from './group';
import type { SlideV3 } from './slide';
import type { TimelineV3 } from './timeline';

export type Slides = TimelineV3['slides'];
export type Groups = TimelineV3['groups'];
export type TimelineItem = SlideV3 | GroupV3;

export function isGroup(item: TimelineItem): item is GroupV3 {
  return item.type === 'GROUP';
}

/** The slides behind the ids, in order. Ids without a slide are left out. */
export function slidesOf(ids: readonly string[], slides: Slides): SlideV3[] {
  return ids.flatMap((id) => slides.get(id) ?? []);
}

export function parentOf(slide: Pick<SlideV3, 'parentId'>, groups: Groups): GroupV3 | undefined {
  return slide.parentId ? groups.get(slide.parentId) : undefined;
}

export function getGroupChildren(groupId: string, groups: Groups, slides: Slides): SlideV3[] {
  return slidesOf(groups.get(groupId)?.childIds ?? [], slides);
}

export function getGroupChildIndex(groupId: string, childId: string, groups: Groups): number {
  return groups.get(groupId)?.childIds.indexOf(childId) ?? -1;
}

export function getGroupChildCount(groupId: string, groups: Groups): number {
  return groups.get(groupId)?.childIds.length ?? 0;
}

export function resolveTopLevelItems(
  timelineOrder: readonly string[],
  slides: Slides,
  groups: Groups,
): TimelineItem[] {
  return timelineOrder.flatMap((id) => groups.get(id) ?? slides.get(id) ?? []);
}

export function countTimelineSlides({ timelineOrder, slides, groups }: TimelineV3): number {
  return timelineOrder.reduce(
    (count, id) => count + (groups.get(id)?.childIds.length ?? Number(slides.has(id))),
    0,
  );
}

/** Converting a video renames its master and leaves the slides as they are, so paths compare by their item. */
export function slidesUsingMediaPath(relPath: string, slides: Slides): string[] {
  const itemOf = (path: string) => mediaIdFromLibraryRelPath(path) ?? path;
  const wanted = itemOf(relPath.replaceAll('\\', '/'));

  return [...slides.values()]
    .filter((slide) => slide.relPath && itemOf(slide.relPath) === wanted)
    .map((slide) => slide.id);
}

/** The sections of a song, each once and in their order. Any other group has none. */
export function songSectionsOf(group: GroupV3 | undefined, slides: Slides): string[] {
  if (group?.kind !== 'SONG') return [];

  const labels = slidesOf(group.childIds, slides).flatMap(
    ({ metadata }) => normalizeSectionLabel(metadata?.sectionLabel) ?? [],
  );
  return [...new Set(labels)];
}
