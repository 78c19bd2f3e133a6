/*
 * Works out the panel's height from its column and the preview's arrangement, and animates the
 * panel from the last height when the arrangement is what changed it.
 */
import { type RefObject, useLayoutEffect, useRef } from 'react';
import { usePreviewArrangement } from '@/hooks/live/usePreviewArrangement';
import { idealStageHeight } from '@/utils/live/previewLayout';
import { animateHeight } from '@/utils/workspace/animateHeight';
import { gridPanelHeight } from '@/utils/workspace/panelSizes';

/** The height of the panel under the grid's live preview. There, the panel glides when the preview's screens do. */
export function useGridPanelHeight(
  panelRef: RefObject<HTMLElement | null>,
  column: { width: number; height: number },
  isGrid: boolean,
): number {
  const arrangement = usePreviewArrangement();
  const height = gridPanelHeight(column.height, idealStageHeight(column.width, arrangement));
  // As text, two arrangements with the same content count as equal, even if they are different
  // objects.
  const cause = JSON.stringify(arrangement);
  const shown = useRef({ height, cause });

  useLayoutEffect(() => {
    const before = shown.current;
    shown.current = { height, cause };
    // Resizing the column changes the height but not the cause, so the panel then follows without
    // a glide.
    if (!isGrid || !panelRef.current || before.cause === cause || before.height === height) return;

    animateHeight(panelRef.current, before.height, height, { keepFootprint: true });
  }, [panelRef, height, cause, isGrid]);

  return height;
}
