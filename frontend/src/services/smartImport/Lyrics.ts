import { normalizeWords } from '@shared/import/normalizeText';

/** Of alphabets that are written without spaces. Each counts as a word. */
const UNSPACED_CHARACTER =
  /[\p{sc=Han}\p{sc=Hira}\p{sc=Kana}\p{sc=Thai}\p{sc=Lao}\p{sc=Khmr}\p{sc=Mymr}]\p{M}*/gu;

/** A correction may shorten the words that it replaces, but not by more than this. */
const CORRECTION_RATIO = 2;

/** A text prepared for comparing with others. Most are never compared, so the work waits until it is needed. */
export class Lyrics {
  #lines?: string[];
  #words?: string[];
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

  /** From 0 to 1: the share of its words that the other has too, beside the same word. Repeats count once. */
  shareHeldBy(other: Lyrics): number {
    const places = this.placesHeldBy(other);
    return places.length === 0 ? 1 : places.filter(({ isHeld }) => isHeld).length / places.length;
  }

  /** Whether it would take much more out of the other's words than it brings. A corrected line brings as much. */
  isCutFrom(other: Lyrics): boolean {
    return other.lettersMissingIn(this) > CORRECTION_RATIO * this.lettersMissingIn(other);
  }

  private lettersMissingIn(other: Lyrics): number {
    return this.placesHeldBy(other).reduce((sum, { word, isHeld }) => sum + (isHeld ? 0 : word.length), 0);
  }

  /** Each of its words in each neighbourhood, and whether the other has it beside one of the same words. */
  private placesHeldBy(other: Lyrics): { word: string; isHeld: boolean }[] {
    const places = new Map(
      this.words.map((word, index, words) => {
        const [before, after] = [`${words[index - 1] ?? ''} ${word}`, `${word} ${words[index + 1] ?? ''}`];
        return [before + after, { word, isHeld: other.pairs.has(before) || other.pairs.has(after) }];
      }),
    );
    return [...places.values()];
  }

  private get words(): string[] {
    this.#words ??= this.lines.join(' ').replace(UNSPACED_CHARACTER, ' $& ').match(/\S+/g) ?? [];
    return this.#words;
  }

  private get pairs(): Set<string> {
    this.#pairs ??= new Set(this.words.map((word, index, words) => `${words[index - 1] ?? ''} ${word}`));
    return this.#pairs;
  }
}
