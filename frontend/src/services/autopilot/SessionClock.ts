/** A clock that never goes back, for what is timed while the page is open. */
export class SessionClock {
  private readonly startedAtMs = performance.now();
  private readonly startedAtWallMs = Date.now();

  /** Milliseconds since the clock was made, with a fraction. */
  now(): number {
    return performance.now() - this.startedAtMs;
  }

  /** Whole milliseconds since the epoch, which is all that the cloud takes. */
  toWallMs(sessionMs: number): number {
    return Math.round(this.startedAtWallMs + sessionMs);
  }
}

export const sessionClock = new SessionClock();
