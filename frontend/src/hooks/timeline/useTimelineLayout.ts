/*
 * Turns the timeline in the store into boxes along one axis: a strip for 'x', sized by the card
 * size, or a grid for 'y', fitted to the panel's width and the folded items. The top-level items
 * are resolved first and serve both.
 */
import { resolveTopLevelItems } from '@shared/timeline/queries';
import { type RefObject, useMemo } from 'react';
import { useShallow } from 'zustand/react/shallow';
import { useElementSize } from '@/hooks/workspace/useElementSize';
import { useTimelineCardSize } from '@/hooks/workspace/useTimelineCardSize';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { gridLayout } from '@/utils/timeline/layout/gridLayout';
import { stripLayout } from '@/utils/timeline/layout/stripLayout';
import type { Axis, TimelineLayout } from '@/utils/timeline/layout/timelineLayout';

export function useTimelineLayout(scrollerRef: RefObject<HTMLElement | null>, axis: Axis): TimelineLayout {
  // The selector builds a new object on each call; the shallow comparison keeps unrelated store
  // changes from rendering.
  const { timelineOrder, slides, groups, foldedIds } = useUnifiedStore(
    useShallow(({ timeline: { timelineOrder, slides, groups }, gridView }) => ({
      timelineOrder,
      slides,
      groups,
      foldedIds: gridView.foldedItemIds,
    })),
  );
  const { width, height } = useTimelineCardSize();
  const panelWidth = useElementSize(scrollerRef).width;

  // `useVisibleStretch` takes a new object for a changed layout, so the same inputs must give the
  // same one.
  return useMemo(() => {
    const items = resolveTopLevelItems(timelineOrder, slides, groups);
    return axis === 'x' ? stripLayout(items, { width, height }) : gridLayout(items, panelWidth, foldedIds);
  }, [axis, timelineOrder, slides, groups, foldedIds, width, height, panelWidth]);
}
