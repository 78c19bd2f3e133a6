/*
 * Hosts the scrolling surface and ties its parts together. The layout and the scroller give the
 * drawn stretch, and items overlapping it are mounted inside a spacer as long as the whole layout,
 * so the scroll range doesn't depend on what is mounted. The same layout serves the hit test for
 * drops, the following of positions and the small scrollbar. A right click goes through the
 * selection before the menu opens.
 */
import { Layers } from 'lucide-react';
import { type MouseEvent, useEffect, useEffectEvent, useRef, type WheelEvent } from 'react';
import { cn, EmptyState, useContextMenu } from '@/components/ui';
import { useFollowPosition } from '@/hooks/timeline/useFollowPosition';
import { useTimelineLayout } from '@/hooks/timeline/useTimelineLayout';
import { useVisibleStretch } from '@/hooks/timeline/useVisibleStretch';
import { registerDropRegion } from '@/services/timeline/drag/dropRegions';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { usePanelLayoutStore } from '@/stores/workspace/panelLayoutStore';
import { selectIsMarked } from '@/stores/workspace/selectionSlice';
import { detectCollision, type Probe } from '@/utils/timeline/drag/collisions';
import { type Axis, overlaps, stretchOf } from '@/utils/timeline/layout/timelineLayout';
import { DropMarker } from '../drag/DropMarker';
import { TimelineContextMenu } from '../menus/TimelineContextMenu';
import { ItemView } from './ItemView';
import { ServiceScrollbar } from './ServiceScrollbar';

/**
 * Looks at the target element alone; an SVG target, or one without a record id, gives undefined.
 */
const recordIdAt = ({ target }: MouseEvent) =>
  target instanceof HTMLElement ? target.dataset.recordId : undefined;

/** The scrolling service, as a strip along x or a grid along y. Only what is near the view is mounted. */
export function TimelineSurface({ axis }: { axis: Axis }) {
  const scrollerRef = useRef<HTMLDivElement>(null);
  const layout = useTimelineLayout(scrollerRef, axis);
  const drawn = useVisibleStretch(scrollerRef, layout);
  const { wheelScrollsSideways, showNavColors } = useUnifiedStore((state) => state.settings.timeline);
  // The item being renamed stays mounted outside the drawn stretch, or its name field would vanish
  // during typing.
  const renamingId = useUnifiedStore((state) => state.gridView.renamingItemId);
  const isResizing = usePanelLayoutStore((panels) => panels.isDragging);
  const menu = useContextMenu();
  const isStrip = axis === 'x';
  const isEmpty = layout.items.length === 0;

  useFollowPosition(scrollerRef, layout);

  // As an effect event it reads the layout of the latest render, so the region below is registered
  // again for a new axis but not for each new layout.
  const hitAt = useEffectEvent((probe: Probe) => detectCollision(layout, probe));
  useEffect(() => {
    const element = scrollerRef.current;
    // What registering returns becomes the effect's cleanup.
    return element ? registerDropRegion({ element, scrollAxis: axis, hitAt }) : undefined;
  }, [axis]);

  function onWheel({ currentTarget, deltaX, deltaY, ctrlKey }: WheelEvent): void {
    // Turns a mostly vertical wheel into a sideways scroll: deltaY 120 with deltaX 0 moves the
    // strip by 120 px. Sideways gestures stay with the browser, and so does Ctrl with the wheel,
    // which is its zoom.
    if (!ctrlKey && Math.abs(deltaY) > Math.abs(deltaX)) currentTarget.scrollBy({ left: deltaY });
  }

  function onContextMenu(event: MouseEvent): void {
    const id = recordIdAt(event);
    const state = useUnifiedStore.getState();
    // Away from an item the selection stays as it is and this menu doesn't open.
    if (!id) return;

    // Must come before the menu opens, because the menu reads the selection once when it mounts.
    // An item already marked keeps the whole selection, so the menu acts on all of it.
    if (!selectIsMarked(state, id)) state.selection.selectOnly(id);
    menu.onContextMenu(event);
  }

  return (
    <div data-tour="timeline.strip" className={cn('relative flex min-h-0 flex-1', isStrip && 'flex-col')}>
      <div
        ref={scrollerRef}
        data-timeline-scroller
        data-resizing={isResizing || undefined}
        onWheel={isStrip && wheelScrollsSideways ? onWheel : undefined}
        className={cn(
          // As an opaque layer of its own it scrolls without painting every slide again.
          'min-h-0 min-w-0 flex-1 bg-surface-1 will-change-scroll [overflow-anchor:none]',
          isStrip ? 'overflow-x-auto overflow-y-hidden' : 'overflow-x-hidden overflow-y-scroll',
          showNavColors && '[scrollbar-width:none]',
        )}
      >
        {isEmpty ? (
          <EmptyState
            icon={Layers}
            title="Your service is empty"
            description="Drag songs, verses, slides and media here from the library."
          />
        ) : (
          <div
            className="relative"
            style={isStrip ? { width: layout.length, height: '100%' } : { height: layout.length }}
          >
            <ol aria-label="Service order" onContextMenu={onContextMenu}>
              {layout.items
                .filter(({ itemId, box }) => itemId === renamingId || overlaps(stretchOf(box, axis), drawn))
                .map((item) => (
                  <ItemView key={item.itemId} item={item} axis={axis} drawn={drawn} />
                ))}
            </ol>
            <DropMarker />
          </div>
        )}
      </div>

      {isEmpty && <DropMarker fillsPanel />}
      {showNavColors && !isEmpty && <ServiceScrollbar layout={layout} scrollerRef={scrollerRef} />}
      {menu.menuProps.position && (
        <TimelineContextMenu {...menu.menuProps} position={menu.menuProps.position} />
      )}
    </div>
  );
}
