import { mkdirSync } from 'node:fs';
import { dirname, join, resolve } from 'node:path';
import { createLogger } from '@backend/utils/logger';
import { type Connection, openWalConnection } from '../sqliteSafety/connection';
import { sqliteFilesFor } from '../sqliteSafety/sqliteFiles';
import { openWithStartupBackup } from '../sqliteSafety/startupBackup';

const logger = createLogger('LibraryDatabase');

const LIBRARY_CONTENT_TABLES = ['songs', 'slides', 'media'];

// A recovery renames the file, so only the first open of the process may run one. Its verdict holds for the rest.
const checkedThisProcess = new Set<string>();
const failedThisProcess = new Map<string, unknown>();

export function libraryDatabasePath(userDataPath: string): string {
  return join(userDataPath, 'library.db');
}

/** Secure delete, so that an older unsealed copy of licensed Bible text doesn't linger in free pages. */
function openLibraryConnection(path: string): Connection {
  return openWalConnection(path, ['busy_timeout = 5000', 'secure_delete = ON']);
}

/** A connection of the caller's own to the file that holds the songs, the slide decks and the media index. */
export function openLibraryDatabase(dbPath: string): Connection {
  const path = resolve(dbPath);
  mkdirSync(dirname(path), { recursive: true });

  if (checkedThisProcess.has(path)) return openLibraryConnection(path);
  if (failedThisProcess.has(path)) throw failedThisProcess.get(path);

  try {
    const { db } = openWithStartupBackup(sqliteFilesFor(path), openLibraryConnection, {
      database: 'songs',
      userTables: LIBRARY_CONTENT_TABLES,
    });
    checkedThisProcess.add(path);
    logger.debug('Library database opened');
    return db;
  } catch (error) {
    failedThisProcess.set(path, error);
    throw error;
  }
}

/** Runs a migration once per file and tells whether it ran now. One that throws is tried again at the next open. */
export function runLibraryMigrationOnce(db: Connection, key: string, migrate: () => void): boolean {
  db.exec('CREATE TABLE IF NOT EXISTS library_meta (key TEXT PRIMARY KEY, value TEXT)');
  if (db.prepare('SELECT 1 FROM library_meta WHERE key = ?').get(key)) return false;

  db.transaction(() => {
    migrate();
    db.prepare("INSERT INTO library_meta (key, value) VALUES (?, 'done')").run(key);
  })();
  return true;
}
