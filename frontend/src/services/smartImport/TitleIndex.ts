import { referenceTranslationCode } from '@shared/bible/referenceDecoration';
import { normalizeTitle } from '@shared/import/normalizeText';
import { weightedLevenshtein } from '@shared/utils/textSimilarity';

const MIN_TITLE_SIMILARITY = 0.85;
const PLAIN_EDITS = { useKeyboardProximity: false, transpositionCost: 2 };
const TALLY_SIZE = 32;

interface TitleKey {
  normalized: string;
  /** "John 3:16" and "John 3:17" are nearly one title, and not one item: their numbers must agree exactly. */
  numbers: string;
  translation: string | undefined;
  /** How often each letter occurs, by which most pairs are ruled out without measuring their distance. */
  tally: Uint8Array;
}

export function comparableTitle(title: string): string {
  return normalizeTitle(title) || title.trim();
}

function keyOf(title: string): TitleKey {
  const normalized = comparableTitle(title);
  const numbers = title.match(/\d+/g)?.map(Number).join(' ') ?? '';

  const tally = new Uint8Array(TALLY_SIZE);
  for (let index = 0; index < normalized.length; index++) {
    const slot = normalized.charCodeAt(index) % TALLY_SIZE;
    tally[slot] = (tally[slot] ?? 0) + 1;
  }
  return { normalized, numbers, tally, translation: numbers ? referenceTranslationCode(title) : undefined };
}

function isSameTitle(a: TitleKey, b: TitleKey): boolean {
  if (a.translation && b.translation && a.translation !== b.translation) return false;

  const allowed = Math.max(a.normalized.length, b.normalized.length) * (1 - MIN_TITLE_SIMILARITY);
  if (Math.abs(a.normalized.length - b.normalized.length) > allowed) return false;

  // One edit changes at most two counts.
  let difference = 0;
  for (let slot = 0; slot < TALLY_SIZE; slot++) {
    difference += Math.abs((a.tally[slot] ?? 0) - (b.tally[slot] ?? 0));
    if (difference > allowed * 2) return false;
  }
  return weightedLevenshtein(a.normalized, b.normalized, PLAIN_EDITS) <= allowed;
}

/** Finds things by title, forgiving case, punctuation and a typo or two. */
export class TitleIndex<Value> {
  private readonly byNumbers = new Map<string, { key: TitleKey; value: Value }[]>();

  add(title: string, value: Value): void {
    const key = keyOf(title);
    const entries = this.byNumbers.get(key.numbers);
    if (entries) entries.push({ key, value });
    else this.byNumbers.set(key.numbers, [{ key, value }]);
  }

  /** In the order in which they were added. */
  matching(title: string): Value[] {
    const wanted = keyOf(title);
    return (this.byNumbers.get(wanted.numbers) ?? [])
      .filter(({ key }) => isSameTitle(key, wanted))
      .map(({ value }) => value);
  }
}
