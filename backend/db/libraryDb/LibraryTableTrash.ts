/*
 * Keeps the delete state of library rows in two nullable columns, staged_at and deleted_at, and
 * moves rows between the states. ensureTrashColumns has to run before a LibraryTableTrash is
 * built, because the constructor prepares statements that name those columns. The moves by id
 * share runBatch, which runs one guarded statement per id and sorts the ids into ok and failed.
 * The bulk operations and the queries run their prepared statements directly.
 */
import { createLogger } from '@backend/utils/logger';
import { expiryCutoff } from '@shared/config/recentlyDeletedRetention';
import { emptyResult, type RecentlyDeletedEntry, type TrashResult } from '@shared/trash/trashTypes';
import type { Statement } from 'better-sqlite3';
import type { Connection } from '../sqliteSafety/connection';
import type { LibraryTableName } from './libraryRecords';

const logger = createLogger('LibraryTableTrash');

const KIND_OF_TABLE = { songs: 'song', slides: 'slide' } as const;

type RowState = 'live' | 'staged' | 'deleted';

export function ensureTrashColumns(db: Connection, table: LibraryTableName): void {
  const columns = db.prepare('SELECT name FROM pragma_table_info(?)').pluck().all(table);

  for (const column of ['staged_at', 'deleted_at']) {
    // SQLite's ADD COLUMN fails on a column that exists, hence the check. Rows from before the
    // change get NULL in both columns and so count as live.
    if (!columns.includes(column)) db.exec(`ALTER TABLE ${table} ADD COLUMN ${column} INTEGER`);
    // The index is partial: it holds only the rows in that state, so live rows add nothing to it.
    db.exec(
      `CREATE INDEX IF NOT EXISTS idx_${table}_${column} ON ${table} (${column}) WHERE ${column} IS NOT NULL`,
    );
  }
}

/**
 * Live, staged (inside the undo window) and Recently Deleted, for the rows of one table. Every move is one
 * statement on one row, so an interruption always leaves a row in exactly one state.
 */
export class LibraryTableTrash {
  private readonly statements: ReturnType<typeof prepareStatements>;

  constructor(
    private readonly db: Connection,
    private readonly table: LibraryTableName,
  ) {
    this.statements = prepareStatements(db, table);
  }

  /**
   * No alreadyThere is given, so staging a staged row fails and its first staged_at stays.
   */
  stage(ids: readonly unknown[], now = Date.now()): TrashResult {
    return this.runBatch(ids, this.statements.stage, { now });
  }

  unstage(ids: readonly unknown[]): TrashResult {
    return this.runBatch(ids, this.statements.unstage, { alreadyThere: 'live' });
  }

  /**
   * A live row can't skip the undo window: it has to be staged first, or it is reported as failed.
   */
  graduate(ids: readonly unknown[], now = Date.now()): TrashResult {
    return this.runBatch(ids, this.statements.graduate, { now, alreadyThere: 'deleted' });
  }

  restore(ids: readonly unknown[]): TrashResult {
    return this.runBatch(ids, this.statements.restore, { alreadyThere: 'live' });
  }

  /**
   * An id without a row counts as purged, while a live or staged row is left alone and reported as
   * failed.
   */
  purge(ids: readonly unknown[]): TrashResult {
    return this.runBatch(ids, this.statements.purge, { alreadyThere: null });
  }

  emptyAll(): number {
    return this.statements.empty.run().changes;
  }

  listDeleted(): RecentlyDeletedEntry[] {
    return this.statements.list.all().map((row) => ({ kind: KIND_OF_TABLE[this.table], ...row }));
  }

  countDeleted(): number {
    return this.statements.totals.get()?.count ?? 0;
  }

  /**
   * SUM over no rows gives NULL, which becomes 0 here.
   */
  usageBytes(): number {
    return this.statements.totals.get()?.bytes ?? 0;
  }

  /**
   * Takes no account of when a row was staged, so running it while an undo window is open would
   * cancel that delete too.
   */
  restoreAllStaged(): number {
    return this.statements.unstageAll.run().changes;
  }

  /**
   * Live and staged rows have a NULL deleted_at, which never compares as less than the cutoff, so
   * they can't expire.
   */
  purgeExpired(now = Date.now()): number {
    return this.statements.purgeBefore.run(expiryCutoff(now)).changes;
  }

  stateOf(id: string): RowState | null {
    return this.statements.state.get(id)?.state ?? null;
  }

  /** `alreadyThere` is the state in which an unchanged row still counts as done; null stands for no row. */
  private runBatch(
    ids: readonly unknown[],
    statement: Statement,
    { now, alreadyThere }: { now?: number; alreadyThere?: RowState | null },
  ): TrashResult {
    const result = emptyResult();

    // A refused id is recorded, not thrown, so the other moves still commit. An error from SQLite
    // itself rolls back the whole batch.
    this.db.transaction(() => {
      for (const id of ids) {
        if (typeof id !== 'string' || id === '') {
          result.failed.push({ id: String(id), error: 'Invalid id' });
        } else if (statement.run({ id, now }).changes > 0 || this.stateOf(id) === alreadyThere) {
          // Either the statement changed the row or it already was where it should be: unstage on
          // a live row changes nothing and still lands here.
          result.ok.push(id);
        } else {
          result.failed.push({ id, error: 'Record not in the expected state' });
        }
      }
    })();

    if (result.failed.length > 0) {
      logger.error('Library trash transition failed', {
        table: this.table,
        count: result.failed.length,
        total: ids.length,
      });
    }
    return result;
  }
}

function prepareStatements(db: Connection, table: LibraryTableName) {
  // The state test sits in the WHERE clause, so check and change are one step, and a row in the
  // wrong state shows up as zero changes.
  const move = (change: string, from: string) =>
    db.prepare(`UPDATE ${table} SET ${change} WHERE id = @id AND ${from}`);

  // Each move leaves at most one of the two columns set. Graduate therefore clears staged_at as it
  // sets deleted_at; otherwise the row would match unstage as well.
  return {
    stage: move('staged_at = @now', 'staged_at IS NULL AND deleted_at IS NULL'),
    unstage: move('staged_at = NULL', 'staged_at IS NOT NULL'),
    graduate: move('staged_at = NULL, deleted_at = @now', 'staged_at IS NOT NULL'),
    restore: move('staged_at = NULL, deleted_at = NULL', 'deleted_at IS NOT NULL'),
    purge: db.prepare(`DELETE FROM ${table} WHERE id = @id AND deleted_at IS NOT NULL`),
    empty: db.prepare(`DELETE FROM ${table} WHERE deleted_at IS NOT NULL`),
    purgeBefore: db.prepare(`DELETE FROM ${table} WHERE deleted_at < ?`),
    unstageAll: db.prepare(`UPDATE ${table} SET staged_at = NULL WHERE staged_at IS NOT NULL`),
    list: db.prepare<[], Omit<RecentlyDeletedEntry, 'kind'>>(`
      SELECT id, title AS name, deleted_at AS deletedAt, length(data) AS sizeBytes
      FROM ${table} WHERE deleted_at IS NOT NULL ORDER BY deleted_at DESC
    `),
    totals: db.prepare<[], { count: number; bytes: number | null }>(
      `SELECT COUNT(*) AS count, SUM(length(data)) AS bytes FROM ${table} WHERE deleted_at IS NOT NULL`,
    ),
    state: db.prepare<[string], { state: RowState }>(`
      SELECT CASE WHEN deleted_at IS NOT NULL THEN 'deleted' WHEN staged_at IS NOT NULL THEN 'staged' ELSE 'live' END AS state
      FROM ${table} WHERE id = ?
    `),
  };
}
