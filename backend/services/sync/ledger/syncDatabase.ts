import type { Connection } from '@backend/db/sqliteSafety/connection';
import { openOrBeginAnew, openWithTables } from '@backend/db/sqliteSafety/openOrBeginAnew';

/** Beside the other databases in the data folder. All of it can be worked out again from the library and the cloud. */
export const SYNC_DB_FILENAME = 'sync.db';

const SETUP = {
  pragmas: ['busy_timeout = 5000'],
  createTables: (db: Connection) =>
    void db.exec('CREATE TABLE IF NOT EXISTS sync_state (key TEXT PRIMARY KEY, value TEXT)'),
};

/** By path. A damaged file can only be set aside while nobody has it open. */
const opened = new Set<string>();

/** The ledgers, the queues and the health record each have a connection of their own, and may wait for each other. */
export function openSyncDatabase(dbPath: string): Connection {
  if (opened.has(dbPath)) return openWithTables(dbPath, SETUP);

  const db = openOrBeginAnew(dbPath, SETUP);
  opened.add(dbPath);
  return db;
}

/** The table of single values, in which every sync module keeps its own keys. */
export interface SyncValues {
  /** Null when the key was never written; a cleared one is the empty text. */
  get(key: string): string | null;
  set(key: string, value: string): void;
}

export function syncValues(db: Connection): SyncValues {
  const get = db.prepare<[string], string | null>('SELECT value FROM sync_state WHERE key = ?').pluck();
  const set = db.prepare('INSERT OR REPLACE INTO sync_state (key, value) VALUES (?, ?)');

  return { get: (key) => get.get(key) ?? null, set: (key, value) => void set.run(key, value) };
}
