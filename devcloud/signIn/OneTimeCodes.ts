import { randomBytes } from 'node:crypto';

/** Codes that are good for one use within their lifetime, each with what it stands for. */
export class OneTimeCodes<Meaning> {
  readonly #codes = new Map<string, { meaning: Meaning; expiresAt: number }>();

  constructor(
    private readonly now: () => number,
    private readonly lifetimeMs: number,
  ) {}

  make(meaning: Meaning): string {
    const code = randomBytes(24).toString('base64url');
    this.#codes.set(code, { meaning, expiresAt: this.now() + this.lifetimeMs });
    return code;
  }

  /** What the code stands for, while it is good. It stays so. */
  find(code: string): Meaning | undefined {
    const found = this.#codes.get(code);
    return found && found.expiresAt > this.now() ? found.meaning : undefined;
  }

  /** The same, for the last time. */
  take(code: string): Meaning | undefined {
    const meaning = this.find(code);
    this.#codes.delete(code);
    return meaning;
  }
}
