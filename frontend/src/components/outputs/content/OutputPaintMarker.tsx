import type { OutputRole } from '@shared/frames/outputRole';
import { useLayoutEffect, useRef } from 'react';
import { shortFrameId, traceBarrierEvent } from '@/services/outputs/barrier/cycleTrace';
import { afterAnimationFrames } from '@/services/outputs/surface/animationFrames';
import { coverUnpaintedCopies, firstFramesOfCopies } from '@/services/playback/joinRunningCopy';
import { whenSettled } from '@/services/playback/mediaReadiness';

interface OutputPaintMarkerProps {
  frameId: string;
  outputType: OutputRole;
  onReady(): () => void;
}

/** Usually one or two frames. A video that is slower than this does not hold the slide back, and shows a still at first. */
const COPY_WAIT_MS = 300;

/** Reports what was drawn beside it as painted, two animation frames of its own window later. */
export function OutputPaintMarker({ frameId, outputType, onReady }: OutputPaintMarkerProps) {
  const ref = useRef<HTMLSpanElement>(null);

  useLayoutEffect(() => {
    if (!ref.current) return;

    traceBarrierEvent(`Marker.${outputType}.MOUNT`, { frameId: shortFrameId(frameId) });
    const layer = ref.current.parentElement;
    const copies = firstFramesOfCopies(layer);
    const signal = () => {
      coverUnpaintedCopies(layer);
      traceBarrierEvent(`Marker.${outputType}.SIGNAL`);
      cancel = onReady();
    };
    let cancel = afterAnimationFrames(ref.current, 2, () => {
      if (copies.length > 0) cancel = whenSettled(copies, signal, COPY_WAIT_MS);
      else signal();
    });

    return () => cancel();
  }, [frameId, outputType, onReady]);

  return <span ref={ref} hidden />;
}
