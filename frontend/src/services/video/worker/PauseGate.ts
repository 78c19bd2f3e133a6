/** Lets work that can stop and go on follow a pause that is set and lifted at any moment. */
export class PauseGate {
  private run = new AbortController();
  private resumed: PromiseWithResolvers<void> | null = null;

  pause(): void {
    this.resumed ??= Promise.withResolvers();
    this.run.abort();
  }

  resume(): void {
    this.resumed?.resolve();
    this.resumed = null;
  }

  /** Waits out a pause, and gives the signal that the next one raises. */
  async nextRun(): Promise<AbortSignal> {
    while (this.resumed) await this.resumed.promise;

    this.run = new AbortController();
    return this.run.signal;
  }
}
