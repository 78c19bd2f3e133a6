import { useDraggable } from '@dnd-kit/core';
import type { MouseEvent } from 'react';
import { leaveKeysToService } from '@/services/commands/leaveKeysToService';
import { selectRangeTo } from '@/services/timeline/view/selectionActions';
import { useDragStore } from '@/stores/timeline/view/dragStore';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { selectIsMarked } from '@/stores/workspace/selectionSlice';
import { isCommandKeyHeld } from '@/utils/platform';
import type { Draggable } from '@/utils/timeline/drag/dragModel';

/** What a click looks at. */
export type Press = Pick<MouseEvent, 'shiftKey' | 'ctrlKey' | 'metaKey' | 'detail'>;

/** Selecting and dragging, the same on a card and on a header. `onPlainClick` is a click with no key held. */
export function useCardGestures(id: string, draggable: Draggable, onPlainClick: (press: Press) => void) {
  const isSelected = useUnifiedStore((state) => selectIsMarked(state, id));
  const isDragged = useDragStore(({ drag }) => drag?.ids.includes(id) ?? false);

  function click(press: Press): void {
    if (press.shiftKey) selectRangeTo(id);
    else if (isCommandKeyHeld(press)) useUnifiedStore.getState().selection.toggleSelect(id);
    else onPlainClick(press);
  }

  const { listeners } = useDraggable({ id: draggable.id, data: { draggable, click } });

  const buttonProps = {
    ...listeners,
    'data-record-id': id,
    'aria-pressed': isSelected,

    onClick: click,
    // A focus ring left on the card would fall behind the live slide.
    onMouseDown: leaveKeysToService,
  };

  return { isSelected, isDragged, buttonProps };
}
