import { resolveBook } from './bookResolver';
import type { BibleBook } from './books';
import { formatReference, type PassageAddress } from './passage';
import { stripReferenceDecoration } from './referenceDecoration';

interface ScriptureReference extends PassageAddress {
  isRange: boolean;
  isCrossChapter: boolean;
  original: string;
  normalized: string;
  /** What follows the first citation, as the "18" of "John 3:16, 18". */
  leftOut?: string;
  /** How sure the match of the book's name is, from 0.75 to 1. */
  confidence: number;
}

export type ParseResult =
  | { success: true; reference: ScriptureReference }
  | { success: false; error: string; suggestions?: string[] };

type Position = Omit<PassageAddress, 'book'>;

/** Far longer than any citation, and short enough that no pattern here can be made to crawl. */
const MAX_REFERENCE_LENGTH = 200;

const BOOK_AND_POSITION =
  /^(?<name>(?:[123]\s*)?[a-z][a-z\s.'’]*?)\s*(?:\b(?:chapter|chap|ch)\.?\s*)?(?<position>\d.*)$/i;
/** In "1 Ch 16" the "ch" is the book, not the word "chapter". */
const SHORT_CHRONICLES = /^(?<name>[123]\s*ch)\.?\s*(?<position>\d.*)$/i;
const EXTRA_VERSES = /(?<=\d[a-c]?)\s*,[\s,]*(\d[\d\s,:\-a-c]*)?$/;
const POSITION = /^(\d{1,3})(?::(\d{1,3})[a-c]?)?(?:-(\d{1,3})(?::(\d{1,3}))?[a-c]?)?$/;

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

  const spelledOut = plainNumbers(positionText);
  const position = readPosition(spelledOut, match.book);
  if (!position) return { success: false, error: 'The chapter and verse could not be read' };
  if (runsBackwards(position)) return { success: false, error: 'The passage ends before it starts' };

  const address = { book: match.book.name, ...position };
  return {
    success: true,
    reference: {
      ...address,
      isRange: address.verseEnd !== undefined,
      isCrossChapter: address.endChapter !== undefined,
      original,
      normalized: formatReference(address),
      leftOut: EXTRA_VERSES.exec(spelledOut)?.[1],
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
    .replace(/[\s,]*(?:verses?|vs|vv?)\.?\s*/g, ':');
}

/** Brings the first citation's "3 16", "3.16" and "3 16 18" to the form "3:16-18". */
function tidyPosition(numbers: string): string {
  return numbers
    .replace(EXTRA_VERSES, '')
    .replace(/[\s:.;-]+$/, '')
    .replace(/[\s:.;]+/g, ':')
    .replace(/^(\d+:\d+):(\d+)$/, '$1-$2');
}

function readPosition(text: string, book: BibleBook): Position | null {
  const numbers = POSITION.exec(tidyPosition(text))
    ?.slice(1)
    .map((digits) => (digits ? Number(digits) : undefined));
  const [first, verse, end, endVerse] = numbers ?? [];
  if (first === undefined || numbers?.includes(0)) return null;

  // A book of one chapter is cited by verse alone: "Jude 24". Only "Jude 1" means its chapter.
  if (
    book.chapters === 1 &&
    verse === undefined &&
    endVerse === undefined &&
    (first > 1 || end !== undefined)
  ) {
    return { chapter: 1, verseStart: first, verseEnd: end };
  }

  const endChapter = end === first ? undefined : end;
  if (endVerse !== undefined)
    return { chapter: first, verseStart: verse ?? 1, verseEnd: endVerse, endChapter };
  if (verse === undefined) return { chapter: first, endChapter };
  return { chapter: first, verseStart: verse, verseEnd: end };
}

function runsBackwards({ chapter, verseStart = 1, verseEnd, endChapter }: Position): boolean {
  return endChapter === undefined ? verseEnd !== undefined && verseEnd < verseStart : endChapter < chapter;
}
