import { normalizeWords } from '@shared/import/normalizeText';

/** A text prepared for comparing with others. Most are never compared, so the work waits until it is needed. */
export class Lyrics {
  #lines?: string[];
  #pairs?: Set<string>;

  constructor(private readonly rawLines: readonly string[]) {}

  get lines(): string[] {
    this.#lines ??= this.rawLines.map(normalizeWords).filter(Boolean);
    return this.#lines;
  }

  /** From 0 to 1: the share of neighbouring words that both have. Line breaks and repeats hardly count. */
  similarityTo(other: Lyrics): number {
    const total = this.pairs.size + other.pairs.size;
    return total === 0 ? 1 : (2 * this.pairs.intersection(other.pairs).size) / total;
  }

  private get pairs(): Set<string> {
    this.#pairs ??= new Set(
      this.lines
        .flatMap((line) => line.split(' '))
        .map((word, index, words) => `${words[index - 1] ?? ''} ${word}`),
    );
    return this.#pairs;
  }
}
