/*
 * Folds line keys that differ slightly into one shared key, in two stages. Long lines with one
 * changed word are folded first, by wording alone; the song is then rewritten with those keys, so
 * that the counts and neighbours used for typing slips already treat such variants as one line.
 * The final map follows both stages to the last key.
 */
import { countsOf } from '../../utils/collections/counting';

const MIN_WORDS_FOR_ONE_WORD_VARIANT = 5;
const MIN_SLIP_WORD_LENGTH = 4;

const wordsOf = (key: string) => key.split(' ');

/** Maps each line key to the key of the line that it is a small variation of, or to itself. */
export function foldLineVariants(allKeys: readonly string[]): Map<string, string> {
  const keys = allKeys.filter(Boolean);
  const canonical = foldOneWordVariants([...new Set(keys)]);
  const partners = findSpellingPartners(
    keys.map((key) => canonical.get(key) ?? key),
    canonical,
  );

  function endOfChain(key: string): string {
    const partner = partners.get(key);
    // The chain ends because each partner is strictly more frequent than the key that points to
    // it.
    return partner === undefined ? key : endOfChain(partner);
  }
  return new Map([...canonical].map(([key, folded]) => [key, endOfChain(folded)]));
}

function foldOneWordVariants(distinctKeys: readonly string[]): Map<string, string> {
  const canonical = new Map<string, string>();
  const earlier: { words: string[]; folded: string }[] = [];

  for (const key of distinctKeys) {
    const words = wordsOf(key);
    // A later key inherits the fold of its match: if B differs from A in one word and C from B in
    // another, C folds into A although two words separate them.
    const twin =
      words.length >= MIN_WORDS_FOR_ONE_WORD_VARIANT
        ? earlier.find((other) => differingWords(words, other.words)?.length === 1)
        : undefined;

    const folded = twin?.folded ?? key;
    canonical.set(key, folded);
    earlier.push({ words, folded });
  }
  return canonical;
}

/** A misspelt line folds into a more frequent one, but only where the lines around it agree. */
function findSpellingPartners(
  song: readonly string[],
  canonical: ReadonlyMap<string, string>,
): Map<string, string> {
  const counts = countsOf(song);
  const countOf = (key: string) => counts.get(key) ?? 0;
  const neighbours = (key: string, step: number) =>
    song.flatMap((line, at) => (line === key ? (song[at + step] ?? []) : []));
  // The shared line has to stand on the same side of both, before or after.
  const shareContext = (a: string, b: string) =>
    [-1, 1].some((step) => neighbours(a, step).some((line) => neighbours(b, step).includes(line)));

  const partners = new Map<string, string>();
  for (const key of counts.keys()) {
    // Spelling is compared with each original key, but the partner is what that key folded into;
    // the most frequent one wins.
    const [partner] = [...canonical]
      .filter(([, folded]) => countOf(folded) > countOf(key))
      .filter(
        ([other, folded]) => isNearDuplicateLine(wordsOf(key), wordsOf(other)) && shareContext(key, folded),
      )
      .map(([, folded]) => folded)
      .sort((a, b) => countOf(b) - countOf(a));

    if (partner) partners.set(key, partner);
  }
  return partners;
}

/** The same line but for a typing slip in one or two of its longer words. */
function isNearDuplicateLine(first: readonly string[], second: readonly string[]): boolean {
  const pairs = differingWords(first, second) ?? [];
  return pairs.length >= 1 && pairs.length <= 2 && pairs.every(([a, b]) => isTypingSlip(a, b));
}

/** Nothing when the lines differ in length. */
function differingWords(first: readonly string[], second: readonly string[]): [string, string][] | undefined {
  if (first.length !== second.length) return undefined;
  return first.map((word, at): [string, string] => [word, second[at] ?? '']).filter(([a, b]) => a !== b);
}

function isTypingSlip(a: string, b: string): boolean {
  if (Math.min(a.length, b.length) < MIN_SLIP_WORD_LENGTH) return false;

  let at = 0;
  // The words must differ, or this loop would not end: past the end of two equal words both sides
  // are undefined.
  while (a[at] === b[at]) at++;

  const restAgrees = (skipA: number, skipB: number) => a.slice(at + skipA) === b.slice(at + skipB);
  // For "redemeer" and "redeemer" the first difference is at 4, where "me" faces "em", and "er"
  // follows in both.
  const isSwap = a[at] === b[at + 1] && a[at + 1] === b[at] && restAgrees(2, 2);
  return restAgrees(1, 1) || restAgrees(1, 0) || restAgrees(0, 1) || isSwap;
}
