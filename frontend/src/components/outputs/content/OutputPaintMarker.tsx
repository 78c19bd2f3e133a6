import type { OutputRole } from '@shared/frames/outputRole';
import { useLayoutEffect, useRef } from 'react';
import { shortFrameId, traceBarrierEvent } from '@/services/outputs/barrier/cycleTrace';
import { afterAnimationFrames } from '@/services/outputs/surface/animationFrames';

interface OutputPaintMarkerProps {
  frameId: string;
  outputType: OutputRole;
  onReady(): () => void;
}

/** Reports what was drawn beside it as painted, two animation frames of its own window later. */
export function OutputPaintMarker({ frameId, outputType, onReady }: OutputPaintMarkerProps) {
  const ref = useRef<HTMLSpanElement>(null);

  useLayoutEffect(() => {
    if (!ref.current) return;

    traceBarrierEvent(`Marker.${outputType}.MOUNT`, { frameId: shortFrameId(frameId) });
    let cancel = afterAnimationFrames(ref.current, 2, () => {
      traceBarrierEvent(`Marker.${outputType}.SIGNAL`);
      cancel = onReady();
    });

    return () => cancel();
  }, [frameId, outputType, onReady]);

  return <span ref={ref} hidden />;
}
