/*
 * Shows the current step of a guided workflow, beside its target or, when the guide has lost its
 * place, in a fixed spot with a way to try again. The guide store says which step it is and the
 * highlight store which element it belongs to; the buttons only call the guide controller, whose
 * changes come back through the stores. Until the highlight has landed on a measured target
 * nothing is drawn, though Escape already dismisses the guide.
 */
import { X } from 'lucide-react';
import { useEffect, useRef } from 'react';
import { AnchoredPopover } from '@/components/guides/tour/AnchoredPopover';
import { Button, cn, FLOATING_PANEL, IconButton, Layer, useEscapeLayer } from '@/components/ui';
import { useElementRect } from '@/hooks/guides/useElementRect';
import { guideController } from '@/services/guides/guideController';
import { useHighlightStore } from '@/stores/assistant/highlightStore';
import { useGuideStore, type WorkflowStepInfo } from '@/stores/guides/guideStore';

/** Names the steps of a walk-through beside the control that is next. */
export function WalkthroughCard() {
  const workflow = useGuideStore((guides) => guides.workflow);
  const stepIndex = useGuideStore((guides) => guides.stepIndex);
  // The key mounts a fresh card for each step, so the fade-in plays again and the focus moves even
  // if the next target is in place at once.
  return workflow && <StepCard key={stepIndex} workflow={workflow} stepIndex={stepIndex} />;
}

const NUDGE: Keyframe[] = [{ scale: 1 }, { scale: 1.05 }, { scale: 1 }];

function StepCard({ workflow, stepIndex }: { workflow: WorkflowStepInfo; stepIndex: number }) {
  const cardRef = useRef<HTMLDivElement>(null);
  const { target, landed } = useHighlightStore();
  const rect = useElementRect(target);
  const isLost = workflow.status === 'lost';
  // All three are needed: the highlight has arrived, the target has a measured rectangle, and the
  // guide still knows where it is. A lost step uses the fixed card even if an old rectangle
  // remains.
  const isPlaced = landed && rect !== null && !isLost;
  useEscapeLayer(true, guideController.dismiss);

  useEffect(() => {
    // A nudge is a count, not a flag, so each new value above 0 plays the short bounce once more.
    if (workflow.nudge > 0) cardRef.current?.animate(NUDGE, { duration: 250 });
  }, [workflow.nudge]);

  useEffect(() => {
    if (!isPlaced) return;
    // A step that is advanced by hand has its own button in the card, which takes the focus. In
    // the others the focus goes to the highlighted control, so that the keyboard can operate it
    // directly.
    const next = cardRef.current?.querySelector<HTMLElement>('[data-next-step]');
    // Read from the store at this moment, not from the render, so the effect depends on placement
    // alone and a later change of target doesn't pull the focus away by itself.
    const control = next ?? useHighlightStore.getState().target;
    if (control instanceof HTMLElement) control.focus({ preventScroll: true });
  }, [isPlaced]);

  // Still waiting for the highlight. This must stay below the hooks, which have to run in every
  // render.
  if (!isPlaced && !isLost) return null;
  const content = (
    <div ref={cardRef}>
      <StepContent workflow={workflow} stepIndex={stepIndex} />
    </div>
  );
  // The layer covers the whole window but lets clicks through to the workspace; the card has to
  // turn pointer events on again for itself.
  const look = 'pointer-events-auto max-w-90 animate-fade-in';

  return (
    <Layer className="pointer-events-none fixed inset-0 z-(--z-guide)">
      {isPlaced ? (
        <AnchoredPopover rect={rect} role="dialog" aria-label={workflow.title} className={look}>
          {content}
        </AnchoredPopover>
      ) : (
        <div
          role="dialog"
          aria-label={workflow.title}
          data-guide-popover
          className={cn(FLOATING_PANEL, 'window-no-drag fixed top-[40%] left-1/2 -translate-x-1/2 p-4', look)}
        >
          {content}
        </div>
      )}
    </Layer>
  );
}

function StepContent({ workflow, stepIndex }: { workflow: WorkflowStepInfo; stepIndex: number }) {
  const { title, labels, advance, status } = workflow;
  // With the labels Open, Add and Save and a stepIndex of 1, this is Add, between Open and Save,
  // and is announced as "Step 2 of 3". At either end the neighbour is undefined and is left out. A
  // step without a label goes by the workflow's title.
  const label = labels[stepIndex] ?? title;
  const previous = labels[stepIndex - 1];
  const next = labels[stepIndex + 1];
  // Being lost replaces the trail of steps with the retry button. Otherwise a step done by
  // clicking shows the next label as plain text, while a manual one makes it the button, which
  // reads "Done" on the last step.
  const isLost = status === 'lost';

  return (
    <>
      <div className="flex items-center gap-2">
        <span aria-hidden className="size-2 shrink-0 rounded-full bg-accent" />
        <h2 className="mr-auto truncate text-small font-semibold">{title}</h2>
        <IconButton
          icon={X}
          size="xs"
          label="Stop the walkthrough"
          className="-mr-1.5"
          onClick={guideController.dismiss}
        />
      </div>
      <p role="status" className="sr-only">
        {isLost ? 'The screen changed.' : `Step ${stepIndex + 1} of ${labels.length}: ${label}`}
      </p>
      <div className="mt-1 flex flex-wrap items-center gap-1.5 text-control text-secondary">
        {isLost ? (
          <>
            The screen changed.
            <Button size="sm" variant="text" onClick={guideController.retry}>
              Try again ›
            </Button>
          </>
        ) : (
          <>
            {previous && <span>{previous} ›</span>}
            <strong className="text-primary">{label}</strong>
            {advance === 'click' && next && <span>› {next}</span>}
            {advance === 'manual' && (
              <Button data-next-step size="sm" variant="text" onClick={guideController.next}>
                {next ?? 'Done'} ›
              </Button>
            )}
          </>
        )}
      </div>
    </>
  );
}
