import { createLogger } from '@backend/utils/logger';
import { errorMessage } from '@shared/utils/errorName';
import type { Connection } from '../sqliteSafety/connection';
import { ensureTrashColumns, LibraryTableTrash } from './LibraryTableTrash';
import {
  decodeRecord,
  encodeRecord,
  type FullRead,
  type LibraryRecord,
  type LibraryTableName,
  type RecordCodec,
  readEveryRecord,
  type StoredRow,
} from './libraryRecords';

const logger = createLogger('LibraryTable');

const LIVE = 'staged_at IS NULL AND deleted_at IS NULL';

/** A table of JSON records keyed by id, with a three-state delete. It owns its connection. */
export class LibraryTable<Item extends LibraryRecord> {
  readonly trash: LibraryTableTrash;
  private readonly statements: ReturnType<typeof prepareStatements>;

  constructor(
    protected readonly db: Connection,
    private readonly table: LibraryTableName,
    private readonly codec?: RecordCodec<Item>,
  ) {
    db.exec(`
      CREATE TABLE IF NOT EXISTS ${table} (
        id TEXT PRIMARY KEY,
        title TEXT NOT NULL,
        data TEXT NOT NULL,
        created_at INTEGER NOT NULL,
        updated_at INTEGER NOT NULL
      );
      CREATE INDEX IF NOT EXISTS idx_${table}_updated_at ON ${table} (updated_at);
    `);
    ensureTrashColumns(db, table);
    this.trash = new LibraryTableTrash(db, table);

    // A row still staged means the program stopped inside an undo window: that delete was never confirmed.
    const count = this.trash.restoreAllStaged();
    if (count > 0) logger.info('Interrupted deletes restored', { table, count });

    this.statements = prepareStatements(db, table);
  }

  /** The live records, most recently updated first. */
  getAll(): Item[] {
    return this.statements.live.all().flatMap((row) => this.read(row) ?? []);
  }

  getById(id: string): Item | null {
    const row = this.statements.liveById.get(id);
    return row ? this.read(row) : null;
  }

  /** Whatever its trash state. */
  getByIdInAnyState(id: string): Item | null {
    const row = this.statements.byId.get(id);
    return row ? this.read(row) : null;
  }

  /** Of the live records. */
  getIds(): string[] {
    return this.statements.liveIds.all();
  }

  /** Every row whatever its trash state. `corruptRows` tells a caller that the library did not read whole. */
  readEveryRecord(): FullRead<Item> {
    return readEveryRecord(this.db, this.table, this.codec);
  }

  /** An existing row keeps its creation time and its trash state. */
  upsert(record: Item): void {
    const { id, title, metadata } = record;
    this.statements.upsert.run(
      id,
      title,
      encodeRecord(record, this.codec),
      toEpoch(metadata?.createdAt),
      toEpoch(metadata?.updatedAt),
    );
  }

  /** Writes all of the records or none. */
  bulkUpsert(records: readonly Item[]): number {
    this.db.transaction(() => {
      for (const record of records) this.upsert(record);
    })();
    return records.length;
  }

  /** Deletes the row for good, whatever its trash state. */
  remove(id: string): boolean {
    return this.statements.remove.run(id).changes > 0;
  }

  clearAll(): void {
    this.statements.clear.run();
  }

  count(): number {
    return this.statements.count.get()?.count ?? 0;
  }

  close(): void {
    this.db.close();
  }

  private read({ id, data }: StoredRow): Item | null {
    try {
      return decodeRecord(data, this.codec);
    } catch (error) {
      logger.error('Skipping corrupt row', { table: this.table, id, error: errorMessage(error) });
      return null;
    }
  }
}

function prepareStatements(db: Connection, table: LibraryTableName) {
  return {
    live: db.prepare<[], StoredRow>(`SELECT id, data FROM ${table} WHERE ${LIVE} ORDER BY updated_at DESC`),
    liveById: db.prepare<[string], StoredRow>(`SELECT id, data FROM ${table} WHERE id = ? AND ${LIVE}`),
    liveIds: db.prepare<[], string>(`SELECT id FROM ${table} WHERE ${LIVE}`).pluck(),
    byId: db.prepare<[string], StoredRow>(`SELECT id, data FROM ${table} WHERE id = ?`),
    count: db.prepare<[], { count: number }>(`SELECT COUNT(*) AS count FROM ${table} WHERE ${LIVE}`),
    upsert: db.prepare(`
      INSERT INTO ${table} (id, title, data, created_at, updated_at) VALUES (?, ?, ?, ?, ?)
      ON CONFLICT (id) DO UPDATE SET title = excluded.title, data = excluded.data, updated_at = excluded.updated_at
    `),
    remove: db.prepare(`DELETE FROM ${table} WHERE id = ?`),
    clear: db.prepare(`DELETE FROM ${table}`),
  };
}

function toEpoch(time: number | string | undefined): number {
  const epoch = typeof time === 'string' ? Date.parse(time) : time;
  return typeof epoch === 'number' && Number.isFinite(epoch) ? epoch : Date.now();
}
