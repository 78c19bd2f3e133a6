import { GripVertical } from 'lucide-react';
import { memo, useMemo } from 'react';
import { useTimelineSortable } from '@/hooks/timeline/useTimelineSortable';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { describeItem } from '@/utils/timeline/itemTexts';
import { ChecklistItemRow } from './ChecklistItemRow';

interface SortableItemRowProps {
  itemId: string;
  isGrid: boolean;
}

/** The checklist draws itself at every slide, and a long service has hundreds of rows. */
export const SortableItemRow = memo(function SortableItemRow({ itemId, isGrid }: SortableItemRowProps) {
  const { sortable, sortableProps } = useTimelineSortable({ id: itemId });
  const title = useUnifiedStore(({ timeline: { slides, groups } }) => {
    const item = groups.get(itemId) ?? slides.get(itemId);
    return item && describeItem(item, slides).title;
  });

  const { listeners, setActivatorNodeRef, attributes } = sortable;
  const describedBy = attributes['aria-describedby'];

  // Every row is told of each item that comes, goes or moves. With the same grip, its content need not be drawn again.
  const grip = useMemo(
    () => (
      <button
        ref={setActivatorNodeRef}
        type="button"
        aria-label={`Drag to reorder ${title}`}
        aria-describedby={describedBy}
        data-tooltip="Drag to reorder"
        {...listeners}
        className="grid h-8 w-4 shrink-0 cursor-grab touch-none place-items-center rounded-xs text-tertiary opacity-50 transition-opacity hover:opacity-100"
      >
        <GripVertical size={14} />
      </button>
    ),
    [setActivatorNodeRef, title, describedBy, listeners],
  );

  return (
    <div ref={sortableProps.ref} style={sortableProps.style}>
      <ChecklistItemRow itemId={itemId} isGrid={isGrid} grip={grip} />
    </div>
  );
});
