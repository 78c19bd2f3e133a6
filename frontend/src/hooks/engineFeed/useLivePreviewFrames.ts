/*
 * Turns the frame feed into statistics in the performance store. One counter, made on mount,
 * remembers the last sequence number and arrival time across every output, and a frame must pass
 * the checks for presence, id and order before it counts as received.
 */
import { isRecord } from '@shared/utils/isRecord';
import { useEffect } from 'react';
import { usePerformanceStore } from '@/stores/performance/performanceStore';
import { createRendererLogger } from '@/utils/logger';

const logger = createRendererLogger('LivePreview');

function createFrameCounter(): (frame: unknown) => void {
  let lastSequence = 0;
  let lastFrameTime: number | null = null;

  return (frame) => {
    if (!frame) {
      logger.warn('Live Preview: Null frame received');
      return;
    }

    const metrics = usePerformanceStore.getState();
    const { frameId, output, outputType, sequenceNumber } = isRecord(frame) ? frame : {};
    const outputName = String(output || outputType || 'UNKNOWN');

    if (!frameId) {
      logger.warn('Live Preview: Invalid frame received:', { output: outputName });
      metrics.recordFrameDropped(outputName);
      return;
    }

    if (typeof sequenceNumber === 'number') {
      // An equal number is refused as well: after 7, another 7 or a 5 is recorded as out of order,
      // and 8 passes.
      if (sequenceNumber <= lastSequence) {
        logger.warn('Out-of-order frame detected:', {
          frameId,
          sequenceNumber,
          lastSequence,
          output: outputName,
        });
        metrics.recordOutOfOrderFrame(outputName);
        return;
      }
      lastSequence = sequenceNumber;
    }

    const now = performance.now();
    // The first frame has no predecessor and reports a gap of 0. Frames at 1000 and 1016 ms report
    // 16.
    metrics.recordFrameReceived(outputName, now - (lastFrameTime ?? now));
    lastFrameTime = now;
  };
}

/** Counts the frames on the main process's feed. They are not shown: the screens draw the page's own. */
export function useLivePreviewFrames(): void {
  useEffect(() => window.presentAPI.onFrameBatch(createFrameCounter()), []);
}
