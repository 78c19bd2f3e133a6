import { Trash2 } from 'lucide-react';
import { cn } from '@/components/ui';
import { registerDropRegion } from '@/services/timeline/drag/dropRegions';
import { useDragStore } from '@/stores/timeline/view/dragStore';
import { DELETE_ZONE_ID, type DropHit } from '@/utils/timeline/drag/dragModel';

const REMOVAL: DropHit = { over: { id: DELETE_ZONE_ID }, place: { type: 'remove' } };

const takeDrops = (element: HTMLDivElement) => registerDropRegion({ element, hitAt: () => REMOVAL });

/** In the grid, items on their way to the front are dragged to the header's edge. */
const takeRestingDrops = (element: HTMLDivElement) =>
  registerDropRegion({ element, needsRest: true, hitAt: () => REMOVAL });

/** Lies over the header bar while an item of the service is dragged. */
export function DeleteZone({ isGrid }: { isGrid: boolean }) {
  const isOffered = useDragStore(({ drag }) => drag?.active.sourceType === 'timeline');
  const isOver = useDragStore(({ target }) => target?.place.type === 'remove');
  if (!isOffered) return null;

  return (
    <div
      ref={isGrid ? takeRestingDrops : takeDrops}
      data-delete-zone
      className={cn(
        'absolute top-1.5 z-(--z-raised) flex h-8 animate-fade-in items-center justify-center gap-2 rounded-md border text-control font-medium transition-colors',
        isGrid ? 'right-2 w-56' : 'inset-x-0 mx-auto w-56',
        isOver
          ? 'border-transparent bg-danger text-on-color'
          : 'border-dashed border-error/60 bg-surface-1 text-error',
      )}
    >
      <Trash2 size={14} />
      Drop here to remove
    </div>
  );
}
