/*
 * Applies a judged drop to the timeline store. The place and the origin of the drag choose the
 * path: removal, a library card, a block moved in the top-level order, a child reordered in its
 * group, or loose slides joining a group. Nothing here judges the drop as a whole, so callers pass
 * only places that were allowed.
 */
import { getGroupChildCount, getGroupChildIndex } from '@shared/timeline/queries';
import { useGroupExpansionQueue } from '@/stores/timeline/groupExpansionQueue';
import type { Drag } from '@/stores/timeline/view/dragStore';
import { commitPendingTimelineHistory } from '@/stores/timelineHistory';
import { useUnifiedStore } from '@/stores/unifiedStore';
import type { DropPlace } from '@/utils/timeline/drag/dragModel';
import type { DropSlideData } from '@/utils/timeline/drag/dropSlideData';
import { indexAfterRemoval } from '@/utils/timeline/drag/reorder';
import { addDropDataToTimeline } from '../drops/addToTimeline';
import { dropSidebarItemIntoGroup } from '../drops/sidebarDrops';
import { prepareVerseDropData } from '../drops/verseText';
import { removeTimelineItemsWithUndo } from '../removeWithUndo';

const timeline = () => useUnifiedStore.getState().timeline;

/** Carries out a drop that the rules have allowed, as an undo step of its own. */
export async function applyDrop({ active, ids, slide }: Drag, place: DropPlace): Promise<void> {
  // Closes off edits still pending, which would otherwise be undone together with the drop.
  commitPendingTimelineHistory();

  if (place.type === 'remove') removeTimelineItemsWithUndo(ids);
  else if (slide) await addFromLibrary(slide, place);
  else if (place.type === 'order') timeline().moveSlidesBlock(ids, place.index);
  else if (active.groupId) reorderChild(active.groupId, ids, place.index);
  else moveIntoGroup(ids, place.groupId, place.index);
}

async function addFromLibrary(slide: DropSlideData, place: Exclude<DropPlace, { type: 'remove' }>) {
  // The card keeps its data for the next drag.
  const data = { ...slide };
  // Awaited before the insertion, which uses the same object; the call's result shows only in that
  // copy.
  await prepareVerseDropData(data);

  if (place.type === 'group') dropSidebarItemIntoGroup(data, place.groupId, place.index);
  else await addDropDataToTimeline(data, { index: place.index });
}

/**
 * Moves just the first id, as children are reordered one at a time. Without an index the child
 * goes to the end.
 */
function reorderChild(groupId: string, [slideId = '']: readonly string[], index: number | undefined): void {
  const { groups, validateReorderOperation, reorderGroupChildren } = timeline();
  if (!validateReorderOperation('mini-timeline', slideId, groupId)) return;

  const from = getGroupChildIndex(groupId, slideId, groups);
  // The index counts the list with the child still in it. In x,y,z, moving x behind z has from 0
  // and index 3, which becomes 2 once x is taken out.
  reorderGroupChildren(groupId, from, indexAfterRemoval(from, index ?? getGroupChildCount(groupId, groups)));
}

function moveIntoGroup(slideIds: readonly string[], groupId: string, index: number | undefined): void {
  for (const [offset, id] of slideIds.entries()) {
    // The offset keeps the block in order: a and c dropped at index 1 of x,y,z land at 1 and 2,
    // giving x,a,c,y,z. Without an index each is appended in turn.
    timeline().moveSlideIntoGroup(id, groupId, index === undefined ? undefined : index + offset);
  }
  useGroupExpansionQueue.getState().queueExpansion(groupId);
}
