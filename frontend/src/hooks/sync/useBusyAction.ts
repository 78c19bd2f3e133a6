import { useEffect, useRef, useState } from 'react';

/** Sync refuses a second request this soon after the first. */
const SETTLE_MS = 2000;

/** A button's state: busy from the press until a moment after the answer. `key` tells which of several was pressed. */
export function useBusyAction() {
  const [busyKey, setBusyKey] = useState<string | null>(null);
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  useEffect(() => () => clearTimeout(timer.current), []);

  async function run(key: string, action: () => Promise<void>): Promise<void> {
    setBusyKey(key);
    await action();
    clearTimeout(timer.current);
    timer.current = setTimeout(() => setBusyKey(null), SETTLE_MS);
  }
  return { busyKey, run };
}
