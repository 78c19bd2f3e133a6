import { resolveBook } from './bookResolver';
import { readPlaces, runsBackwards } from './citedPlaces';
import { formatReference, type PassageAddress } from './passage';
import { stripReferenceDecoration } from './referenceDecoration';

interface ScriptureReference extends PassageAddress {
  isRange: boolean;
  isCrossChapter: boolean;
  original: string;
  normalized: string;
  /** What follows the first place, as the 18 of "John 3:16, 18". */
  others: PassageAddress[];
  /** How sure the match of the book's name is, from 0.75 to 1. */
  confidence: number;
}

export type ParseResult =
  | { success: true; reference: ScriptureReference }
  | { success: false; error: string; suggestions?: string[] };

/** Far longer than any citation, and short enough that no pattern here can be made to crawl. */
const MAX_REFERENCE_LENGTH = 200;

const BOOK_AND_POSITION =
  /^(?<name>(?:[123]\s*)?[a-z][a-z\s.'’]*?)\s*(?:\b(?:chapter|chap|ch)\.?\s*)?(?<position>\d.*)$/i;
/** In "1 Ch 16" the "ch" is the book, not the word "chapter". */
const SHORT_CHRONICLES = /^(?<name>[123]\s*ch)\.?\s*(?<position>\d.*)$/i;

/** Reads a typed or pasted citation, correcting the book's spelling. Fails rather than guess; never throws. */
export function parseReference(original: string): ParseResult {
  if (original.trim() === '') return { success: false, error: 'Empty reference' };
  if (original.length > MAX_REFERENCE_LENGTH) return { success: false, error: 'Too long to be a reference' };

  const citation = stripReferenceDecoration(original);
  const { name, position: positionText } =
    (SHORT_CHRONICLES.exec(citation) ?? BOOK_AND_POSITION.exec(citation))?.groups ?? {};
  if (!name || !positionText) return { success: false, error: 'A reference needs a book and a chapter' };

  const match = resolveBook(name);
  if (!match.book)
    return { success: false, error: `There is no book called "${name}"`, suggestions: match.suggestions };

  const { name: book } = match.book;
  const places = readPlaces(plainNumbers(positionText), match.book) ?? [];
  const [first, ...others] = places;
  if (!first) return { success: false, error: 'The chapter and verse could not be read' };
  if (places.some(runsBackwards)) return { success: false, error: 'The passage ends before it starts' };

  const address = { book, ...first };
  return {
    success: true,
    reference: {
      ...address,
      isRange: address.verseEnd !== undefined,
      isCrossChapter: address.endChapter !== undefined,
      original,
      normalized: formatReference(address),
      others: others.map((place) => ({ book, ...place })),
      confidence: match.confidence,
    },
  };
}

/** Whether two citations name the same passage, however each is spelt. */
export function isSamePassage(a: string, b: string): boolean {
  return normalizeReference(a) === normalizeReference(b);
}

function normalizeReference(text: string): string {
  const parsed = parseReference(text);
  return (parsed.success ? parsed.reference.normalized : text.trim()).toLowerCase();
}

/** Leaves no words: "3 v 16 to 18" becomes "3:16-18". */
function plainNumbers(text: string): string {
  return text
    .toLowerCase()
    .replace(/\s*(?:[-–—]|\bto\b|\bthrough\b)\s*/g, '-')
    .replace(/,?\s+and\s+(?=\d)/g, ' & ')
    .replace(/[\s,]*(?:verses?|vs|vv?)\.?\s*/g, ':');
}
