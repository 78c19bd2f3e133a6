import { hasTable } from '@backend/db/sqliteSafety/connection';
import type { PassageAddress } from '@shared/bible/passage';
import type { BibleVerse, BibleVersion } from '@shared/bible/translation';
import Database from 'better-sqlite3';

const ROMAN_NUMERALS = ['I', 'II', 'III'];

/** More words than any verse has: the rest of a longer query could not change the answer. */
const MAX_SEARCH_WORDS = 100;

type VerseRow = Omit<BibleVerse, 'translation'>;

/** One translation, read-only. docs/bible-files.md describes the form of the file. */
export class BibleFile {
  readonly version: BibleVersion;
  private readonly db: Database.Database;
  private readonly statements: ReturnType<typeof prepareStatements>;

  /** Throws when the file is not a Bible. */
  constructor(path: string, code: string) {
    this.db = new Database(path, { readonly: true, fileMustExist: true });
    try {
      this.statements = prepareStatements(this.db);
      this.version = { code, name: this.metadata('name') ?? code, copyright: this.metadata('copyright') };
    } catch (error) {
      this.db.close();
      throw error;
    }
  }

  /** The verses that exist within the address, in order. */
  passage({ book, chapter, verseStart, verseEnd, endChapter }: PassageAddress): BibleVerse[] {
    const toEndOfChapter = verseStart === undefined || endChapter !== undefined;
    const lastVerse = verseEnd ?? (toEndOfChapter ? Number.MAX_SAFE_INTEGER : verseStart);
    const name = withArabicNumeral(book);

    const rows = this.statements.passage.all(
      name,
      withRomanNumeral(name),
      chapter,
      verseStart ?? 1,
      endChapter ?? chapter,
      lastVerse,
    );
    return rows.map((row) => this.toVerse(row));
  }

  /** Verses holding the words as a phrase come first, then those that merely hold them all. */
  search(query: string, limit: number): BibleVerse[] {
    // Only letters and digits survive, in quotes, so nothing typed is ever read as an FTS operator.
    const words = (query.match(/[\p{L}\p{M}\p{N}]+/gu) ?? []).slice(0, MAX_SEARCH_WORDS);
    if (words.length === 0) return [];

    const spellings = [words, words.map(withOur), words.map(withOr)];
    const phrase = anyOf(
      spellings.map((spelling) => spelling.join(' ')),
      '*',
    );
    const rows = this.statements.search.all(phrase, limit);

    if (rows.length < limit && words.length > 1) {
      const everyWord = words.map((_, index) =>
        anyOf(
          spellings.map((spelling) => spelling[index] ?? ''),
          index === words.length - 1 ? '*' : '',
        ),
      );
      rows.push(
        ...this.statements.search.all(`(${everyWord.join(' AND ')}) NOT ${phrase}`, limit - rows.length),
      );
    }
    return rows.map((row) => this.toVerse(row));
  }

  close(): void {
    this.db.close();
  }

  private toVerse(row: VerseRow): BibleVerse {
    return { ...row, book: withArabicNumeral(row.book), translation: this.version.code };
  }

  private metadata(key: string): string | undefined {
    if (!hasTable(this.db, 'metadata')) return undefined;
    return (
      this.db.prepare<[string], { value: string }>('SELECT value FROM metadata WHERE key = ?').get(key)
        ?.value || undefined
    );
  }
}

/** "savior" and "saviour", but not "for" and "four". What is no word in either spelling finds nothing. */
const withOur = (word: string) => word.replace(/(?<=..)(?<!o)or(?=(s|ed|ing|er|ers|able|less)?$)/i, 'our');
const withOr = (word: string) => word.replace(/(?<=..)our(?=(s|ed|ing|er|ers|able|less)?$)/i, 'or');

function anyOf(phrases: string[], ending: '*' | ''): string {
  return `(${[...new Set(phrases)].map((phrase) => `"${phrase}"${ending}`).join(' OR ')})`;
}

function prepareStatements(db: Database.Database) {
  return {
    passage: db.prepare<unknown[], VerseRow>(`
      SELECT book, chapter, verse, text FROM verses
      WHERE book IN (?, ?) AND (chapter, verse) BETWEEN (?, ?) AND (?, ?)
      ORDER BY chapter, verse
    `),
    search: db.prepare<[string, number], VerseRow>(`
      SELECT book, chapter, verse, text
      FROM (SELECT rowid, rank FROM verses_fts WHERE verses_fts MATCH ? ORDER BY rank LIMIT ?) AS hit
      JOIN verses ON verses.id = hit.rowid
      ORDER BY hit.rank, verses.id
    `),
  };
}

function withArabicNumeral(book: string): string {
  return book.replace(/^I{1,3}(?= )/, (numeral) => String(numeral.length));
}

function withRomanNumeral(book: string): string {
  return book.replace(/^[123](?= )/, (digit) => ROMAN_NUMERALS[Number(digit) - 1] ?? digit);
}
