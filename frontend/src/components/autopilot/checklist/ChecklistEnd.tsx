/*
 * Reads the drag store and the length of the timeline order to offer a drop place below the last
 * row.
 */
import { cn } from '@/components/ui';
import { useDragStore } from '@/stores/timeline/view/dragStore';
import { useUnifiedStore } from '@/stores/unifiedStore';

/** Shows, while something from the library is dragged, that the list takes it after its last row. */
export function ChecklistEnd() {
  const isOffered = useDragStore(({ drag }) => drag?.slide !== undefined);
  const length = useUnifiedStore((state) => state.timeline.timelineOrder.length);
  // Places count from 0, so with three items the place after the last one is index 3, equal to the
  // length.
  const isTarget = useDragStore(
    ({ target }) =>
      target?.verdict === 'allowed' && target.place.type === 'order' && target.place.index === length,
  );
  // Stands after the hooks, which React needs in the same order on every render.
  if (!isOffered) return null;

  return (
    <li
      className={cn(
        'mt-1 grid h-11 animate-fade-in place-items-center rounded-md border border-dashed text-control text-secondary transition-colors',
        isTarget && 'border-focus bg-accent-soft text-accent-text',
      )}
    >
      Drop here to add it at the end
    </li>
  );
}
