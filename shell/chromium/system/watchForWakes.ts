const CHECK_INTERVAL_MS = 2000;
/** Longer than a busy computer ever holds a timer back. */
const SHORTEST_SLEEP_MS = 10_000;

/** Nothing tells a plain process that the computer slept, but the clock has then jumped ahead between two ticks. */
export function watchForWakes(onWake: () => void): void {
  let checkedAt = Date.now();

  setInterval(() => {
    const now = Date.now();
    const missedMs = now - checkedAt - CHECK_INTERVAL_MS;
    checkedAt = now;
    if (missedMs > SHORTEST_SLEEP_MS) onWake();
  }, CHECK_INTERVAL_MS).unref();
}
