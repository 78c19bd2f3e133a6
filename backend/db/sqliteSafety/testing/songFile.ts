/*
 * Builds a throwaway songs database for tests. Each edit opens a connection, creates the table if
 * needed, runs the work and closes again, so nothing holds the file between calls; until the first
 * edit there is no database file at all.
 */
import { readdirSync } from 'node:fs';
import { join } from 'node:path';
import { tempFolder } from '@backend/testing/tempFolder';
import { type Connection, openWalConnection, withCopy } from '../connection';
import { writeRotatedBackup } from '../rotatedBackup';
import { sqliteFilesFor } from '../sqliteFiles';

export function titlesIn(source: Connection | string): unknown[] {
  if (typeof source === 'string') return withCopy(source, 'write', titlesIn);
  return source.prepare('SELECT title FROM songs ORDER BY rowid').pluck().all();
}

/** A small real database in a folder of its own. */
export function songFile() {
  const files = sqliteFilesFor(join(tempFolder(), 'library.db'));

  const edit = (work: (db: Connection) => void) => {
    const db = openWalConnection(files.db);
    // The unique index gives tests a structure to damage apart from the table.
    db.exec(
      'CREATE TABLE IF NOT EXISTS songs (title TEXT); CREATE UNIQUE INDEX IF NOT EXISTS by_title ON songs (title)',
    );
    work(db);
    db.close();
  };

  return {
    files,
    edit,
    add: (title: string) => edit((db) => db.prepare('INSERT INTO songs VALUES (?)').run(title)),
    backUp: () => edit((db) => writeRotatedBackup(db, files)),
    namesWith: (part: string) => readdirSync(files.dir).filter((name) => name.includes(part)),
  };
}
