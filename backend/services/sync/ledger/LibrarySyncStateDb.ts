import type { Connection } from '@backend/db/sqliteSafety/connection';
import { createLogger } from '@backend/utils/logger';
import { withoutUndefined } from '@shared/utils/withoutUndefined';
import {
  LIBRARY_ERROR_CODES,
  type LibrarySyncBaseRow,
  type LibrarySyncRowState,
  type LibrarySyncStanding,
  type LibrarySyncStateRow,
  STANDING_FIELDS,
  TERMINAL_LIBRARY_SYNC_STATES,
} from './librarySyncRow';
import { openSyncDatabase, type SyncValues, syncValues } from './syncDatabase';

const logger = createLogger('librarySyncStateDb');

const PARK_LOG_WINDOW_MS = 60_000;

type StateChanges = Partial<
  Pick<LibrarySyncStateRow, 'conflictOf' | 'conflictAnnounced' | 'lastError' | 'nextRetryAt'>
>;

type StoredRow = Omit<LibrarySyncStateRow, 'conflictAnnounced'> & { conflictAnnounced: number };

const COLUMNS: Record<keyof LibrarySyncStateRow, string> = {
  kind: 'kind',
  localId: 'local_id',
  itemId: 'item_id',
  serverRevision: 'server_revision',
  teamRevision: 'team_revision',
  lastSyncedHash: 'last_synced_hash',
  localHash: 'local_hash',
  state: 'state',
  conflictOf: 'conflict_of',
  conflictAnnounced: 'conflict_announced',
  lastError: 'last_error',
  nextRetryAt: 'next_retry_at',
  updatedAt: 'updated_at',
};

const TABLES = `
  CREATE TABLE IF NOT EXISTS library_sync_state (
    kind TEXT NOT NULL,
    local_id TEXT NOT NULL,
    item_id TEXT,
    server_revision INTEGER NOT NULL DEFAULT 0,
    team_revision INTEGER NOT NULL DEFAULT 0,
    last_synced_hash TEXT,
    local_hash TEXT,
    state TEXT NOT NULL,
    conflict_of TEXT,
    conflict_announced INTEGER NOT NULL DEFAULT 0,
    last_error TEXT,
    next_retry_at INTEGER,
    updated_at INTEGER NOT NULL,
    PRIMARY KEY (kind, local_id)
  );
  CREATE UNIQUE INDEX IF NOT EXISTS idx_lib_sync_item ON library_sync_state (item_id) WHERE item_id IS NOT NULL;
  CREATE INDEX IF NOT EXISTS idx_lib_sync_state ON library_sync_state (state);
  CREATE TABLE IF NOT EXISTS library_sync_base (
    kind TEXT NOT NULL,
    local_id TEXT NOT NULL,
    item_id TEXT NOT NULL,
    revision INTEGER NOT NULL,
    body TEXT NOT NULL,
    PRIMARY KEY (kind, local_id)
  );
  CREATE TABLE IF NOT EXISTS library_sync_sent (
    kind TEXT NOT NULL,
    local_id TEXT NOT NULL,
    content_hash TEXT NOT NULL,
    PRIMARY KEY (kind, local_id, content_hash)
  );
  CREATE INDEX IF NOT EXISTS idx_lib_sync_sent_hash ON library_sync_sent (kind, content_hash);
  CREATE TABLE IF NOT EXISTS library_sync_deleted (
    kind TEXT NOT NULL,
    local_id TEXT NOT NULL,
    PRIMARY KEY (kind, local_id)
  );
`;

/**
 * Which library item of this computer is which item in the cloud, and how far they agree. Library sync and media sync
 * share the table, each over a connection of its own.
 */
export class LibrarySyncStateDb {
  private readonly db: Connection;
  private readonly statements: ReturnType<typeof prepareStatements>;
  private readonly values: SyncValues;

  constructor(dbPath: string) {
    this.db = openSyncDatabase(dbPath);
    createTables(this.db);
    this.statements = prepareStatements(this.db);
    this.values = syncValues(this.db);
  }

  /** Fails when another row holds the same cloud item; the caller settles first which of the two keeps it. */
  upsert(row: LibrarySyncStateRow): void {
    this.statements.upsert.run({ ...row, conflictAnnounced: Number(row.conflictAnnounced) });
  }

  getByLocalId(kind: string, localId: string): LibrarySyncStateRow | null {
    return toRow(this.statements.byLocalId.get(kind, localId));
  }

  /** Of any kind. */
  getByItemId(itemId: string): LibrarySyncStateRow | null {
    return toRow(this.statements.byItemId.get(itemId));
  }

  /** Of every kind. This list and the two below have the row that changed longest ago first. */
  listByState(state: LibrarySyncRowState): LibrarySyncStateRow[] {
    return this.statements.byState.all(state).map(fromStored);
  }

  listConflictedByKind(kind: string): LibrarySyncStateRow[] {
    return this.statements.conflicted.all(kind).map(fromStored);
  }

  listWithItemIdByKind(kind: string): LibrarySyncStateRow[] {
    return this.statements.bound.all(kind).map(fromStored);
  }

  /** Of all items, as often as anything changes: reading whole rows would take ten times as long. */
  listStandings(): LibrarySyncStanding[] {
    return this.statements.standings.all();
  }

  /** Moves a row on. A change that is not given keeps its value; null clears it. */
  markState(kind: string, localId: string, state: LibrarySyncRowState, changes: StateChanges = {}): void {
    const row = this.getByLocalId(kind, localId);
    if (!row) {
      logger.warn('markState: no row for local item', { kind, state });
      return;
    }

    const marked = { ...row, ...withoutUndefined(changes), state, updatedAt: Date.now() };
    if (TERMINAL_LIBRARY_SYNC_STATES.has(state) && !TERMINAL_LIBRARY_SYNC_STATES.has(row.state)) {
      logParked(marked);
    }
    this.upsert(marked);
  }

  /** Thousands of rows take as long as a few when they are written together. */
  writeTogether(write: () => void): void {
    this.db.transaction(write)();
  }

  /** Removes the row with all that was noted beside it. */
  deleteByLocalId(kind: string, localId: string): void {
    this.db.transaction(() => {
      this.forgetSent(kind, localId);
      this.forgetDeleted(kind, localId);
      this.statements.remove.run(kind, localId);
      this.statements.removeBase.run(kind, localId);
    })();
  }

  setBase(base: LibrarySyncBaseRow): void {
    this.statements.setBase.run(base);
  }

  getBase(kind: string, localId: string): LibrarySyncBaseRow | null {
    return this.statements.getBase.get(kind, localId) ?? null;
  }

  /** Before an item goes up: its answer may be lost after the cloud took it, and so may this run. */
  noteSent(kind: string, localId: string, contentHash: string): void {
    this.statements.noteSent.run(kind, localId, contentHash);
  }

  /** Whether this version, or any, was sent since the last answer for the item. */
  hasSent(kind: string, localId: string, contentHash: string | null = null): boolean {
    return this.statements.hasSent.get(kind, localId, contentHash) !== undefined;
  }

  forgetSent(kind: string, localId: string): void {
    this.statements.forgetSent.run(kind, localId);
  }

  /** Somebody deleted the item here: it has not merely gone missing, and must leave the cloud too. */
  noteDeleted(kind: string, localId: string): void {
    this.statements.noteDeleted.run(kind, localId);
  }

  wasDeleted(kind: string, localId: string): boolean {
    return this.statements.wasDeleted.get(kind, localId) !== undefined;
  }

  listDeleted(kind: string): string[] {
    return this.statements.listDeleted.all(kind);
  }

  forgetDeleted(kind: string, localId: string): void {
    this.statements.forgetDeleted.run(kind, localId);
  }

  /** The item without a cloud id of which this version was sent. */
  findUnboundSender(kind: string, contentHash: string): LibrarySyncStateRow | null {
    return toRow(this.statements.unboundSender.get(kind, contentHash));
  }

  /** The single values of library and media sync: the pull cursor, steps done once, the last labels and folders. */
  getKv(key: string): string | null {
    return this.values.get(key);
  }

  setKv(key: string, value: string): void {
    this.values.set(key, value);
  }

  close(): void {
    this.db.close();
  }
}

/** A file of an earlier version lacks the last column. */
function createTables(db: Connection): void {
  db.exec(TABLES);

  const columns = db.prepare("SELECT name FROM pragma_table_info('library_sync_state')").pluck().all();
  if (!columns.includes(COLUMNS.nextRetryAt)) {
    db.exec(`ALTER TABLE library_sync_state ADD COLUMN ${COLUMNS.nextRetryAt} INTEGER`);
  }
}

function prepareStatements(db: Connection) {
  const fields = Object.keys(COLUMNS);
  const columns = Object.values(COLUMNS);
  const selected = Object.entries(COLUMNS).map(([field, column]) => `${column} AS ${field}`);
  const select = <Params extends unknown[]>(clause: string) =>
    db.prepare<Params, StoredRow>(`SELECT ${selected} FROM library_sync_state WHERE ${clause}`);

  return {
    upsert: db.prepare(
      `INSERT INTO library_sync_state (${columns}) VALUES (${fields.map((field) => `@${field}`)})
       ON CONFLICT (kind, local_id) DO UPDATE SET ${columns.map((column) => `${column} = excluded.${column}`)}`,
    ),
    byLocalId: select<[string, string]>('kind = ? AND local_id = ?'),
    byItemId: select<[string]>('item_id = ?'),
    byState: select<[string]>('state = ? ORDER BY updated_at'),
    conflicted: select<[string]>('kind = ? AND conflict_of IS NOT NULL ORDER BY updated_at'),
    bound: select<[string]>('kind = ? AND item_id IS NOT NULL ORDER BY updated_at'),
    standings: db.prepare<[], LibrarySyncStanding>(
      `SELECT ${STANDING_FIELDS.map((field) => `${COLUMNS[field]} AS ${field}`)} FROM library_sync_state`,
    ),
    remove: db.prepare('DELETE FROM library_sync_state WHERE kind = ? AND local_id = ?'),
    setBase: db.prepare(
      'INSERT OR REPLACE INTO library_sync_base VALUES (@kind, @localId, @itemId, @revision, @body)',
    ),
    getBase: db.prepare<[string, string], LibrarySyncBaseRow>(
      `SELECT kind, local_id AS localId, item_id AS itemId, revision, body
       FROM library_sync_base WHERE kind = ? AND local_id = ?`,
    ),
    removeBase: db.prepare('DELETE FROM library_sync_base WHERE kind = ? AND local_id = ?'),
    noteSent: db.prepare('INSERT OR IGNORE INTO library_sync_sent VALUES (?, ?, ?)'),
    hasSent: db.prepare<[string, string, string | null]>(
      'SELECT 1 FROM library_sync_sent WHERE kind = ? AND local_id = ? AND content_hash = IFNULL(?, content_hash)',
    ),
    forgetSent: db.prepare('DELETE FROM library_sync_sent WHERE kind = ? AND local_id = ?'),
    noteDeleted: db.prepare('INSERT OR IGNORE INTO library_sync_deleted VALUES (?, ?)'),
    wasDeleted: db.prepare('SELECT 1 FROM library_sync_deleted WHERE kind = ? AND local_id = ?'),
    listDeleted: db
      .prepare<[string], string>('SELECT local_id FROM library_sync_deleted WHERE kind = ?')
      .pluck(),
    forgetDeleted: db.prepare('DELETE FROM library_sync_deleted WHERE kind = ? AND local_id = ?'),
    unboundSender: select<[string, string]>(
      `item_id IS NULL AND kind = ? AND
       local_id IN (SELECT local_id FROM library_sync_sent AS sent WHERE sent.kind = library_sync_state.kind AND content_hash = ?)`,
    ),
  };
}

function fromStored(stored: StoredRow): LibrarySyncStateRow {
  return { ...stored, conflictAnnounced: stored.conflictAnnounced === 1 };
}

function toRow(stored: StoredRow | undefined): LibrarySyncStateRow | null {
  return stored ? fromStored(stored) : null;
}

/** A refusal for the person's role is an ordinary answer, so it stays out of the error reports. */
function logParked({ kind, state, lastError }: LibrarySyncStateRow): void {
  if (lastError === LIBRARY_ERROR_CODES.ROLE_FORBIDDEN) {
    logger.throttle(
      'sync.item_role_refused',
      PARK_LOG_WINDOW_MS,
      'debug',
      'Cloud sync item refused by role',
      {
        kind,
        state,
      },
    );
    return;
  }
  logger.throttle('sync.item_parked', PARK_LOG_WINDOW_MS, 'error', 'Cloud sync parked an item', {
    kind,
    state,
    code: lastError,
  });
}
