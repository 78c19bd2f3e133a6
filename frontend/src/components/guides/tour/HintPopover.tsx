/*
 * Waits for the control that a tip belongs to, follows its position and draws the tip beside it.
 * The found element goes into state, its measured rectangle comes from that, and the popover is
 * placed by the rectangle. The full-window layer lets the pointer through; only the tip itself
 * takes clicks. Closing it, or failing to find the control, ends in the same dismissal.
 */
import { X } from 'lucide-react';
import { useEffect, useState } from 'react';
import { IconButton, Layer } from '@/components/ui';
import { useElementRect } from '@/hooks/guides/useElementRect';
import { guideController } from '@/services/guides/guideController';
import type { GuideRequestOf } from '@/stores/guides/guideRequests';
import { waitForAnchor } from '@/utils/guides/anchors';
import { createRendererLogger } from '@/utils/logger';
import { AnchoredPopover } from './AnchoredPopover';

const logger = createRendererLogger('Tour');

/** A tip beside a control, with the workspace as usable as ever. */
export function HintPopover({ request: { id, anchorId, title, body } }: { request: GuideRequestOf<'hint'> }) {
  const [element, setElement] = useState<HTMLElement | null>(null);
  const rect = useElementRect(element);

  useEffect(() => {
    // One controller per search. A new request, or an unmount, aborts the old search before
    // another one starts.
    const search = new AbortController();
    waitForAnchor(anchorId, { signal: search.signal }).then(setElement, () => {
      // An aborted search rejects as well. Dismissing then would close whatever guide has taken
      // this one's place, so only a search that failed by itself goes on to the warning and the
      // dismissal.
      if (search.signal.aborted) return;
      logger.warn(`Hint "${id}" anchor "${anchorId}" not found — dismissing`);
      guideController.dismiss();
    });
    return () => search.abort();
  }, [id, anchorId]);

  // Without a rectangle there is nowhere to put the tip, so nothing is drawn while the search is
  // still running.
  if (!rect) return null;

  return (
    <Layer className="pointer-events-none fixed inset-0 z-(--z-guide)">
      <AnchoredPopover
        rect={rect}
        role="status"
        aria-label={title ?? body}
        className="pointer-events-auto flex w-75 animate-fade-in items-start gap-2"
      >
        <div className="min-w-0 flex-1">
          {title && <h2 className="text-small font-semibold">{title}</h2>}
          {body && <p className="mt-1 text-control text-secondary">{body}</p>}
        </div>
        <IconButton
          icon={X}
          size="xs"
          label="Dismiss tip"
          title=""
          className="-mt-0.5 -mr-1.5"
          onClick={guideController.dismiss}
        />
      </AnchoredPopover>
    </Layer>
  );
}
