import { type RefObject, useEffect } from 'react';
import { useElementSize } from '@/hooks/workspace/useElementSize';
import { selectLiveCard } from '@/stores/timeline/view/liveCard';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { prefersReducedMotion } from '@/utils/platform';

/** Scrolls the checklist along with the service, from its first showing on. */
export function useLiveRowInSight(listRef: RefObject<HTMLElement | null>): void {
  const liveItemId = useUnifiedStore((state) => {
    const slide = selectLiveCard(state);
    return slide?.parentId ?? slide?.id;
  });

  const { height } = useElementSize(listRef);

  useEffect(() => {
    const list = listRef.current;
    const row =
      liveItemId && list?.querySelector<HTMLElement>(`[data-checklist-item="${CSS.escape(liveItemId)}"]`);
    if (!list || !row || height === 0) return;

    const behavior = prefersReducedMotion() ? 'instant' : 'smooth';
    const above = list.scrollTop - row.offsetTop;
    const below = row.offsetTop + row.offsetHeight - (list.scrollTop + height);
    if (above > 0) list.scrollBy({ top: -above, behavior });
    else if (below > 0) list.scrollBy({ top: Math.min(below, -above), behavior });
  }, [listRef, liveItemId, height]);
}
