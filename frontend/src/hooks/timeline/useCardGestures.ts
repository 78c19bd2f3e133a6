import { useDraggable } from '@dnd-kit/core';
import type { MouseEvent } from 'react';
import { leaveKeysToService } from '@/services/commands/leaveKeysToService';
import { selectRangeTo } from '@/services/timeline/view/selectionActions';
import { useDragStore } from '@/stores/timeline/view/dragStore';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { selectIsMarked } from '@/stores/workspace/selectionSlice';
import { isCommandKeyHeld } from '@/utils/platform';
import type { Draggable } from '@/utils/timeline/drag/dragModel';

/** Selecting and dragging, the same on a card and on a header. `onPlainClick` is a click with no key held. */
export function useCardGestures(id: string, draggable: Draggable, onPlainClick: (event: MouseEvent) => void) {
  const isSelected = useUnifiedStore((state) => selectIsMarked(state, id));
  const isDragged = useDragStore(({ drag }) => drag?.ids.includes(id) ?? false);
  const { listeners } = useDraggable({ id: draggable.id, data: { draggable } });

  const buttonProps = {
    ...listeners,
    'data-record-id': id,
    'aria-pressed': isSelected,

    onClick(event: MouseEvent) {
      if (event.shiftKey) selectRangeTo(id);
      else if (isCommandKeyHeld(event)) useUnifiedStore.getState().selection.toggleSelect(id);
      else onPlainClick(event);
    },

    // A focus ring left on the card would fall behind the live slide.
    onMouseDown: leaveKeysToService,
  };

  return { isSelected, isDragged, buttonProps };
}
