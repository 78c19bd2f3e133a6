import type { Point } from '@shared/presets/node';
import { Ban } from 'lucide-react';
import type { ReactNode, Ref } from 'react';
import { CornerBadge, cn } from '@/components/ui';
import { type Drag, useDragStore } from '@/stores/timeline/view/dragStore';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { SlidePicture } from '../cards/SlidePicture';

interface DragGhostProps {
  ref: Ref<HTMLDivElement>;
  drag: Drag;
  /** The picture of something from the library. */
  preview?: ReactNode;
}

/** The ghost's offset and its longest hint. */
const ROOM_NEEDED_PX = 310;

/** Near the window's right edge the ghost changes sides, so that its hint can still be read. */
export function placeGhost(ghost: HTMLElement, { x, y }: Point, windowWidth: number): void {
  ghost.style.translate = `${x}px ${y}px`;
  ghost.toggleAttribute('data-flipped', x > windowWidth - ROOM_NEEDED_PX);
}

/** Follows the pointer above and beside it, so that it hides neither the marker nor the target. */
export function DragGhost({ ref, drag: { active, ids }, preview }: DragGhostProps) {
  const target = useDragStore((state) => state.target);
  const slide = useUnifiedStore(({ timeline: { slides, groups } }) => {
    const id = active.recordId ?? '';
    return slides.get(groups.get(id)?.childIds[0] ?? id);
  });
  const isRefused = target?.verdict === 'refused';

  return (
    // It also keeps the pointer off everything beneath, so that nothing lights up as the drag passes.
    <div
      className={cn(
        'fixed inset-0 z-(--z-drag) animate-fade-in overflow-hidden',
        isRefused ? 'cursor-not-allowed' : 'cursor-grabbing',
      )}
    >
      <div
        ref={ref}
        className="group/ghost absolute -top-28 left-3.5 w-44 moved-by-script data-flipped:-left-47.5"
      >
        <div
          className={cn(
            'relative aspect-video -rotate-2 overflow-hidden rounded-md bg-screen shadow-popover ring-2',
            isRefused ? 'ring-error' : 'ring-focus',
          )}
        >
          {slide ? <SlidePicture slide={slide} /> : preview}
          {ids.length > 1 && <CornerBadge tone="accent">{ids.length} items</CornerBadge>}
        </div>

        <p
          role="status"
          data-drop-verdict={target?.verdict}
          className="mt-1.5 flex w-72 group-data-flipped/ghost:-ml-28 group-data-flipped/ghost:justify-end"
        >
          {target?.hint && (
            <span
              className={cn(
                'flex h-6 min-w-0 items-center gap-1.5 rounded-sm px-2 text-caption font-medium text-on-color shadow-popover',
                isRefused || target.place.type === 'remove' ? 'bg-danger' : 'bg-accent',
              )}
            >
              {isRefused && <Ban size={12} className="shrink-0" />}
              <span className="truncate">{target.hint}</span>
            </span>
          )}
        </p>
      </div>
    </div>
  );
}
