/*
 * Writes a translation into a SQLite file: its metadata as key and value rows, its verses, and a
 * full-text index over them. Tables and rows are written in one transaction, so an error, such as
 * the same verse given twice, leaves no half-filled tables.
 */
import type { BibleVerse, BibleVersion } from '@shared/bible/translation';
import Database from 'better-sqlite3';

const SCHEMA = `
  CREATE TABLE metadata (key TEXT PRIMARY KEY, value TEXT);
  CREATE TABLE verses (
    id INTEGER PRIMARY KEY,
    book TEXT NOT NULL,
    chapter INTEGER NOT NULL,
    verse INTEGER NOT NULL,
    text TEXT NOT NULL,
    UNIQUE (book, chapter, verse)
  );
  CREATE VIRTUAL TABLE verses_fts USING fts5 (text, content = 'verses', content_rowid = 'id');
`;

/** Makes a new translation file in the form that `BibleFile` reads. */
export function writeBibleFile(
  path: string,
  metadata: Omit<BibleVersion, 'code'>,
  verses: Iterable<Omit<BibleVerse, 'translation'>>,
): void {
  const db = new Database(path);
  try {
    db.transaction(() => {
      db.exec(SCHEMA);

      const insertMetadata = db.prepare('INSERT INTO metadata VALUES (?, ?)');
      for (const entry of Object.entries(metadata)) insertMetadata.run(entry);

      const insertVerse = db.prepare(
        'INSERT INTO verses (book, chapter, verse, text) VALUES (@book, @chapter, @verse, @text)',
      );
      for (const verse of verses) insertVerse.run(verse);

      // The index keeps no text of its own and nothing fills it during the inserts, so it is built
      // here from `verses`, once they are all in.
      db.exec("INSERT INTO verses_fts (verses_fts) VALUES ('rebuild'), ('optimize')");
    })();
    // SQLite refuses VACUUM inside a transaction.
    db.exec('VACUUM');
  } finally {
    db.close();
  }
}
