/** Long enough that an element let go and taken again within a slide change is not reloaded. */
const CLEANUP_GRACE_MS = 3000;

/** Counts the holders of each key. A count outlives a reload of the element that it stands for. */
export class RefCountTracker {
  readonly #counts = new Map<string, number>();
  readonly #cleanups = new Map<string, ReturnType<typeof setTimeout>>();
  readonly #onUnused: (key: string) => void;

  constructor(onUnused: (key: string) => void) {
    this.#onUnused = onUnused;
  }

  isHeld(key: string): boolean {
    return this.#counts.has(key);
  }

  acquireRef(key: string): void {
    this.#counts.set(key, (this.#counts.get(key) ?? 0) + 1);
    this.#cancelCleanup(key);
  }

  releaseRef(key: string): void {
    const remaining = (this.#counts.get(key) ?? 0) - 1;
    if (remaining > 0) {
      this.#counts.set(key, remaining);
      return;
    }

    const cleanUp = () => {
      this.#cleanups.delete(key);
      this.#onUnused(key);
    };
    this.#counts.delete(key);
    this.#cancelCleanup(key);
    this.#cleanups.set(key, setTimeout(cleanUp, CLEANUP_GRACE_MS));
  }

  #cancelCleanup(key: string): void {
    clearTimeout(this.#cleanups.get(key));
    this.#cleanups.delete(key);
  }
}
