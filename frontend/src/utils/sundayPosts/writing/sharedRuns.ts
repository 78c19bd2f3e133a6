import { OVERLAP_RUN_WORDS } from '@shared/sundayPosts/wordOverlap';

/** Words that say nothing of where a run is from. */
const COMMON_WORDS = new Set(
  `a an the and or but of to in on at for from with by as is are was were be been am i you he she it we they me him her us
  them my your his its our their this that these those who what when where how not no so do does did have has had will
  would can could all there if then than up out into about more`.split(/\s+/),
);
const MIN_TELLING_WORDS = 2;

/** The words of a text, with the places where each short run begins. */
export interface IndexedWords {
  words: readonly string[];
  starts: ReadonlyMap<string, readonly number[]>;
  /** With which words a run begins. By it, nearly all of a library is passed over at a glance. */
  openings: ReadonlySet<string | undefined>;
}

const runAt = (words: readonly string[], at: number) => words.slice(at, at + OVERLAP_RUN_WORDS).join(' ');

export function indexWords(words: readonly string[]): IndexedWords {
  const starts = new Map<string, number[]>();
  for (let at = 0; at + OVERLAP_RUN_WORDS <= words.length; at++) {
    const run = runAt(words, at);
    starts.set(run, [...(starts.get(run) ?? []), at]);
  }
  return { words, starts, openings: new Set(words) };
}

/** The longest runs of words that a source has in common with a text, in the order of the text. */
export function sharedRuns(source: readonly string[], { words, starts, openings }: IndexedWords): string[] {
  if (starts.size === 0) return [];

  const lengths = new Map<number, number>();
  for (let from = 0; from + OVERLAP_RUN_WORDS <= source.length; from++) {
    if (!openings.has(source[from])) continue;
    for (const start of starts.get(runAt(source, from)) ?? []) {
      // Part of a longer run, which was found from its beginning.
      if (from > 0 && start > 0 && source[from - 1] === words[start - 1]) continue;

      let length = OVERLAP_RUN_WORDS;
      while (start + length < words.length && source[from + length] === words[start + length]) length += 1;
      lengths.set(start, Math.max(length, lengths.get(start) ?? 0));
    }
  }

  const covered = new Set<number>();
  const taken: [number, number][] = [];
  for (const [start, length] of [...lengths].sort(([a, long], [b, longer]) => longer - long || a - b)) {
    const places = Array.from({ length }, (_, index) => start + index);
    if (places.every((place) => covered.has(place))) continue;
    for (const place of places) covered.add(place);
    taken.push([start, length]);
  }
  return taken
    .sort(([a], [b]) => a - b)
    .map(([start, length]) => words.slice(start, start + length).join(' '));
}

/** "And it is in the" can be from anywhere. */
export function isTellingRun(run: string): boolean {
  return new Set(run.split(' ').filter((word) => !COMMON_WORDS.has(word))).size >= MIN_TELLING_WORDS;
}
