/*
 * Keeps the marks a drag leaves in the timeline state and answers whether a drag still fits the
 * records. The setters only patch state; both checks read the current state at the moment they are
 * called, so records removed during a drag are noticed.
 */
import { checkDrag, type DragCheck, type DragDescription } from '@/utils/timeline/dragValidation';
import { log, type TimelineContext } from './timelineContext';

export interface DragActions {
  setDraggedSlide(id: string | null): void;
  setMiniTimelineInsertionIndex(groupId: string, index: number | null): void;
  setSidebarPlaceholder(id: string | null): void;
  /** Whether the item is still where the drag believes it to be. */
  validateReorderOperation(type: 'timeline' | 'mini-timeline', itemId: string, groupId?: string): boolean;
  validateDrag(drag: DragDescription): DragCheck;
}

export function createDragActions({ current, patch }: TimelineContext): DragActions {
  return {
    setDraggedSlide: (draggedSlideId) => patch({ draggedSlideId }),
    setSidebarPlaceholder: (sidebarPlaceholderId) => patch({ sidebarPlaceholderId }),

    // An unchanged index hands patch null instead of a new Map. A changed one copies the Map
    // first, so the old one is never edited in place.
    setMiniTimelineInsertionIndex: (groupId, index) =>
      patch(({ miniTimelineInsertionIndex: markers }) =>
        markers.get(groupId) === index
          ? null
          : { miniTimelineInsertionIndex: new Map(markers).set(groupId, index) },
      ),

    validateReorderOperation(type, itemId, groupId = '') {
      const { slides, groups } = current();
      // In a mini timeline the item must be a child of the named group. A missing or unknown group
      // gives false.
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
