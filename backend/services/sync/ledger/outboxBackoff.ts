const LONGEST_WAIT_MS = 5 * 60_000;

/** The wait after each failed try of work that a later try can finish. The last one repeats without end. */
const BACKOFF_MS: readonly number[] = [0, 5000, 15_000, 60_000, LONGEST_WAIT_MS];

/** When to try again after `attempts` failures. */
export function backoffFor(attempts: number): number {
  return Date.now() + (BACKOFF_MS[attempts] ?? LONGEST_WAIT_MS);
}
