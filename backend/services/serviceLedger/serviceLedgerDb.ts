/*
 * Opens the SQLite file behind the ledger and brings its tables to the current schema before
 * anyone gets the connection. The version check relies on the meta table, which also holds the
 * time of the last save. That time is written through touchSavedAt, the callback that
 * ServiceLedger hands to its plan item and addition stores.
 */
import type { Connection } from '@backend/db/sqliteSafety/connection';
import { openOrBeginAnew } from '@backend/db/sqliteSafety/openOrBeginAnew';
import { createLogger } from '@backend/utils/logger';

/**
 * Raising this without an upgrade step in createTables makes existing files start empty, because a
 * differing stored number leads to the drop branch.
 */
export const SCHEMA_VERSION = 3;

/**
 * Runs on each open, hence IF NOT EXISTS. That clause leaves an existing table's columns as they
 * are, so a new column also needs an ALTER TABLE step.
 */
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

/** Opens the ledger's file. One that is damaged, or that another version of the program wrote, starts again empty. */
export function openServiceLedgerDb(dbPath: string): Connection {
  return openOrBeginAnew(dbPath, { createTables });
}

/**
 * One transaction covers the upgrade and the version number, so a failure halfway leaves the file
 * as it was.
 */
function createTables(db: Connection): void {
  db.transaction(() => {
    db.exec(SCHEMA);

    // Read only after SCHEMA has run, since the query needs the meta table. A new file gives null
    // and skips both branches.
    const stored = storedVersion(db);
    if (stored === 2) addAiredChildIds(db);
    else if (stored !== null && stored !== SCHEMA_VERSION) {
      const versions = { storedVersion: stored, expectedVersion: SCHEMA_VERSION };
      log.once('version', 'warn', 'Service ledger schema version mismatch — starting cold', versions);
      // SCHEMA has just created whatever was missing, so a plain DROP TABLE finds each of these.
      for (const table of ['plan_items', 'additions', 'meta', 'follower_events'])
        db.exec(`DROP TABLE ${table}`);
      db.exec(SCHEMA);
    }
    writeMeta(db, 'schemaVersion', String(SCHEMA_VERSION));
  })();
}

function storedVersion(db: Connection): number | null {
  // A missing or unreadable version becomes NaN and then null, which createTables treats like a
  // new file: nothing is dropped.
  const version = Number.parseFloat(readMeta(db, 'schemaVersion') ?? '');
  return Number.isFinite(version) ? version : null;
}

function addAiredChildIds(db: Connection): void {
  const columns = db.prepare<[], string>("SELECT name FROM pragma_table_info('plan_items')").pluck().all();
  // A version 2 file that lacked plan_items has just got the table with this column, and adding it
  // twice would be an SQL error.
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
