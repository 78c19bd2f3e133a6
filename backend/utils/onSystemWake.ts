import type { Emits } from '@shell/events';
import type { PowerEvents } from '@shell/system';

interface WakeOptions {
  events?: (keyof PowerEvents)[];
  debounceMs?: number;
}

/** Systems announce one wake several times, and an unlock often follows it. */
const DEFAULT_DEBOUNCE_MS = 5000;

/** Calls `handler` once each time the computer wakes. */
export function onSystemWake(
  power: Emits<PowerEvents>,
  handler: () => void,
  { events = ['resume'], debounceMs = DEFAULT_DEBOUNCE_MS }: WakeOptions = {},
): void {
  let wokeAt = 0;

  for (const event of events) {
    power.on(event, () => {
      // A computer that wakes often sets its clock, and sometimes back.
      if (Math.abs(Date.now() - wokeAt) < debounceMs) return;

      wokeAt = Date.now();
      handler();
    });
  }
}
