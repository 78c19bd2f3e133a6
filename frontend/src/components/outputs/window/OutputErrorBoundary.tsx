/*
 * Wraps the content of one output in an error boundary and decides when to mount it again after a
 * failure. `handleError` records the time and the frames involved, and two store subscriptions
 * then wait for a reason to retry. Raising `attempt` changes the boundary's key, which discards
 * the failed tree and starts afresh.
 */
import type { OutputRole } from '@shared/frames/outputRole';
import { type ReactNode, useEffect, useRef, useState } from 'react';
import { ResourceErrorBoundary } from '@/components/ui';
import { markScreenDrawing, markScreenStopped } from '@/services/outputs/windows/stoppedScreens';
import { useDisplaysStore } from '@/stores/screens/displayOutputStore';
import { useUnifiedStore } from '@/stores/unifiedStore';

const ERROR_MEMORY_MS = 60_000;
const MAX_ERRORS_FOR_RETRY = 5;

/** A failure blanks this one output, which tries again with the next slide while failures are rare. */
export function OutputErrorBoundary({ role, children }: { role: OutputRole; children: ReactNode }) {
  const [attempt, setAttempt] = useState(0);
  const errorTimes = useRef<number[]>([]);

  /** The frames that were in the gate when it failed; null while it works. */
  const failedFrameIds = useRef<(string | undefined)[] | null>(null);

  function handleError() {
    const { frames, staged } = useUnifiedStore.getState().outputs;
    // With nothing staged the list holds undefined, so clearing the screen afterwards doesn't
    // count as a new slide and causes no retry.
    failedFrameIds.current = [frames[role]?.frameId, staged[role]?.frameId];
    errorTimes.current = [...recent(errorTimes.current), Date.now()];
    markScreenStopped(role, allowsRetry(errorTimes.current));
  }

  useEffect(() => {
    function retry() {
      failedFrameIds.current = null;
      setAttempt((count) => count + 1);
    }

    const stopWatchingFrames = useUnifiedStore.subscribe(
      (state) => state.outputs.frames[role]?.frameId,
      (frameId) => {
        const failed = failedFrameIds.current;
        if (failed && !failed.includes(frameId) && allowsRetry(errorTimes.current)) retry();
      },
    );

    // A change to the outputs forgives earlier failures: the count starts again from zero and a
    // stopped output retries at once, even with the same slide.
    const stopWatchingOutputs = useDisplaysStore.subscribe(
      (state) => state.outputs,
      () => {
        errorTimes.current = [];
        if (failedFrameIds.current) retry();
      },
    );

    return () => {
      stopWatchingFrames();
      stopWatchingOutputs();
      markScreenDrawing(role);
    };
  }, [role]);

  return (
    <ResourceErrorBoundary
      key={attempt}
      boundaryName={`output:${role}`}
      fallback={null}
      onError={handleError}
    >
      {children}
      <DrawnMarker role={role} />
    </ResourceErrorBoundary>
  );
}

/**
 * Sits beside the children inside the boundary, so its effect runs only once they have rendered
 * without throwing.
 */
function DrawnMarker({ role }: { role: OutputRole }) {
  useEffect(() => markScreenDrawing(role), [role]);
  return null;
}

function recent(times: number[]): number[] {
  return times.filter((time) => Date.now() - time < ERROR_MEMORY_MS);
}

/**
 * Five failures within the last minute still allow a retry. A sixth blocks it until one of them is
 * over 60 seconds old and another slide arrives.
 */
function allowsRetry(errorTimes: number[]): boolean {
  return recent(errorTimes).length <= MAX_ERRORS_FOR_RETRY;
}
