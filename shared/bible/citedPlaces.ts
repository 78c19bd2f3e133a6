import type { BibleBook } from './books';
import type { PassageAddress } from './passage';

export type Place = Omit<PassageAddress, 'book'>;

/** What stands between two numbers of a citation. The last one is a comma with a blank behind it. */
type Mark = '-' | ':' | ' ' | '.' | ';' | '&' | ',' | ', ';

interface CitedNumber {
  value: number;
  /** Behind the number; nothing behind the last one. */
  mark?: Mark;
}

/** A number, with the "a" of half a verse, and the marks behind it. */
const NUMBER = /(\d+)(?:[a-c](?![a-z]))?([\s:.,;&-]*)/gy;
const LARGEST_NUMBER = 999;

/** "." and "," part a chapter from its verse in some countries, and verses from each other in others. */
const DOUBTFUL_SIGNS: readonly (Mark | undefined)[] = ['.', ',', ' '];

function markIn(text: string): Mark {
  if (text.includes('-')) return '-';
  if (text.includes(':')) return ':';
  const [sign] = text.replace(/\s/g, '');
  if (sign === ',') return /\s/.test(text) ? ', ' : ',';
  return sign === '.' || sign === ';' || sign === '&' ? sign : ' ';
}

function readNumbers(text: string): CitedNumber[] | null {
  const matches = [...text.matchAll(NUMBER)];
  if (matches.map(([match]) => match).join('') !== text) return null;

  const numbers = matches.map(([, digits, marks = ''], index) => ({
    value: Number(digits),
    mark: index < matches.length - 1 ? markIn(marks) : undefined,
  }));
  return numbers.some(({ value }) => value === 0 || value > LARGEST_NUMBER) ? null : numbers;
}

/** Whether a citation that begins with these numbers begins with a chapter and its verse. */
function beginsWithVerse([first, second]: CitedNumber[]): boolean {
  if (!first || !second || first.mark === '-' || first.mark === '&') return false;
  // "Psalm 23, 24" are two psalms, but "Matthew 5, 1-12" is one passage.
  return first.mark !== ', ' || (second.mark === '-' && second.value <= first.value);
}

/**
 * Reads the numbers behind a book's name: "3:16-18, 20; 4:2" are three places. Null where they make no sense.
 */
export function readPlaces(text: string, book: BibleBook): Place[] | null {
  const numbers = readNumbers(text);
  if (!numbers?.[0]) return null;

  // A book of one chapter is cited by verse alone: "Jude 24". Only "Jude 1" means its chapter.
  const [first] = numbers;
  const namesChapter = first.value === 1 && (numbers.length === 1 || beginsWithVerse(numbers));
  if (book.chapters === 1 && !namesChapter) numbers.unshift({ value: 1, mark: ':' });

  const places: Place[] = [];
  const sign = numbers[0]?.mark;
  let listMark: Mark | undefined;

  while (numbers.length > 0) {
    // Numbers with nothing but a blank between them are no list.
    if (listMark === ' ' || listMark === ':') return null;
    const { place, length } = readPlace(numbers, { book, sign, listMark, before: places.at(-1) });
    places.push(place);
    listMark = numbers[length - 1]?.mark;
    numbers.splice(0, length);
  }
  return places;
}

interface Context {
  book: BibleBook;
  /** What parts the first chapter of the citation from its verse. */
  sign: Mark | undefined;
  /** What parts this place from the one before. */
  listMark: Mark | undefined;
  before: Place | undefined;
}

/** The place with which these numbers begin, and how many of them it takes. */
function readPlace(
  numbers: CitedNumber[],
  { book, sign, listMark, before }: Context,
): { place: Place; length: number } {
  const isSign = (mark: Mark | undefined) => mark === ':' || (mark === sign && DOUBTFUL_SIGNS.includes(mark));
  const [first = { value: 0 }, second] = numbers;
  const hasVerse = before
    ? second !== undefined && isSign(first.mark) && first.mark !== listMark
    : beginsWithVerse(numbers);
  const isVerseAlone = !hasVerse && before?.verseStart !== undefined;

  const chapter = isVerseAlone ? (before.endChapter ?? before.chapter) : first.value;
  const verseStart = hasVerse ? second?.value : isVerseAlone ? first.value : undefined;
  const length = hasVerse ? 2 : 1;
  const last = numbers[length - 1];
  const [end, endVerse] = numbers.slice(length);
  if (!end) return { place: { chapter, verseStart }, length };

  // "3 16 18"
  const isBareRange = hasVerse && !before && !endVerse && (last?.mark === ' ' || last?.mark === ':');
  if (last?.mark !== '-' && !isBareRange) return { place: { chapter, verseStart }, length };

  const latestChapter = sign === ',' ? chapter + 1 : book.chapters;
  const isLaterChapter =
    end.mark === ':' || (isSign(end.mark) && end.value > chapter && end.value <= latestChapter);
  if (endVerse && isLaterChapter) {
    const endChapter = end.value === chapter ? undefined : end.value;
    return {
      place: { chapter, verseStart: verseStart ?? 1, verseEnd: endVerse.value, endChapter },
      length: length + 2,
    };
  }
  if (verseStart !== undefined)
    return { place: { chapter, verseStart, verseEnd: end.value }, length: length + 1 };
  return {
    place: { chapter, endChapter: end.value === chapter ? undefined : end.value },
    length: length + 1,
  };
}

export function runsBackwards({ chapter, verseStart = 1, verseEnd, endChapter }: Place): boolean {
  return endChapter === undefined ? verseEnd !== undefined && verseEnd < verseStart : endChapter < chapter;
}
