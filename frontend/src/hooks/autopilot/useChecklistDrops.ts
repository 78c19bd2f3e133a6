/*
 * Makes the checklist a drop region while the grid is shown, and turns the pointer's height into
 * the row and place where a drag would land. Row positions and the timeline are read afresh on
 * each probe, so a changed order needs no new registration.
 */
import { type RefObject, useEffect } from 'react';
import { registerDropRegion } from '@/services/timeline/drag/dropRegions';
import { useUnifiedStore } from '@/stores/unifiedStore';
import type { Probe } from '@/utils/timeline/drag/collisions';
import type { DropHit } from '@/utils/timeline/drag/dragModel';
import { GRID_LIST_END_ID, gridRowId } from '@/utils/timeline/drag/gridIds';

/** Beside the grid the list takes what is dragged there: a slide into the group it lies on, anything at its end. */
export function useChecklistDrops(listRef: RefObject<HTMLElement | null>, isGrid: boolean): void {
  useEffect(() => {
    const element = listRef.current;
    if (!element || !isGrid) return;

    return registerDropRegion({ element, scrollAxis: 'y', hitAt: (probe) => hitAt(element, probe) });
  }, [listRef, isGrid]);
}

function hitAt(list: HTMLElement, { active, point }: Probe): DropHit {
  const { timelineOrder, groups } = useUnifiedStore.getState().timeline;
  // The first row whose bottom edge is below the pointer wins, so a gap between two rows belongs
  // to the lower one.
  const row = [...list.querySelectorAll<HTMLElement>('[data-checklist-item]')].find(
    ({ offsetTop, offsetHeight }) => point.y < offsetTop + offsetHeight,
  );
  const itemId = row?.dataset.checklistItem;
  if (!itemId)
    return { over: { id: GRID_LIST_END_ID }, place: { type: 'order', index: timelineOrder.length } };

  const over = { id: gridRowId(itemId), groupId: itemId, groupKind: groups.get(itemId)?.kind };
  if (active.sourceType === 'sidebar') return { over, place: { type: 'group', groupId: itemId } };

  const index = timelineOrder.indexOf(itemId);
  // In the order a, b, c, dragging a onto c gives 3, the slot after c, while dragging c onto a
  // gives 0, the slot before a.
  const isMovingDown = timelineOrder.indexOf(active.recordId ?? '') < index;
  return { over, place: { type: 'order', index: isMovingDown ? index + 1 : index } };
}
