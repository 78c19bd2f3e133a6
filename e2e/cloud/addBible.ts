/*
 * Writes a Bible of one verse, John 3:16, into the app's data folder as an SQLite file named after
 * its code.
 */
import { mkdirSync } from 'node:fs';
import { join } from 'node:path';
import Database from 'better-sqlite3';
import type { App } from '../harness/App';

/** A translation of one verse, which nobody has declared free. */
export function addBible({ dataFolder }: App, code: string, text: string): void {
  const folder = join(dataFolder, 'data', 'bibles');
  mkdirSync(folder, { recursive: true });

  const db = new Database(join(folder, `${code}.sqlite`));
  db.exec(`
    CREATE TABLE verses (
      id INTEGER PRIMARY KEY, book TEXT NOT NULL, chapter INTEGER NOT NULL, verse INTEGER NOT NULL, text TEXT NOT NULL,
      UNIQUE (book, chapter, verse)
    );
    CREATE VIRTUAL TABLE verses_fts USING fts5 (text, content = 'verses', content_rowid = 'id');
  `);
  db.prepare("INSERT INTO verses (book, chapter, verse, text) VALUES ('John', 3, 16, ?)").run(text);
  // The search index takes its content from `verses` but doesn't follow inserts there, so without
  // this rebuild a search would not find the verse.
  db.exec("INSERT INTO verses_fts (verses_fts) VALUES ('rebuild')");
  db.close();
}
