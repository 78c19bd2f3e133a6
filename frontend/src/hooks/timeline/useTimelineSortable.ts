import { defaultAnimateLayoutChanges, type UseSortableArguments, useSortable } from '@dnd-kit/sortable';
import { CSS } from '@dnd-kit/utilities';
import type { CSSProperties } from 'react';

interface SortableOptions extends Pick<UseSortableArguments, 'id' | 'data' | 'disabled'> {
  /** "overlay" dims the item while a copy follows the pointer; "flip" moves the item itself. */
  dragStyle?: 'overlay' | 'flip';
}

const animateEveryMove: UseSortableArguments['animateLayoutChanges'] = (change) =>
  defaultAnimateLayoutChanges({ ...change, wasDragging: true });

/** An item of a short sortable list. It needs a `SortableContext` around it. */
export function useTimelineSortable({ dragStyle = 'overlay', ...options }: SortableOptions) {
  const isFlip = dragStyle === 'flip';
  const sortable = useSortable({ ...options, ...(isFlip && { animateLayoutChanges: animateEveryMove }) });
  const { setNodeRef, attributes, listeners, transform, transition, isDragging } = sortable;

  const style: CSSProperties = {
    transform: CSS.Translate.toString(transform),
    transition: [transition, !isFlip && 'opacity var(--anim-fast)'].filter(Boolean).join(', '),
    opacity: isDragging && !isFlip ? 0.4 : undefined,
  };

  return {
    sortableProps: { ref: setNodeRef, style, ...attributes, ...listeners },
    liftedProps: { 'data-lifted': isDragging || undefined },
    isDragging,
    transform,
    transition,
    sortable,
  };
}
