/*
 * Checks that reading another program's database refuses SQL stored in that file, and that a
 * failed cleanup does not lose the rows. Each test writes a small real database to a temporary
 * folder and reads it back through the function under test.
 */
import fs from 'node:fs/promises';
import { syncBuiltinESMExports } from 'node:module';
import { join } from 'node:path';
import { tempFolder } from '@backend/testing/tempFolder';
import Database from 'better-sqlite3';
import { expect, it, onTestFinished, vi } from 'vitest';
import { readForeignDatabase } from './foreignDatabase';

const SONGS = "CREATE TABLE songs (title TEXT); INSERT INTO songs VALUES ('Amazing Grace');";

function readFrom(schema: string, sql: string) {
  const path = join(tempFolder(), 'songs.sqlite');
  new Database(path).exec(schema).close();
  return readForeignDatabase(path, 0, (query) => query(sql));
}

// Each of these ends. A hostile file's would not, or would take all the memory there is.
const COUNTING = 'WITH RECURSIVE n(i) AS (SELECT 1 UNION SELECT i + 1 FROM n WHERE i < 9) SELECT i FROM n';

// The first view is called Songs but queried as songs, since SQLite ignores case in names. The
// joined view shows that tables after JOIN are checked as well as those after FROM.
it.each([
  ['a view', `CREATE VIEW Songs AS ${COUNTING}`, 'SELECT * FROM songs'],
  ['a joined view', `${SONGS} CREATE VIEW authors AS ${COUNTING}`, 'SELECT * FROM songs JOIN authors'],
  ['a computed column', `${SONGS} ALTER TABLE songs ADD lyrics AS (zeroblob(9))`, 'SELECT * FROM songs'],
  [
    'a virtual table',
    `CREATE VIEW v AS SELECT i AS rowid, i FROM (${COUNTING}); CREATE VIRTUAL TABLE songs USING fts5(i, content=v)`,
    'SELECT * FROM songs',
  ],
])("does not run the file's own SQL through %s", async (_name, schema, sql) => {
  await expect(readFrom(schema, sql)).rejects.toThrow('not a plain table');
});

it('reads the tables of a file that has other views', async () => {
  const rows = await readFrom(`${SONGS} CREATE VIEW recent AS SELECT * FROM songs`, 'SELECT * FROM songs');
  expect(rows).toEqual([{ title: 'Amazing Grace' }]);
});

it('keeps what it has read when the temporary copy cannot be deleted', async () => {
  // The sync copies the mocked rm to the module's named exports; without it, code that imported rm
  // by name would still call the real one.
  const remove = vi.spyOn(fs, 'rm').mockRejectedValue(new Error('held by a virus scanner'));
  syncBuiltinESMExports();
  onTestFinished(() => {
    remove.mockRestore();
    syncBuiltinESMExports();
  });

  // WAL mode is what makes the reader work on a temporary copy; otherwise there would be no folder
  // to delete.
  const rows = await readFrom(`PRAGMA journal_mode = WAL; ${SONGS}`, 'SELECT * FROM songs');

  expect(remove).toHaveBeenCalled();
  expect(rows).toEqual([{ title: 'Amazing Grace' }]);
});
