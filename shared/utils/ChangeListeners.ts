/** Listeners that only need to hear that something changed. */
export class ChangeListeners {
  private readonly listeners = new Set<() => void>();

  /** Gives the function that removes the listener again. */
  add(listener: () => void): () => void {
    this.listeners.add(listener);
    return () => this.listeners.delete(listener);
  }

  notify(): void {
    for (const listener of [...this.listeners]) listener();
  }
}
