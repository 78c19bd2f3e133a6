/*
 * Exercises the library table, its trash and the opening of its file against real SQLite files in
 * temporary folders. Most tests start from openTable or from withEveryState, which leaves one row
 * in each trash state, and then compare what the table lists with what the trash reports. Corrupt
 * rows and failed writes are provoked by raw SQL on the same connection.
 */
import { mkdirSync, rmSync } from 'node:fs';
import { tempFolder } from '@backend/testing/tempFolder';
import { RETENTION_MS } from '@shared/config/recentlyDeletedRetention';
import { describe, expect, it, onTestFinished } from 'vitest';
import { LibraryTable } from './LibraryTable';
import { libraryDatabasePath, openLibraryDatabase, runLibraryMigrationOnce } from './libraryDatabase';
import { type LibraryRecord, rewriteRecordsInTable } from './libraryRecords';

const record = (id: string, updatedAt: number | string = 1): LibraryRecord => ({
  id,
  title: id,
  metadata: { updatedAt },
});
const idsOf = (records: { id: string }[]) => records.map(({ id }) => id);

/**
 * Each call without a path gets a folder of its own. Passing the path of an earlier table opens a
 * second connection to the same file.
 */
function openTable(path = libraryDatabasePath(tempFolder())) {
  const db = openLibraryDatabase(path);
  onTestFinished(() => void db.close());
  return { db, path, table: new LibraryTable(db, 'songs') };
}

/** One row in each state, named after it. */
function withEveryState() {
  const opened = openTable();
  opened.table.bulkUpsert(['live', 'staged', 'deleted'].map((id) => record(id)));
  // The order matters: graduate accepts only staged rows, so 'deleted' has to be staged first.
  opened.table.trash.stage(['staged', 'deleted']);
  opened.table.trash.graduate(['deleted']);
  return opened;
}

describe('records', () => {
  it('lists the newest first and reads past a corrupt row', () => {
    const { db, table } = openTable();
    // The ISO string is parsed to epoch milliseconds, far above 5, so 'new' sorts before 'old'.
    table.bulkUpsert([record('old', 5), record('new', '2026-01-02T03:04:05.000Z'), record('broken')]);
    db.exec("UPDATE songs SET data = '{' WHERE id = 'broken'");

    expect(idsOf(table.getAll())).toEqual(['new', 'old']);
    expect(table.getById('broken')).toBeNull();
    expect(table.readEveryRecord()).toMatchObject({ rowCount: 3, corruptRows: 1 });
  });

  it('writes a batch whole or not at all', () => {
    const { db, table } = openTable();
    db.exec(
      "CREATE TRIGGER refuse BEFORE INSERT ON songs WHEN NEW.id = 'b' BEGIN SELECT RAISE(ABORT, 'full'); END",
    );

    // The insert of 'a' succeeds before the trigger refuses 'b', so a count of 0 shows that 'a'
    // was rolled back.
    expect(() => table.bulkUpsert([record('a'), record('b')])).toThrow('full');
    expect(table.count()).toBe(0);
  });

  it('never revives a deleted row by writing or rewriting it', () => {
    const { db, table } = withEveryState();
    table.upsert(record('deleted', 99));

    // The count is 3 because the rewrite also covers the staged and deleted rows, though only the
    // live one is listed afterwards.
    expect(
      rewriteRecordsInTable<LibraryRecord>(db, 'songs', undefined, (song) => ({ ...song, title: 'x' })),
    ).toBe(3);
    expect(table.getAll()).toMatchObject([{ id: 'live', title: 'x' }]);
  });
});

describe('trash', () => {
  // The last column gives the states of live, staged and deleted after the move. A row already in
  // the target state counts as ok, except for stage, so unstage reports 'live' as well as
  // 'staged'.
  it.each([
    ['stage', ['live'], ['staged', 'staged', 'deleted']],
    ['unstage', ['live', 'staged'], ['live', 'live', 'deleted']],
    ['graduate', ['staged', 'deleted'], ['live', 'deleted', 'deleted']],
    ['restore', ['live', 'deleted'], ['live', 'staged', 'live']],
    ['purge', ['deleted', 'absent'], ['live', 'staged', null]],
  ] as const)('%s moves only the rows in the right state', (transition, ok, states) => {
    const { trash } = withEveryState().table;

    const result = trash[transition](['live', 'staged', 'deleted', 'absent', 7]);

    expect(result.ok).toEqual(ok);
    expect(result.failed).toHaveLength(5 - ok.length);
    expect(result.failed.at(-1)).toEqual({ id: '7', error: 'Invalid id' });
    expect(['live', 'staged', 'deleted'].map((id) => trash.stateOf(id))).toEqual(states);
  });

  it('brings back a delete that was interrupted inside its undo window', () => {
    // The table constructor restores staged rows, so opening the file again stands in for a
    // restart.
    const { path } = withEveryState();
    expect(idsOf(openTable(path).table.getAll()).sort()).toEqual(['live', 'staged']);
  });

  it('keeps a row for exactly the retention time', () => {
    const { trash } = withEveryState().table;
    const deadline = (trash.listDeleted()[0]?.deletedAt ?? 0) + RETENTION_MS;

    // The comparison is strict: at the deadline itself the row stays, and one millisecond later it
    // goes.
    expect([trash.purgeExpired(deadline), trash.purgeExpired(deadline + 1)]).toEqual([0, 1]);
    expect(trash.stateOf('staged')).toBe('staged');
  });
});

describe('the library file', () => {
  it('retries a failed migration and never repeats a finished one', () => {
    const { db, table } = openTable();
    const failing = () => {
      table.upsert(record('half done'));
      throw new Error('stopped');
    };

    expect(() => runLibraryMigrationOnce(db, 'key', failing)).toThrow('stopped');
    expect(table.count()).toBe(0);
    expect(runLibraryMigrationOnce(db, 'key', () => {})).toBe(true);
    // Passing the throwing migration shows that it isn't called again, since a call would throw
    // instead of returning false.
    expect(runLibraryMigrationOnce(db, 'key', failing)).toBe(false);
  });

  it('stays closed for the whole run once its first open has failed', () => {
    const path = libraryDatabasePath(tempFolder());
    // A folder in the file's place makes the open fail. Once it is removed, only the remembered
    // error can cause the second throw.
    mkdirSync(path);
    expect(() => openLibraryDatabase(path)).toThrow();

    rmSync(path, { recursive: true });
    expect(() => openLibraryDatabase(path)).toThrow();
  });
});
