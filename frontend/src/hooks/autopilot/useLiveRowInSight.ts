import { type RefObject, useEffect } from 'react';
import { useElementSize } from '@/hooks/workspace/useElementSize';
import { useHeardVersesStore } from '@/stores/autopilot/heardVersesStore';
import { selectLiveCard } from '@/stores/timeline/view/liveCard';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { prefersReducedMotion } from '@/utils/platform';

const LIVE_ROW = '[data-live-row], [aria-current]';

/** From the top of the list. A row that glides to a new place counts as placed within its own list item meanwhile. */
function topWithin(list: HTMLElement, row: HTMLElement): number {
  let top = 0;
  for (let part: Element | null = row; part instanceof HTMLElement && part !== list; part = part.offsetParent)
    top += part.offsetTop;
  return top;
}

/** Scrolls the checklist along with the service, from its first showing on, and to a question for the operator. */
export function useLiveRowInSight(listRef: RefObject<HTMLElement | null>): void {
  const liveItemId = useUnifiedStore((state) => {
    const slide = selectLiveCard(state);
    return slide?.parentId ?? slide?.id;
  });
  const heardId = useHeardVersesStore((heard) => heard.current?.id);
  const promptedId = useHeardVersesStore((heard) => heard.prompt?.entryId);
  const subject = promptedId ?? heardId ?? liveItemId;
  const { height } = useElementSize(listRef);

  useEffect(() => {
    const list = listRef.current;
    const selector = promptedId ? `[data-flip-id="${CSS.escape(promptedId)}"]` : LIVE_ROW;
    const row = subject && list?.querySelector<HTMLElement>(selector);
    if (!list || !row || height === 0) return;

    const behavior = prefersReducedMotion() ? 'instant' : 'smooth';
    const top = topWithin(list, row);
    const above = list.scrollTop - top;
    const below = top + row.offsetHeight - (list.scrollTop + height);
    if (above > 0) list.scrollBy({ top: -above, behavior });
    else if (below > 0) list.scrollBy({ top: Math.min(below, -above), behavior });
  }, [listRef, subject, promptedId, height]);
}
