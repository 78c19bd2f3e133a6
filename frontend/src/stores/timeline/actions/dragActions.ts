/*
 * Answers questions about a drag against the timeline as it stands at the call, and changes
 * nothing itself.
 */
import { checkDrag, type DragCheck, type DragDescription } from '@/utils/timeline/dragValidation';
import { log, type TimelineContext } from '../timelineContext';

export interface DragActions {
  /** Whether the item is still where the drag believes it to be. */
  validateReorderOperation(type: 'timeline' | 'mini-timeline', itemId: string, groupId?: string): boolean;
  validateDrag(drag: DragDescription): DragCheck;
}

export function createDragActions({ current }: TimelineContext): DragActions {
  return {
    validateReorderOperation(type, itemId, groupId = '') {
      const { slides, groups } = current();
      // A main timeline drag may carry a slide or a group. A mini-timeline drag must find its item
      // among the children of the named group, and a group that is gone counts as not there.
      const isThere =
        type === 'timeline'
          ? slides.has(itemId) || groups.has(itemId)
          : Boolean(groups.get(groupId)?.childIds.includes(itemId));

      if (!isThere) log.error('validateReorderOperation: item not found', { type, itemId, groupId });
      return isThere;
    },

    validateDrag: (drag) => checkDrag(drag, current()),
  };
}
