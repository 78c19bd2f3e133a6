import { useEffect, useState } from 'react';

const STEP_EXIT_MS = 200;

/** For a moment after the dialog has moved on: the step before, as it last was, so that it can fade out. */
export function useLeavingStep<Step extends { name: string }>(step: Step): Step | null {
  const [previous, setPrevious] = useState(step);
  const [leaving, setLeaving] = useState<Step | null>(null);

  if (previous !== step) {
    setPrevious(step);
    if (previous.name !== step.name && !leaving) setLeaving(previous);
  }

  useEffect(() => {
    if (!leaving) return;

    const timer = setTimeout(() => setLeaving(null), STEP_EXIT_MS);
    return () => clearTimeout(timer);
  }, [leaving]);

  return leaving;
}
