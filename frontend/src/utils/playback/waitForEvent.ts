import { listenTo } from './listenTo';

/** The first of the events to happen, or null when none does in time. */
export function waitForEvent(
  target: EventTarget,
  types: readonly string[],
  limitMs: number,
): Promise<string | null> {
  return new Promise((resolve) => {
    const finish = (event?: Event) => {
      stopListening();
      clearTimeout(timer);
      resolve(event?.type ?? null);
    };
    const stopListening = listenTo(target, Object.fromEntries(types.map((type) => [type, finish])));
    const timer = setTimeout(() => finish(), limitMs);
  });
}
