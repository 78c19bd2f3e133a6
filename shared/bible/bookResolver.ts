import { doubleMetaphone } from 'double-metaphone';
import { keyboardAwareSimilarity, weightedLevenshtein } from '../utils/textSimilarity';
import { BIBLE_BOOKS, type BibleBook } from './books';

const MIN_CONFIDENCE = 0.75;
const PREFIX_CONFIDENCE = 0.95;
const SOUND_ALIKE_CONFIDENCE = 0.8;

/** Two corrections this close in score are a toss-up, and the operator is asked instead. */
const TIE_MARGIN = 0.02;
/** Enough for "Jo" to reach John. */
const MAX_SUGGESTIONS = 5;

/** A book's name taken apart: "1 John" is number 1 and the letters "john". */
interface NameKey {
  number: number | null;
  letters: string;
}

export type BookMatch = { book: BibleBook; confidence: number } | { book: null; suggestions: string[] };

const NUMBER_PREFIXES = [
  /^(?:1st\b|1|i\b|first\b)/,
  /^(?:2nd\b|2|ii\b|second\b)/,
  /^(?:3rd\b|3|iii\b|third\b)/,
];

function toKey(text: string): NameKey {
  const lower = text
    .trim()
    .toLowerCase()
    .replace(/^(?:st\.?|saint) /, '');
  const index = NUMBER_PREFIXES.findIndex((prefix) => prefix.test(lower));
  const rest = lower.replace(NUMBER_PREFIXES[index] ?? '', '');
  return { number: index < 0 ? null : index + 1, letters: rest.replace(/[\s.'’]/g, '') };
}

const CATALOGUE = BIBLE_BOOKS.map((book) => ({ book, ...toKey(book.name) }));

type Entry = (typeof CATALOGUE)[number];

/** Finds the book that a typed name means: by name, short form, start of the name, or spelling correction. */
export function resolveBook(text: string): BookMatch {
  const { number, letters } = toKey(text);
  const candidates = CATALOGUE.filter((entry) => entry.number === number);

  const exact = candidates.find((entry) => entry.letters === letters || entry.book.aliases.includes(letters));
  if (exact) return { book: exact.book, confidence: 1 };

  const [started, ...alsoStarted] = candidates.filter((entry) => entry.letters.startsWith(letters));
  if (started && letters.length > 0) {
    if (alsoStarted.length === 0 && letters.length >= 3)
      return { book: started.book, confidence: PREFIX_CONFIDENCE };
    return suggest([started, ...alsoStarted]);
  }

  const [best, second] = rankCorrections(letters, candidates);
  if (best && (!second || best.confidence - second.confidence > TIE_MARGIN)) {
    return { book: best.entry.book, confidence: best.confidence };
  }

  // The number may be what is wrong or missing: "Corinthians 13", "3 Peter 1".
  const anyNumber = CATALOGUE.filter((entry) => letters.length >= 3 && entry.letters.startsWith(letters));
  return suggest(
    anyNumber.length > 0 ? anyNumber : rankCorrections(letters, CATALOGUE).map(({ entry }) => entry),
  );
}

function suggest(entries: Entry[]): BookMatch {
  return { book: null, suggestions: entries.slice(0, MAX_SUGGESTIONS).map(({ book }) => book.name) };
}

function rankCorrections(letters: string, entries: Entry[]): { entry: Entry; confidence: number }[] {
  return entries
    .map((entry) => {
      const names = [entry.letters, ...entry.book.aliases.filter((alias) => alias.length > 4)];
      return { entry, confidence: Math.max(...names.map((name) => correctionConfidence(letters, name))) };
    })
    .filter(({ confidence }) => confidence >= MIN_CONFIDENCE)
    .sort((a, b) => b.confidence - a.confidence);
}

/**
 * Keyboard distance alone is too forgiving: by it, "Love" is nearly "Luke". So a correction must also be
 * only a slip or two away, or sound the same.
 */
function correctionConfidence(typed: string, name: string): number {
  if (typed.length < 4) return 0;

  const slips = weightedLevenshtein(typed, name, { useKeyboardProximity: false });
  const soundsAlike =
    typed.length >= 5 && slips <= name.length * 0.4 && doubleMetaphone(typed)[0] === doubleMetaphone(name)[0];
  if (soundsAlike) return Math.max(SOUND_ALIKE_CONFIDENCE, keyboardAwareSimilarity(typed, name));

  return slips <= Math.ceil(name.length / 6) ? keyboardAwareSimilarity(typed, name) : 0;
}
