import { useEffect, useState } from 'react';

/** True while `open`, and for `exitMs` afterwards, so that an exit animation has something to play on. */
export function usePresence(open: boolean, exitMs: number): boolean {
  const [lingering, setLingering] = useState(open);
  if (open && !lingering) setLingering(true);

  useEffect(() => {
    if (open || !lingering) return;

    const timer = setTimeout(() => setLingering(false), exitMs);
    return () => clearTimeout(timer);
  }, [open, lingering, exitMs]);

  return open || lingering;
}

/** The value, or the last one there was: what a closing layer goes on showing. */
export function useLastDefined<Value>(value: Value | null | undefined): Value | null | undefined {
  const [last, setLast] = useState(value);
  if (value != null && value !== last) setLast(value);

  return value ?? last;
}
