/** Calls `onIdle` once nothing has been queued or running for `idleMs`. */
export class IdleTeardown {
  /**
   * Counts work from the moment it is handed in, so waiting in a queue also keeps `onIdle` away.
   */
  private active = 0;
  private timer: NodeJS.Timeout | undefined;
  private isDisposed = false;

  constructor(
    private readonly idleMs: number,
    private readonly onIdle: () => void,
  ) {}

  async track<Outcome>(work: () => Promise<Outcome>): Promise<Outcome> {
    clearTimeout(this.timer);
    this.active += 1;

    try {
      return await work();
    } finally {
      this.active -= 1;
      // Work that ends after `dispose` must not start the timer again.
      if (this.active === 0 && !this.isDisposed) this.timer = setTimeout(this.onIdle, this.idleMs);
    }
  }

  dispose(): void {
    this.isDisposed = true;
    clearTimeout(this.timer);
  }
}
