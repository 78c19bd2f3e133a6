import { slidesOf } from '@shared/timeline/queries';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { canDuplicateItem } from '@/utils/timeline/groups/groupRules';
import { groupDisplayTitle } from '@/utils/timeline/itemTexts';

const timeline = () => useUnifiedStore.getState().timeline;

/** Each copy goes directly after its original. */
export function duplicateTimelineItems(ids: readonly string[]): void {
  const { slides, groups } = timeline();
  const wanted = ids.filter((id) => canDuplicateItem(id, slides, groups));

  // Groups first, so that a group's copy lacks the copies of its own selected children.
  for (const id of wanted) duplicateGroup(id);
  for (const id of wanted) duplicateSlide(id);
}

function duplicateGroup(id: string): void {
  const { slides, groups, timelineOrder, insertGroupWithChildren } = timeline();
  const group = groups.get(id);
  if (!group) return;

  const children = slidesOf(group.childIds, slides);
  const copy = {
    ...group,
    title: `${groupDisplayTitle(group)} (Copy)`,
    customTitle: undefined,
    childIds: children.map((child) => child.id),
    totalSlides: children.length,
  };
  insertGroupWithChildren(copy, children, timelineOrder.indexOf(id) + 1);
}

function duplicateSlide(id: string): void {
  const { slides, groups, timelineOrder, insertSlide, insertSlideIntoGroup } = timeline();
  const slide = slides.get(id);
  if (!slide) return;

  const copy = { ...slide, id: crypto.randomUUID() };
  const parent = groups.get(slide.parentId ?? '');
  if (parent) insertSlideIntoGroup(parent.id, copy, parent.childIds.indexOf(id) + 1);
  else insertSlide(copy, timelineOrder.indexOf(id) + 1);
}
