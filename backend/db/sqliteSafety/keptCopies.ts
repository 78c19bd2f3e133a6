import { copyFileSync, existsSync, statSync, utimesSync } from 'node:fs';
import { basename, dirname } from 'node:path';
import { createLogger } from '@backend/utils/logger';
import { errorCode } from '@shared/utils/errorName';
import { type Connection, countProblems, withCopy } from './connection';
import {
  databaseName,
  existingBackupPaths,
  mainFilesStartingWith,
  removeWithSideFiles,
  renameDurably,
  replacedDatabasePaths,
  type SqliteFileSet,
  stagingPath,
} from './sqliteFiles';

const logger = createLogger('DatabaseBackups');

/** What becomes of a copy that cannot be cleaned. */
type KeptCopyPolicy = { onFailure: 'delete' } | { onFailure: 'keep'; includeQuarantined: boolean };

type Edit = (db: Connection) => void;

/** Runs an edit on every copy kept of a database, for removals that the law requires to reach them all. */
export function editKeptCopies(files: SqliteFileSet, edit: Edit, policy: KeptCopyPolicy): void {
  const staged = [stagingPath(files)].filter((path) => existsSync(path));
  const copies = [...existingBackupPaths(files), ...replacedDatabasePaths(files), ...staged];

  if (policy.onFailure === 'delete') {
    for (const copy of copies) editOrDelete(copy, edit, databaseName(files));
    return;
  }

  for (const copy of copies) cleanOrReport(copy, edit);
  if (policy.includeQuarantined) cleanQuarantined(files, edit);
}

export function editKeptCopiesOrDelete(files: SqliteFileSet, edit: Edit): void {
  editKeptCopies(files, edit, { onFailure: 'delete' });
}

function editSecurely(db: Connection, edit: Edit): void {
  db.pragma('secure_delete = ON');
  edit(db);
}

function editOrDelete(copy: string, edit: Edit, database: string): void {
  try {
    withCopy(copy, 'write', (db) => editSecurely(db, edit));
  } catch (error) {
    logger.warn('Kept database copy could not be edited; deleted', { database, code: errorCode(error) });
    removeWithSideFiles(copy);
  }
}

function cleanQuarantined(files: SqliteFileSet, edit: Edit): void {
  const logs = mainFilesStartingWith(files.dir, `${basename(files.wal)}.corrupt-`);

  for (const copy of mainFilesStartingWith(files.dir, `${databaseName(files)}.corrupt-`)) {
    // Without its log the file passes its check yet lacks the last commits; a write would ruin the pair.
    if (logs.includes(files.wal + copy.slice(files.db.length))) report(copy, 'write-ahead log set apart');
    else cleanOrReport(copy, edit);
  }
  for (const log of logs) report(log, 'write-ahead log');
}

function cleanOrReport(copy: string, edit: Edit): void {
  try {
    if (!editKeepingTimes(copy, edit)) report(copy, 'damaged');
  } catch (error) {
    report(copy, 'unreadable', error);
  }
}

function report(copy: string, reason: string, error?: unknown): void {
  logger.warn('Kept database copy could not be cleaned; left in place', {
    file: basename(copy),
    reason,
    code: errorCode(error),
  });
}

/** The file's times are kept because the backup rotation reads a generation's age from them. */
function editKeepingTimes(copy: string, edit: Edit): boolean {
  const { atime, mtime } = statSync(copy);

  // A copy with a log or journal of its own only makes sense to SQLite where it lies.
  if (existsSync(`${copy}-wal`) || existsSync(`${copy}-journal`)) {
    const edited = editWhenHealthy(copy, edit);
    if (edited) utimesSync(copy, atime, mtime);
    return edited;
  }

  const temp = `${copy}.edit-tmp`;
  try {
    removeWithSideFiles(temp);
    copyFileSync(copy, temp);
    if (!editWhenHealthy(temp, edit)) return false;
    utimesSync(temp, atime, mtime);
    renameDurably(temp, copy, dirname(copy));
    return true;
  } finally {
    removeWithSideFiles(temp);
  }
}

/** A write into a damaged file might lose rows that still read. */
function editWhenHealthy(path: string, edit: Edit): boolean {
  return withCopy(path, 'write', (db) => {
    if (countProblems(db, 'quick_check') > 0) return false;
    editSecurely(db, edit);
    return true;
  });
}
