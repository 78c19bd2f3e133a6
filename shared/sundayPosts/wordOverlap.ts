// No post may repeat a song or a Bible text. Both processes test for that here, and only here, so that what
// one of them has hashed, the other recognises.

/** As many words in a row, shared with a song or a verse, are a quotation. One fewer is a coincidence. */
const OVERLAP_RUN_WORDS = 5;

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
  return text
    .replace(APOSTROPHES, '')
    .normalize('NFKD')
    .toLowerCase()
    .replace(MARKS_AND_INVISIBLES, '')
    .replace(APOSTROPHES, '');
}

const wordsOf = (folded: string) => folded.split(BETWEEN_WORDS).filter(Boolean);

/** The words of a text. One with "well-known" or "3,000" in it has a second reading, in which they are one word. */
function overlapWordForms(text: string): string[][] {
  const folded = fold(text);
  const joined = folded.replace(HYPHEN_IN_WORD, '').replace(THOUSANDS_SEPARATOR, '');

  return joined === folded ? [wordsOf(folded)] : [wordsOf(folded), wordsOf(joined)];
}

function wordRuns(words: readonly string[], length: number): string[] {
  const count = Math.max(0, words.length - length + 1);
  return Array.from({ length: count }, (_, start) => words.slice(start, start + length).join(' '));
}

/** Two 32-bit hashes, as 16 hex digits. A collision can only drop a post, never let one through. */
export function overlapRunKey(run: string): string {
  let first = FNV_OFFSET;
  let second = SECOND_OFFSET;
  for (let at = 0; at < run.length; at++) {
    const unit = run.charCodeAt(at);
    first = Math.imul(first ^ unit, FNV_PRIME);
    second = Math.imul(second ^ unit, FNV_PRIME);
  }
  return hexOf(first) + hexOf(second);
}

const hexOf = (hash: number) => (hash >>> 0).toString(16).padStart(8, '0');

/** The distinct keys of a text, which is one source: a run crosses its lines, but never joins two texts. */
export function overlapRunKeys(text: string, runWords = OVERLAP_RUN_WORDS): string[] {
  const runs = overlapWordForms(text).flatMap((words) => wordRuns(words, runWords));
  return [...new Set(runs.map(overlapRunKey))];
}

export function overlapIndexFromKeys(keys: Iterable<string>): KeyedOverlapIndex {
  const known = new Set(keys);
  return { size: known.size, has: (run) => known.has(overlapRunKey(run)) };
}

export function buildOverlapIndex(sources: readonly string[]): KeyedOverlapIndex {
  return overlapIndexFromKeys(sources.flatMap((source) => overlapRunKeys(source)));
}

export function overlapsIndex(text: string, index: KeyedOverlapIndex): boolean {
  if (index.size === 0) return false;
  return overlapWordForms(text).some((words) =>
    wordRuns(words, OVERLAP_RUN_WORDS).some((run) => index.has(run)),
  );
}

export function findOverlap(text: string, { verses, lyrics }: OverlapSources): OverlapReason | null {
  if (overlapsIndex(text, verses)) return 'verse_overlap';
  return overlapsIndex(text, lyrics) ? 'lyric_overlap' : null;
}
