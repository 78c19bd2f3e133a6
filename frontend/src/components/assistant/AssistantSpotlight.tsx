import { useEffect } from 'react';
import { SpotlightScrim } from '@/components/guides/tour/SpotlightScrim';
import { Layer, useEscapeLayer } from '@/components/ui';
import { useElementRect } from '@/hooks/guides/useElementRect';
import { useHighlightStore } from '@/stores/assistant/highlightStore';
import { useGuideStore } from '@/stores/guides/guideStore';

/** Dims the window around what the assistant points at. Only a walk-through keeps the operator to its control. */
export function AssistantSpotlight() {
  const workflow = useGuideStore((guides) => guides.workflow);
  const { target, landed, clear } = useHighlightStore();
  const rect = useElementRect(target);
  const isLost = workflow?.status === 'lost';
  const isPassing = workflow === null && target !== null;
  useEscapeLayer(isPassing, clear);

  useEffect(() => {
    if (!isPassing) return;
    window.addEventListener('pointerdown', clear, true);
    return () => window.removeEventListener('pointerdown', clear, true);
  }, [isPassing, clear]);

  if (!isLost && !(target && rect)) return null;
  return (
    <Layer
      data-testid="wrenna-spotlight-backdrop"
      onClick={(event) => {
        event.stopPropagation();
        useGuideStore.getState().nudge();
      }}
      // The clear part keeps pace with the light that flies to the next control.
      className="pointer-events-none fixed inset-0 z-(--z-popover) motion-safe:[--anim-normal:900ms]"
    >
      {target && rect && !isLost ? (
        <SpotlightScrim rect={rect} target={target} ring={landed ? 'shimmer' : 'none'} isLight={isPassing} />
      ) : (
        <div className="absolute inset-0 animate-fade-in bg-spotlight-light" />
      )}
    </Layer>
  );
}
