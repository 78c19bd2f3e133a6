import { clamp } from '@shared/utils/clamp';

/** A load that never started, so there is nothing wrong with its file. */
export class LoadDroppedError extends Error {
  override name = 'LoadDroppedError';
}

interface WaitingLoad {
  name: string;
  start(): Promise<void>;
  drop(): void;
}

/** Runs loads oldest first, a limited number at a time. */
export class LoadQueue {
  #waiting: WaitingLoad[] = [];
  #active = 0;
  #limit: number;

  constructor(limit: number) {
    this.#limit = limit;
  }

  get limit(): number {
    return this.#limit;
  }

  setLimit(limit: number): void {
    this.#limit = clamp(limit, 1, 10);
    this.#pump();
  }

  enqueue<Result>(name: string, task: () => Promise<Result>): Promise<Result> {
    return new Promise((resolve, reject) => {
      const run = async () => task();

      this.add({
        name,
        start: () => run().then(resolve, reject),
        drop: () => reject(new LoadDroppedError('The load was dropped before it started')),
      });
    });
  }

  add(load: WaitingLoad): void {
    this.#waiting.push(load);
    this.#pump();
  }

  /** Takes out a load that has not started. */
  take(name: string): WaitingLoad | undefined {
    const taken = this.#waiting.find((load) => load.name === name);
    this.#waiting = this.#waiting.filter((load) => load !== taken);
    return taken;
  }

  /** Drops the waiting loads. Running ones go on. */
  clear(): void {
    for (const load of this.#waiting.splice(0)) load.drop();
  }

  #pump(): void {
    while (this.#active < this.#limit) {
      const load = this.#waiting.shift();
      if (!load) return;

      this.#active += 1;
      void load.start().then(() => {
        this.#active -= 1;
        this.#pump();
      });
    }
  }
}
