import Database from 'better-sqlite3';

export type Connection = Database.Database;

/** Opens a read-write connection in WAL mode with the owner's further settings; closes it if one fails. */
export function openWalConnection(path: string, pragmas: readonly string[] = []): Connection {
  const db = new Database(path);
  try {
    for (const pragma of ['journal_mode = WAL', 'synchronous = NORMAL', ...pragmas]) db.pragma(pragma);
    return db;
  } catch (error) {
    db.close();
    throw error;
  }
}

/** Works on a copy of a database (a backup, a staged file) through a short-lived connection. */
export function withCopy<T>(path: string, access: 'read' | 'write', work: (db: Connection) => T): T {
  const db = new Database(path, { readonly: access === 'read', fileMustExist: true });
  try {
    return work(db);
  } finally {
    db.close();
  }
}

/** How many problems the check reports; 0 when it passes. */
export function countProblems(db: Connection, check: 'quick_check' | 'integrity_check'): number {
  const rows = db.prepare(`PRAGMA ${check}`).pluck().all();
  return rows.length === 1 && rows[0] === 'ok' ? 0 : Math.max(rows.length, 1);
}

export function hasAnyTable(db: Connection): boolean {
  return db.prepare("SELECT 1 FROM sqlite_master WHERE type = 'table' LIMIT 1").get() !== undefined;
}

export function hasTable(db: Connection, table: string): boolean {
  return db.prepare("SELECT 1 FROM sqlite_master WHERE type = 'table' AND name = ?").get(table) !== undefined;
}

export function quoteIdentifier(name: string): string {
  return `"${name.replaceAll('"', '""')}"`;
}
