const MAX_PRESENTING_PAUSE_MS = 4 * 60 * 60_000;

/** Keeps transfers from a live show. A show that never seems to end must not stop them for good. */
export class PresentingHold {
  private since: number | null = null;

  constructor(private readonly isPresenting: () => boolean) {}

  isHolding(now = Date.now()): boolean {
    if (!this.isPresenting()) {
      this.since = null;
      return false;
    }
    this.since ??= now;
    return now - this.since < MAX_PRESENTING_PAUSE_MS;
  }
}
