/*
 * Finds Bible references in typed speech. The speech is lowered and split into words, and each
 * word is tried as the start of a book's name. Where one matches, a `NumberReader` takes chapter,
 * verse and perhaps a last verse from the words after it. A name without both chapter and verse
 * yields nothing.
 */
import { BIBLE_BOOKS } from '@shared/bible/books';
import { formatReference } from '@shared/bible/passage';

interface SpokenReference {
  book: string;
  chapter: number;
  verseStart: number;
  verseEnd: number | null;
  /** As it is written. */
  displayText: string;
}

const SMALL_NUMBERS =
  'zero one two three four five six seven eight nine ten eleven twelve thirteen fourteen fifteen sixteen seventeen eighteen nineteen'.split(
    ' ',
  );
const TENS = 'twenty thirty forty fifty sixty seventy eighty ninety'.split(' ');
const ORDINALS: Record<string, string> = { first: '1', second: '2', third: '3' };
const RANGE_WORDS = ['to', 'through'];
const FILLERS = ['chapter', 'verse', 'verses', 'and'];

/**
 * The longest names come first, since `find` takes the first match: a name of several words must
 * be tried before a shorter one that begins alike.
 */
const BOOK_WORDS = BIBLE_BOOKS.map(({ name }) => ({ book: name, words: name.toLowerCase().split(' ') }))
  .concat({ book: 'Psalms', words: ['psalm'] })
  .sort((a, b) => b.words.length - a.words.length);

/** The verses that are named in typed speech, such as "John three sixteen" or "Psalm 23, verses 1 to 3". */
export function findSpokenReferences(speech: string): SpokenReference[] {
  const words = speech
    .toLowerCase()
    .replace(/(\d)\s*[-–]\s*(\d)/g, '$1 to $2')
    .split(/[^a-z0-9]+/)
    .filter(Boolean);

  return words.flatMap((_word, start) => {
    // An ordinal counts only as the first word, so "first" can open a name that is written with 1,
    // while later words stay as they were.
    const rest = words.slice(start).map((word, index) => (index === 0 ? (ORDINALS[word] ?? word) : word));
    const named = BOOK_WORDS.find((book) => book.words.every((word, index) => rest[index] === word));
    return named ? (readPlace(named.book, rest.slice(named.words.length)) ?? []) : [];
  });
}

function readPlace(book: string, words: string[]): SpokenReference | null {
  const numbers = new NumberReader(words);
  const chapter = numbers.next();
  const verseStart = chapter && numbers.next();
  if (!chapter || !verseStart) return null;

  const verseEnd = numbers.skip(RANGE_WORDS) ? numbers.next() : null;
  const displayText = formatReference({ book, chapter, verseStart, verseEnd: verseEnd ?? undefined });
  return { book, chapter, verseStart, verseEnd, displayText };
}

class NumberReader {
  /**
   * Reading uses up the list, so the array must be the reader's own; `readPlace` is given a fresh
   * slice.
   */
  constructor(private readonly words: string[]) {}

  /** "Twenty three" is one number, and "three sixteen" are two. */
  next(): number | null {
    this.skip(FILLERS);
    const [word = ''] = this.words;
    if (/^\d+$/.test(word)) return Number(this.words.shift());

    const hundreds = this.words[1] === 'hundred' && word === 'one' ? 100 : 0;
    if (hundreds) this.words.splice(0, 2);
    const tens = this.take(TENS, (index) => (index + 2) * 10);
    // After a tens word only zero to nine may follow: "twenty three" gives 20 + 3 = 23, but
    // "twenty sixteen" gives 20 and leaves sixteen for the next call.
    const ones = this.take(tens ? SMALL_NUMBERS.slice(0, 10) : SMALL_NUMBERS, (index) => index);
    // "One hundred nineteen" gives 100 + 0 + 19 = 119. A sum of 0 becomes null, which callers take
    // as no number.
    return hundreds + tens + ones || null;
  }

  skip(words: string[]): boolean {
    const found = words.includes(this.words[0] ?? '');
    if (found) this.words.shift();
    return found;
  }

  private take(names: string[], value: (index: number) => number): number {
    const index = names.indexOf(this.words[0] ?? '');
    if (index === -1) return 0;
    this.words.shift();
    return value(index);
  }
}
