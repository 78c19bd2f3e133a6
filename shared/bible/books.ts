/**
 * Lists the 66 books with their chapter counts and short forms, Old Testament first, as the one
 * catalogue that names are resolved against. The resolver turns each name into a number and bare
 * letters, then compares typed text with those letters and with the aliases. The chapter count
 * also steers the reading of numbers: a count of 1 makes "Jude 24" a verse of chapter 1.
 */
export interface BibleBook {
  name: string;
  chapters: number;
  /** Customary short forms and other names, without the book's number. The start of a name needs no entry. */
  aliases: readonly string[];
}

/**
 * Aliases must be lower case without blanks, dots or apostrophes, because typed names are reduced
 * to that form before the comparison: "Song of Songs" arrives as "songofsongs".
 */
function book(name: string, chapters: number, ...aliases: string[]): BibleBook {
  return { name, chapters, aliases };
}

/**
 * Suggestions for a shared beginning keep this order and stop at five, so "Jo" gives Joshua, Job,
 * Joel, Jonah and, just in time, John.
 */
export const OLD_TESTAMENT: readonly BibleBook[] = [
  book('Genesis', 50, 'gn', 'ge'),
  book('Exodus', 40, 'ex', 'exod'),
  book('Leviticus', 27, 'lv', 'le'),
  book('Numbers', 36, 'nm', 'nb', 'nu'),
  book('Deuteronomy', 34, 'dt', 'de'),
  book('Joshua', 24, 'jsh'),
  book('Judges', 21, 'jdg', 'jdgs', 'jg'),
  book('Ruth', 4, 'rth', 'ru'),
  book('1 Samuel', 31, 'sm', 'sa'),
  book('2 Samuel', 24, 'sm', 'sa'),
  book('1 Kings', 22, 'kgs', 'ki'),
  book('2 Kings', 25, 'kgs', 'ki'),
  book('1 Chronicles', 29, 'ch', 'chr'),
  book('2 Chronicles', 36, 'ch', 'chr'),
  book('Ezra', 10),
  book('Nehemiah', 13, 'ne'),
  book('Esther', 10, 'es'),
  book('Job', 42, 'jb'),
  book('Psalms', 150, 'ps', 'psalm', 'pss', 'psm'),
  book('Proverbs', 31, 'pr', 'prv'),
  book('Ecclesiastes', 12, 'ec', 'qoheleth'),
  book('Song of Solomon', 8, 'song', 'sos', 'songofsongs', 'solomonssong', 'canticles'),
  book('Isaiah', 66, 'is'),
  book('Jeremiah', 52, 'jr'),
  book('Lamentations', 5, 'la'),
  book('Ezekiel', 48, 'ezk'),
  book('Daniel', 12, 'dn', 'da'),
  book('Hosea', 14, 'ho'),
  book('Joel', 3, 'jl'),
  book('Amos', 9, 'am'),
  book('Obadiah', 1, 'ob'),
  book('Jonah', 4, 'jnh'),
  book('Micah', 7, 'mc'),
  book('Nahum', 3, 'na'),
  book('Habakkuk', 3, 'hb'),
  book('Zephaniah', 3, 'zp'),
  book('Haggai', 2, 'hg'),
  book('Zechariah', 14, 'zc'),
  book('Malachi', 4, 'ml'),
];

/**
 * An alias wins over a shared beginning: "phil" also starts Philemon, yet means Philippians. Books
 * may share "jn" because their numbers differ.
 */
export const NEW_TESTAMENT: readonly BibleBook[] = [
  book('Matthew', 28, 'mt'),
  book('Mark', 16, 'mk', 'mrk'),
  book('Luke', 24, 'lk', 'lu'),
  book('John', 21, 'jn', 'jhn'),
  book('Acts', 28, 'ac'),
  book('Romans', 16, 'rm', 'ro'),
  book('1 Corinthians', 16, 'co'),
  book('2 Corinthians', 13, 'co'),
  book('Galatians', 6, 'ga'),
  book('Ephesians', 6),
  book('Philippians', 4, 'phil', 'php'),
  book('Colossians', 4),
  book('1 Thessalonians', 5, 'th'),
  book('2 Thessalonians', 3, 'th'),
  book('1 Timothy', 6, 'tm', 'ti'),
  book('2 Timothy', 4, 'tm', 'ti'),
  book('Titus', 3),
  book('Philemon', 1, 'phlm', 'phm'),
  book('Hebrews', 13),
  book('James', 5, 'jas', 'jm'),
  book('1 Peter', 5, 'pt', 'pe'),
  book('2 Peter', 3, 'pt', 'pe'),
  book('1 John', 5, 'jn', 'jhn'),
  book('2 John', 1, 'jn', 'jhn'),
  book('3 John', 1, 'jn', 'jhn'),
  book('Jude', 1),
  book('Revelation', 22, 'rv', 're', 'revelations', 'apocalypse'),
];

export const BIBLE_BOOKS: readonly BibleBook[] = [...OLD_TESTAMENT, ...NEW_TESTAMENT];

/**
 * Matches the full catalogue name, letter case included: "Psalm" finds nothing.
 */
export function bookNamed(name: string): BibleBook | undefined {
  return BIBLE_BOOKS.find((candidate) => candidate.name === name);
}
