/*
 * Shows the current step of a tour: the scrim with its hole, and a dialog beside the control. The
 * step number lives in the guide store; the buttons and the target's own click go through the
 * guide controller, and this component draws again when the number in the store changes. The hook
 * supplies the element that is listened to, the frame that lends the hole its corners, and the
 * rectangle that places both layers.
 */
import { X } from 'lucide-react';
import { useEffect } from 'react';
import { Button, IconButton, Layer } from '@/components/ui';
import { useTourTarget } from '@/hooks/guides/useTourTarget';
import { guideController } from '@/services/guides/guideController';
import type { GuideRequestOf } from '@/stores/guides/guideRequests';
import { useGuideStore } from '@/stores/guides/guideStore';
import { isStepSatisfied } from '@/utils/guides/anchors';
import { AnchoredPopover } from './AnchoredPopover';
import { SpotlightScrim } from './SpotlightScrim';

/** Points at one control after the other, and leaves the rest of the window dimmed. */
export function TourStepPopover({ request: { tour } }: { request: GuideRequestOf<'tour'> }) {
  const stepIndex = useGuideStore((guides) => guides.stepIndex);
  const { element, frame, rect } = useTourTarget(tour, stepIndex);
  // Undefined when the index is outside the tour, in which case nothing is drawn. On the first
  // step `previous` is undefined too, so there is no Back button.
  const step = tour.steps[stepIndex];
  const previous = tour.steps[stepIndex - 1];
  // Such a step moves on when the control itself is clicked, so it has no Next button. Back is
  // also left out when the previous step already counts as satisfied.
  const isLedByClick = step?.advanceOn === 'click';

  useEffect(() => {
    if (!element || !isLedByClick) return;

    // Removal works by identity, so both calls must name the very same function. Without the
    // cleanup, a control left behind by other means would still advance the tour when clicked
    // later.
    element.addEventListener('click', guideController.next, { once: true });
    return () => element.removeEventListener('click', guideController.next);
  }, [element, isLedByClick]);

  if (!step || !frame || !rect) return null;

  // The popover is keyed by step, so each step mounts a new box that is measured with its own text
  // and fades in. The scrim has no key: it stays mounted, and its hole can move from one control
  // to the next.
  return (
    <Layer className="fixed inset-0 z-(--z-guide) pointer-events-none">
      <SpotlightScrim rect={rect} target={frame} />
      <AnchoredPopover
        key={stepIndex}
        rect={rect}
        role="dialog"
        aria-label={step.title}
        className="pointer-events-auto w-80 animate-fade-in"
      >
        <div className="flex items-start justify-between gap-2">
          <h2 className="text-small font-semibold">{step.title}</h2>
          <IconButton
            icon={X}
            size="xs"
            label="Close tour"
            title=""
            className="-mt-0.5 -mr-1.5"
            onClick={guideController.dismiss}
          />
        </div>
        <p className="mt-1 text-control text-secondary">{step.body}</p>
        <div className="mt-3 flex min-h-8 items-center gap-2">
          <span className="mr-auto text-caption text-tertiary">
            {stepIndex + 1} of {tour.steps.length}
          </span>
          {previous && !isStepSatisfied(previous) && (
            <Button size="sm" variant="ghost" onClick={guideController.prev}>
              Back
            </Button>
          )}
          {!isLedByClick && (
            <Button size="sm" onClick={guideController.next}>
              {stepIndex + 1 === tour.steps.length ? 'Done' : 'Next'}
            </Button>
          )}
        </div>
      </AnchoredPopover>
    </Layer>
  );
}
