/** What became of the queued changes. */
export interface DrainSummary {
  /** Items in requests that the server answered. */
  pushed: number;
  ok: number;
  noop: number;
  conflicts: number;
  deleted: number;
  tooLarge: number;
  storageFull: number;
  invalid: number;
  /** Not allowed for the person's role. */
  forbidden: number;
  /** Found to be taken down after a copyright complaint. */
  removed: number;
  /** A request got no usable answer, so the rest waits. */
  transportFailed: boolean;
  /** It got none because support has paused the library. */
  isPaused: boolean;
  /** It got none because the church no longer knows the person. */
  isDenied: boolean;
}

export function emptyDrainSummary(): DrainSummary {
  return {
    pushed: 0,
    ok: 0,
    noop: 0,
    conflicts: 0,
    deleted: 0,
    tooLarge: 0,
    storageFull: 0,
    invalid: 0,
    forbidden: 0,
    removed: 0,
    transportFailed: false,
    isPaused: false,
    isDenied: false,
  };
}
