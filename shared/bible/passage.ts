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
export function formatReference(passage: PassageAddress): string {
  const { book, chapter, endChapter = chapter } = passage;
  const name = book === 'Psalms' && endChapter === chapter ? 'Psalm' : book;
  return `${name} ${numbersOf(passage)}`;
}

function numbersOf({ chapter, verseStart, verseEnd, endChapter = chapter }: PassageAddress): string {
  const start = verseStart === undefined ? `${chapter}` : `${chapter}:${verseStart}`;

  if (endChapter !== chapter)
    return verseEnd === undefined ? `${start}-${endChapter}` : `${start}-${endChapter}:${verseEnd}`;
  return verseEnd === undefined || verseEnd === verseStart ? start : `${start}-${verseEnd}`;
}

/** Several places of one book: "Isaiah 61:1-4, 8-11", "Genesis 1:1-5; 2:3", "Psalm 23, 24". */
export function formatCitation(places: readonly PassageAddress[]): string {
  return places.reduce((citation, place, index) => {
    const before = places[index - 1];
    if (!before) return formatReference(place);

    const numbers = numbersOf(place);
    if (before.verseStart === undefined) return `${citation}, ${numbers}`;
    const { chapter, endChapter = chapter } = before;
    return place.chapter === endChapter
      ? `${citation}, ${numbers.slice(`${endChapter}:`.length)}`
      : `${citation}; ${numbers}`;
  }, '');
}
