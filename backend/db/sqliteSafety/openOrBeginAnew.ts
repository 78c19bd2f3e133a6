import { mkdirSync } from 'node:fs';
import { basename, dirname } from 'node:path';
import { type Connection, openWalConnection } from './connection';
import { openWithRecovery } from './openWithRecovery';
import { REPLACEABLE_RECOVERY } from './recoveryPolicy';
import {
  mainFilesStartingWith,
  removeWithSideFiles,
  type SqliteFileSet,
  sqliteFilesFor,
} from './sqliteFiles';

interface Setup {
  pragmas?: readonly string[];
  /** Makes the tables. Where those of the file don't fit, it is as useless as a damaged one. */
  createTables?(db: Connection): void;
}

/**
 * Opens a database that holds nothing irreplaceable and so has no backups: what can be worked out again, or matters for
 * a day. A damaged one is set aside and begun anew. No other connection to the file may be open.
 */
export function openOrBeginAnew(path: string, setup: Setup = {}): Connection {
  mkdirSync(dirname(path), { recursive: true });
  const files = sqliteFilesFor(path);

  const { db, setAside } = openWithRecovery({
    files,
    check: 'quick',
    policy: REPLACEABLE_RECOVERY,
    inspectBackup: () => null,
    openConnection: (path) => openWithTables(path, setup),
  });

  if (setAside) removeOlderDamage(files);
  return db;
}

export function openWithTables(path: string, { pragmas, createTables }: Setup): Connection {
  const db = openWalConnection(path, pragmas);
  try {
    createTables?.(db);
    return db;
  } catch (error) {
    db.close();
    throw error;
  }
}

/** The newest is kept, for whoever looks into the cause. */
function removeOlderDamage(files: SqliteFileSet): void {
  for (const file of [files.db, files.wal, files.shm]) {
    const copies = mainFilesStartingWith(files.dir, `${basename(file)}.corrupt-`).sort();
    for (const copy of copies.slice(0, -1)) removeWithSideFiles(copy);
  }
}
