import { spaceWords } from '../utils/unspacedWords';

// No post may repeat a song or a Bible text. Both processes test for that here, and only here, so that what
// one of them has hashed, the other recognises.

/** As many words in a row, shared with a song or a verse, are a quotation. One fewer is a coincidence. */
export const OVERLAP_RUN_WORDS = 5;

/** A set of hashed runs. It can be checked against, but never read back as text. */
export interface KeyedOverlapIndex {
  readonly size: number;
  has(run: string): boolean;
}

export interface OverlapSources {
  verses: KeyedOverlapIndex;
  lyrics: KeyedOverlapIndex;
}

export type OverlapReason = 'verse_overlap' | 'lyric_overlap';

const APOSTROPHES = /['\u2019\u2018\u02BC\u2032`\u00B4]/g;
const MARKS_AND_INVISIBLES = /[\p{M}\u200B-\u200D\u2060\uFEFF\u00AD]/gu;
const BETWEEN_WORDS = /[^\p{L}\p{N}]+/u;
const HYPHEN_IN_WORD = /(?<=\p{L})[-\u2010\u2011](?=\p{L})/gu;
const THOUSANDS_SEPARATOR = /(?<=(?<!\d)\d{1,3})[,. ](?=\d{3}(?!\d))/g;

const FNV_PRIME = 0x01000193;
const FNV_OFFSET = 0x811c9dc5;
const SECOND_OFFSET = 0x5ad1e806;

function fold(text: string): string {
  // The acute accent decomposes into a space and a mark, so apostrophes go before as well as after.
  return spaceWords(text)
    .replace(APOSTROPHES, '')
    .normalize('NFKD')
    .toLowerCase()
    .replace(MARKS_AND_INVISIBLES, '')
    .replace(APOSTROPHES, '');
}

const wordsOf = (folded: string) => folded.split(BETWEEN_WORDS).filter(Boolean);

/** The words of a text. One with "well-known" or "3,000" in it has a second reading, in which they are one word. */
export function overlapWordForms(text: string): string[][] {
  const folded = fold(text);
  const joined = folded.replace(HYPHEN_IN_WORD, '').replace(THOUSANDS_SEPARATOR, '');

  return joined === folded ? [wordsOf(folded)] : [wordsOf(folded), wordsOf(joined)];
}

/** As the text is written: "well-known" is two words. */
export function overlapWords(text: string): string[] {
  return wordsOf(fold(text));
}

function wordRuns(words: readonly string[], length: number): string[] {
  const text = words.join(' ');
  const runs: string[] = [];
  let start = 0;
  let end = words.slice(0, length).join(' ').length;

  for (let at = 0; at + length <= words.length; at++) {
    runs.push(text.slice(start, end));
    start += (words[at]?.length ?? 0) + 1;
    end += (words[at + length]?.length ?? 0) + 1;
  }
  return runs;
}

const runsOfText = (text: string, length = OVERLAP_RUN_WORDS) =>
  overlapWordForms(text).flatMap((words) => wordRuns(words, length));

function fnv1a(text: string, offset: number): number {
  let hash = offset;
  for (let at = 0; at < text.length; at++) hash = Math.imul(hash ^ text.charCodeAt(at), FNV_PRIME);
  return hash >>> 0;
}

const hexOf = (hash: number) => hash.toString(16).padStart(8, '0');

/** Two 32-bit hashes, as 16 hex digits. A collision can only drop a post, never let one through. */
export function overlapRunKey(run: string): string {
  return hexOf(fnv1a(run, FNV_OFFSET)) + hexOf(fnv1a(run, SECOND_OFFSET));
}

/** The distinct keys of a text, which is one source: a run crosses its lines, but never joins two texts. */
export function overlapRunKeys(text: string, runWords = OVERLAP_RUN_WORDS): string[] {
  return [...new Set(runsOfText(text, runWords).map(overlapRunKey))];
}

/** As much of a key as a number holds. A library has a million runs, and as numbers they are found much faster. */
const compactKey = (first: number, second: number) => first * 2 ** 21 + (second >>> 11);

const compactKeyOf = (run: string) => compactKey(fnv1a(run, FNV_OFFSET), fnv1a(run, SECOND_OFFSET));

/** Calls for the compact key of every run of a text, without cutting the runs out of it. */
function forEachRunKey(source: string, call: (key: number) => void): void {
  for (const words of overlapWordForms(source)) {
    const text = words.join(' ');
    let start = 0;
    let end = words.slice(0, OVERLAP_RUN_WORDS).join(' ').length;

    for (let at = 0; at + OVERLAP_RUN_WORDS <= words.length; at++) {
      let first = FNV_OFFSET;
      let second = SECOND_OFFSET;
      for (let position = start; position < end; position++) {
        const code = text.charCodeAt(position);
        first = Math.imul(first ^ code, FNV_PRIME);
        second = Math.imul(second ^ code, FNV_PRIME);
      }
      call(compactKey(first >>> 0, second >>> 0));
      start += (words[at]?.length ?? 0) + 1;
      end += (words[at + OVERLAP_RUN_WORDS]?.length ?? 0) + 1;
    }
  }
}

/** A set that grows, for a library too large to be read at one go. */
export class OverlapIndex implements KeyedOverlapIndex {
  private readonly known = new Set<number>();

  /** With `wanted`, only the runs that it has too are kept: of a whole library, hardly any are ever asked for. */
  constructor(private readonly wanted?: OverlapIndex) {}

  get size(): number {
    return this.known.size;
  }

  /** One continuous text. */
  add(source: string): void {
    forEachRunKey(source, (key) => this.keep(key));
  }

  addKey(key: string): void {
    this.keep(compactKey(Number.parseInt(key.slice(0, 8), 16), Number.parseInt(key.slice(8), 16)));
  }

  has(run: string): boolean {
    return this.known.has(compactKeyOf(run));
  }

  private keep(key: number): void {
    if (!this.wanted || this.wanted.known.has(key)) this.known.add(key);
  }
}

/** Over texts, stored keys, or both. */
export function buildOverlapIndex(
  sources: readonly string[],
  storedKeys: readonly string[] = [],
  wanted?: OverlapIndex,
): KeyedOverlapIndex {
  const index = new OverlapIndex(wanted);
  for (const key of storedKeys) index.addKey(key);
  for (const source of sources) index.add(source);
  return index;
}

export function overlapsIndex(text: string, index: KeyedOverlapIndex): boolean {
  if (index.size === 0) return false;
  return runsOfText(text).some((run) => index.has(run));
}

export function findOverlap(text: string, { verses, lyrics }: OverlapSources): OverlapReason | null {
  if (overlapsIndex(text, verses)) return 'verse_overlap';
  return overlapsIndex(text, lyrics) ? 'lyric_overlap' : null;
}
