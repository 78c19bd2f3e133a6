/** Where a passage lies. Without verses it is the whole chapter, or all chapters up to `endChapter`. */
export interface PassageAddress {
  /** The catalogue's name of the book. */
  book: string;
  chapter: number;
  verseStart?: number;
  verseEnd?: number;
  endChapter?: number;
}

/** A passage as it is written on a slide: "Psalm 23", "John 3:16-18", "Romans 8:38-9:2". */
export function formatReference({
  book,
  chapter,
  verseStart,
  verseEnd,
  endChapter = chapter,
}: PassageAddress): string {
  const name = book === 'Psalms' && endChapter === chapter ? 'Psalm' : book;
  const start = verseStart === undefined ? `${name} ${chapter}` : `${name} ${chapter}:${verseStart}`;

  if (endChapter !== chapter)
    return verseEnd === undefined ? `${start}-${endChapter}` : `${start}-${endChapter}:${verseEnd}`;
  return verseEnd === undefined || verseEnd === verseStart ? start : `${start}-${verseEnd}`;
}
