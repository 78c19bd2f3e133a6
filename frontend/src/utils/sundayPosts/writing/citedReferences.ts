/*
 * Finds Bible passages named in a text. A loose pattern proposes candidates, a few checks drop
 * likely false ones, and `parseReference` has the last word. `holdsScriptureReference` also
 * accepts spoken forms that name no book.
 */
import { parseReference } from '@shared/bible/referenceParser';

interface CitedReference {
  /** In its customary form. */
  reference: string;
  hasVerse: boolean;
}

const CITATION =
  /(?:\b[1-3]\s?)?\p{L}[\p{L}.'’]*(?:\s(?:of|to the)\s\p{L}+)?\s\d{1,3}(?!\d)(?::\d{1,3}(?:\s?[-–]\s?\d{1,3}(?::\d{1,3})?)?)?/gu;
/**
 * The cut-off stems cover teens and tens, such as "thir" for thirteen and thirty.
 */
const SPOKEN_CITATION =
  /\b(?:chapter|verses?)\s(?:\d|one|two|three|four|five|six|seven|eight|nine|ten|eleven|twelve|thir|fif|twen|for)/i;

/** Shorter words before a number are rarely a book: "Act 2", "Day 3". */
const MIN_BOOK_LETTERS = 4;

/** The passages that a text names, each once. */
export function citedReferences(text: string): CitedReference[] {
  const cited = new Map<string, CitedReference>();

  for (const [citation] of text.matchAll(CITATION)) {
    const hasVerse = citation.includes(':');
    const letters = citation.replace(/[^\p{L}]/gu, '');
    const isCapitalised = letters.charAt(0) !== letters.charAt(0).toLowerCase();
    // A colon is evidence enough; without one, "John 3" passes with four letters and a capital,
    // but "Day 3" does not.
    if (!hasVerse && (letters.length < MIN_BOOK_LETTERS || !isCapitalised)) continue;

    const parsed = parseReference(citation);
    if (!parsed.success) continue;
    const { normalized: reference } = parsed.reference;
    // Keyed by the normalized form, so a passage cited twice keeps its first place.
    cited.set(reference, { reference, hasVerse });
  }
  return [...cited.values()];
}

export function holdsScriptureReference(text: string): boolean {
  return SPOKEN_CITATION.test(text) || citedReferences(text).length > 0;
}
