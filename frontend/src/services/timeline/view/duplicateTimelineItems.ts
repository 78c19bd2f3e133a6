import { titleOfCopy } from '@shared/timeline/copyMark';
import { slidesOf } from '@shared/timeline/queries';
import type { SlideV3 } from '@shared/timeline/slide';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { canDuplicateItem } from '@/utils/timeline/groups/groupRules';
import { groupDisplayTitle } from '@/utils/timeline/itemTexts';

const timeline = () => useUnifiedStore.getState().timeline;

/** Only the original stands for the library's deck: an edit of its copy must not overwrite that one. */
function withoutDeck(slide: SlideV3): SlideV3 {
  const { sectionId: _section, sourceDeckId: _deck, ...metadata } = slide.metadata ?? {};
  return { ...slide, metadata: slide.metadata && metadata };
}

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

  const children = slidesOf(group.childIds, slides).map(withoutDeck);
  const copy = {
    ...group,
    title: titleOfCopy(groupDisplayTitle(group)),
    customTitle: undefined,
    sourceDeckId: undefined,
    childIds: children.map((child) => child.id),
    totalSlides: children.length,
  };
  insertGroupWithChildren(copy, children, timelineOrder.indexOf(id) + 1);
}

function duplicateSlide(id: string): void {
  const { slides, groups, timelineOrder, insertSlide, insertSlideIntoGroup } = timeline();
  const slide = slides.get(id);
  if (!slide) return;

  const copy = { ...withoutDeck(slide), id: crypto.randomUUID() };
  const parent = groups.get(slide.parentId ?? '');
  if (parent) insertSlideIntoGroup(parent.id, copy, parent.childIds.indexOf(id) + 1);
  else insertSlide(copy, timelineOrder.indexOf(id) + 1);
}
