import { type Connection, openWalConnection } from '@backend/db/sqliteSafety/connection';
import { isCorruptionError } from '@backend/db/sqliteSafety/sqliteErrors';
import { removeWithSideFiles } from '@backend/db/sqliteSafety/sqliteFiles';
import { createLogger } from '@backend/utils/logger';
import { errorCode, errorFields } from '@shared/utils/errorName';

export const SCHEMA_VERSION = 3;

const SCHEMA = `
  CREATE TABLE IF NOT EXISTS plan_items (
    item_id TEXT PRIMARY KEY,
    group_id TEXT,
    section_scope TEXT,
    state TEXT NOT NULL,
    first_active_wall_ms INTEGER,
    last_active_wall_ms INTEGER,
    coverage REAL,
    set_by TEXT NOT NULL DEFAULT 'follower',
    aired_child_ids TEXT
  );
  CREATE TABLE IF NOT EXISTS additions (
    id TEXT PRIMARY KEY,
    payload TEXT NOT NULL,
    wall_ms INTEGER NOT NULL
  );
  CREATE INDEX IF NOT EXISTS idx_additions_wall_ms ON additions (wall_ms);
  CREATE TABLE IF NOT EXISTS meta (key TEXT PRIMARY KEY, value TEXT);
  CREATE TABLE IF NOT EXISTS follower_events (
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    wall_ms INTEGER NOT NULL,
    type TEXT NOT NULL,
    payload TEXT NOT NULL
  );
  CREATE INDEX IF NOT EXISTS idx_follower_events_wall_ms ON follower_events (wall_ms);
`;

const log = createLogger('ServiceLedger');

/**
 * Opens the ledger's file. One that is damaged, or that another version of the program wrote, starts again empty: it
 * only matters during one service. A full disk or a locked file is no damage, and fails the open with the file kept.
 */
export function openServiceLedgerDb(dbPath: string): Connection {
  let db: Connection;
  try {
    db = openWithTables(dbPath);
  } catch (error) {
    if (!isDamage(error)) throw error;
    log.once('damaged', 'warn', 'Service ledger database failed to open — starting cold', errorFields(error));
    return startCold(dbPath);
  }

  try {
    const stored = storedVersion(db);
    if (stored !== null && stored !== SCHEMA_VERSION && stored !== 2) {
      const versions = { storedVersion: stored, expectedVersion: SCHEMA_VERSION };
      log.once('version', 'warn', 'Service ledger schema version mismatch — starting cold', versions);
      db.close();
      return startCold(dbPath);
    }

    if (stored === 2) addAiredChildIds(db);
    stampVersion(db);
    return db;
  } catch (error) {
    db.close();
    throw error;
  }
}

function openWithTables(dbPath: string): Connection {
  const db = openWalConnection(dbPath);
  try {
    db.exec(SCHEMA);
    return db;
  } catch (error) {
    // Windows deletes no file that is open.
    db.close();
    throw error;
  }
}

/** Tables that don't fit the statements (a plain SQLite error) are as useless as a file that is no database. */
function isDamage(error: unknown): boolean {
  return isCorruptionError(error) || errorCode(error) === 'SQLITE_ERROR';
}

function startCold(dbPath: string): Connection {
  removeWithSideFiles(dbPath);
  const db = openWithTables(dbPath);
  stampVersion(db);
  return db;
}

function storedVersion(db: Connection): number | null {
  const version = Number.parseFloat(readMeta(db, 'schemaVersion') ?? '');
  return Number.isFinite(version) ? version : null;
}

function stampVersion(db: Connection): void {
  writeMeta(db, 'schemaVersion', String(SCHEMA_VERSION));
}

function addAiredChildIds(db: Connection): void {
  const columns = db.prepare<[], string>("SELECT name FROM pragma_table_info('plan_items')").pluck().all();
  if (!columns.includes('aired_child_ids')) db.exec('ALTER TABLE plan_items ADD COLUMN aired_child_ids TEXT');
}

export function readMeta(db: Connection, key: string): string | null {
  return db.prepare<[string], string | null>('SELECT value FROM meta WHERE key = ?').pluck().get(key) ?? null;
}

function writeMeta(db: Connection, key: string, value: string): void {
  db.prepare(
    'INSERT INTO meta (key, value) VALUES (?, ?) ON CONFLICT (key) DO UPDATE SET value = excluded.value',
  ).run(key, value);
}

export function touchSavedAt(db: Connection): void {
  writeMeta(db, 'savedAtWallMs', String(Date.now()));
}
