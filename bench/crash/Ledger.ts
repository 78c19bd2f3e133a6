/** What is stored, by a name such as "song/Song 4". Something that is not stored has no entry. */
export type Stored = Map<string, string>;

/** Knows, for everything that was worked on, which states the program may rightly show after a crash. */
export class Ledger {
  acknowledged = 0;
  readonly #allowed = new Map<string, Set<string | undefined>>();

  /** What is there before any work, such as the built-in designs. */
  begin(stored: Stored): void {
    for (const [name, state] of stored) this.#allowed.set(name, new Set([state]));
  }

  /** Until `save` has resolved, the state before it is as right as the new one. */
  async change(name: string, state: string | undefined, save: () => Promise<unknown>): Promise<void> {
    this.#allowed.set(name, new Set([...(this.#allowed.get(name) ?? [undefined]), state]));
    await save();

    this.#allowed.set(name, new Set([state]));
    this.acknowledged += 1;
  }

  /** Answers what is wrong. What was found is from then on the only right state. */
  settle(stored: Stored): string[] {
    const faults: string[] = [];

    for (const [name, allowed] of this.#allowed) {
      const found = stored.get(name);
      const expected = [...allowed].map((state) => state ?? 'absent').join(' or ');
      if (!allowed.has(found)) faults.push(`${name} is ${found ?? 'absent'}, and should be ${expected}`);
      this.#allowed.set(name, new Set([found]));
    }
    for (const [name, state] of stored) {
      if (this.#allowed.has(name)) continue;
      faults.push(`${name} came by itself: ${state}`);
      this.#allowed.set(name, new Set([state]));
    }
    return faults;
  }
}
