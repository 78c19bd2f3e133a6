import { resolveBook } from '@shared/bible/bookResolver';
import type { PassageAddress } from '@shared/bible/passage';
import { parseReference } from '@shared/bible/referenceParser';

export function parseSlideScriptureRef(citation: string | undefined): PassageAddress | null {
  const parsed = parseReference(citation ?? '');
  return parsed.success ? parsed.reference : null;
}

export interface VerseRange {
  book?: string;
  chapter?: number;
  verseStart?: number;
  verseEnd?: number;
}

/** Null when the range names no chapter of a known book. */
export function makeScriptureRef({ book, chapter, verseStart, verseEnd }: VerseRange): PassageAddress | null {
  const known = book && resolveBook(book).book;
  return known && chapter ? { book: known.name, chapter, verseStart, verseEnd } : null;
}

/** Whether two passages have a verse in common. */
export function scriptureRefsMatch(a: PassageAddress, b: PassageAddress): boolean {
  const [first, second] = [spanOf(a), spanOf(b)];
  return a.book === b.book && first.start <= second.end && second.start <= first.end;
}

/** Whether every verse of a passage lies within one that is cited. */
export function citationCovers(citation: string | undefined, reference: string): boolean {
  const [cited, wanted] = [parseReference(citation ?? ''), parseReference(reference)];
  if (!cited.success || !wanted.success) return false;

  const { start, end } = spanOf(wanted.reference);
  return [cited.reference, ...cited.reference.others].some((place) => {
    const span = spanOf(place);
    return place.book === wanted.reference.book && span.start <= start && end <= span.end;
  });
}

/** No chapter has as many verses. */
const CHAPTER = 1000;

function spanOf({ chapter, verseStart, verseEnd, endChapter }: PassageAddress) {
  const lastVerse = verseEnd ?? (endChapter === undefined ? verseStart : undefined) ?? CHAPTER - 1;
  return {
    start: chapter * CHAPTER + (verseStart ?? 0),
    end: (endChapter ?? chapter) * CHAPTER + lastVerse,
  };
}
