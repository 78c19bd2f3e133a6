import { GripVertical } from 'lucide-react';
import { useTimelineSortable } from '@/hooks/timeline/useTimelineSortable';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { describeItem } from '@/utils/timeline/itemTexts';
import { ChecklistItemRow } from './ChecklistItemRow';

export function SortableItemRow({ itemId, isGrid }: { itemId: string; isGrid: boolean }) {
  const { sortable, sortableProps } = useTimelineSortable({ id: itemId });
  const title = useUnifiedStore(({ timeline: { slides, groups } }) => {
    const item = groups.get(itemId) ?? slides.get(itemId);
    return item && describeItem(item, slides).title;
  });

  return (
    <div ref={sortableProps.ref} style={sortableProps.style}>
      <ChecklistItemRow
        itemId={itemId}
        isGrid={isGrid}
        grip={
          <button
            ref={sortable.setActivatorNodeRef}
            type="button"
            aria-label={`Drag to reorder ${title}`}
            aria-describedby={sortable.attributes['aria-describedby']}
            data-tooltip="Drag to reorder"
            {...sortable.listeners}
            className="grid h-8 w-4 shrink-0 cursor-grab touch-none place-items-center rounded-xs text-tertiary opacity-50 transition-opacity hover:opacity-100"
          >
            <GripVertical size={14} />
          </button>
        }
      />
    </div>
  );
}
