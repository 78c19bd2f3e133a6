interface Waiter {
  isDue(): boolean;
  callback(): void;
}

/** Lets the background, the frame gate and the curtain of one surface wait for each other. */
export class LayerSync {
  private startedGeneration = -1;
  private isBgPreparing = false;
  private hasBgSettled = false;
  private hasContentSettled = false;
  private readonly waiters = new Set<Waiter>();

  /** True while the staged frame's background loads out of sight. */
  setBgPreparing(isPreparing: boolean): void {
    this.isBgPreparing = isPreparing;
    this.releaseDueWaiters();
  }

  /** The background of this flip has begun to change, or has no need to. */
  signalBgStart(generation: number): void {
    this.startedGeneration = Math.max(this.startedGeneration, generation);
    this.releaseDueWaiters();
  }

  signalBgSettled(): void {
    this.hasBgSettled = true;
    this.releaseDueWaiters();
  }

  signalContentSettled(): void {
    this.hasContentSettled = true;
    this.releaseDueWaiters();
  }

  waitForBgPrepared(callback: () => void): () => void {
    return this.wait({ isDue: () => !this.isBgPreparing, callback });
  }

  waitForBgStart(generation: number, callback: () => void): () => void {
    return this.wait({ isDue: () => this.startedGeneration >= generation, callback });
  }

  waitForSettled(needsBackground: boolean, callback: () => void): () => void {
    return this.wait({
      isDue: () => this.hasContentSettled && (this.hasBgSettled || !needsBackground),
      callback,
    });
  }

  /** Calls back once, at once if it can. Answers the way to stop waiting. */
  private wait(waiter: Waiter): () => void {
    this.waiters.add(waiter);
    this.releaseDueWaiters();
    return () => this.waiters.delete(waiter);
  }

  private releaseDueWaiters(): void {
    for (const waiter of this.waiters) {
      if (!waiter.isDue()) continue;

      this.waiters.delete(waiter);
      waiter.callback();
    }
  }
}
