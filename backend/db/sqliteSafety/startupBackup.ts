/*
 * Opens a library database at launch and decides whether to back it up, using a small state kept
 * between launches. The state can carry the stamp of files already backed up, which lets an
 * unchanged database skip the snapshot, and a full check still owed from a launch that could not
 * do it. Opening and recovery come first, then the outcome is recorded, then the backup runs on
 * the open connection, and the new state is written last.
 */
import { existsSync } from 'node:fs';
import { createLogger } from '@backend/utils/logger';
import type { LibraryDatabaseName } from '@shared/databases/openOutcome';
import { DAY_MS } from '@shared/utils/durations';
import { errorCode } from '@shared/utils/errorName';
import { type BackupState, launchStamp, readBackupState, sameStamp, writeBackupState } from './backupState';
import { type Connection, hasAnyTable, hasTable, quoteIdentifier, withCopy } from './connection';
import { recordOpenOutcome } from './openOutcomes';
import { openWithRecovery, type RecoveredOpen } from './openWithRecovery';
import { KEEP_DATA_RECOVERY } from './recoveryPolicy';
import { writeRotatedBackupIfChanged } from './rotatedBackup';
import { backupPath, databaseName, existingBackupPaths, type SqliteFileSet } from './sqliteFiles';

const logger = createLogger('DatabaseOpen');

const HISTORY_MIN_AGE_MS = DAY_MS;

interface LaunchOptions {
  database: LibraryDatabaseName;
  /** The tables that hold the church's own content. */
  userTables: readonly string[];
}

let lastQuitWasUnclean = false;

/** Called once at boot, before any database opens. */
export function noteLastQuitWasUnclean(unclean: boolean): void {
  lastQuitWasUnclean = unclean;
}

/**
 * Opens a database whose content is irreplaceable: checks it, recovers from real damage, and backs it up
 * before its owner touches the schema. No other connection to the file may be open.
 */
export function openWithStartupBackup(
  files: SqliteFileSet,
  openConnection: (path: string) => Connection,
  { database, userTables }: LaunchOptions,
): Pick<RecoveredOpen<true>, 'db' | 'outcome'> {
  const state = readBackupState(files);
  const fullCheckDue = lastQuitWasUnclean || state.fullCheckOwed === true;
  // Taken before the open, so that the saved stamp describes the files as this launch found them.
  const stamp = launchStamp(files);

  let opened: RecoveredOpen<true>;
  try {
    opened = openWithRecovery({
      files,
      check: fullCheckDue ? 'full' : 'quick',
      policy: KEEP_DATA_RECOVERY,
      openConnection,
      // False becomes null, which marks the copy as one not to restore: a backup without tables is
      // passed over.
      inspectBackup: (probe) => hasAnyTable(probe) || null,
      isLost: (db) => !hasAnyTable(db),
    });
  } catch (error) {
    recordOpenOutcome(database, 'unavailable');
    // Puts the debt on disk, since the flag in memory does not outlive this run; the rest of the
    // state stays as it was.
    if (fullCheckDue && !state.fullCheckOwed) writeBackupState(files, { ...state, fullCheckOwed: true });
    throw error;
  }

  const { db, outcome, checked } = opened;
  recordOpenOutcome(database, outcome, opened.setAside);
  if (outcome !== 'opened') {
    logger.warn('Database opened after recovery', {
      database: databaseName(files),
      outcome,
      generation: opened.restored?.generation,
    });
  }

  // Starting from an empty state forgets the old stamp, so after a restore or a failed backup the
  // next launch cannot skip its snapshot.
  let next: BackupState = {};
  if (!checked) {
    next = { fullCheckOwed: fullCheckDue || outcome === 'kept-as-is' };
  } else if (outcome === 'repaired') {
    // No stamp is kept here: the one at hand describes the file before its repair.
    backUpAtLaunch(db, files, userTables);
  } else if (outcome === 'opened') {
    const alreadyBackedUp =
      !fullCheckDue && sameStamp(state.stamp, stamp) && existsSync(backupPath(files, 0));
    if (alreadyBackedUp || backUpAtLaunch(db, files, userTables)) next = { stamp };
  }
  if (JSON.stringify(next) !== JSON.stringify(state)) writeBackupState(files, next);

  return { db, outcome };
}

/** Whether the newest backup now matches the database. A full disk is no reason to withhold the library. */
function backUpAtLaunch(db: Connection, files: SqliteFileSet, userTables: readonly string[]): boolean {
  const database = databaseName(files);
  try {
    if (!hasAnyTable(db)) return false;

    if (!holdsContent(db, userTables) && someBackupHoldsContent(files, userTables)) {
      logger.warn('Empty database not backed up; the backups with content are kept', { database });
      return false;
    }

    const result = writeRotatedBackupIfChanged(db, files, { historyMinAgeMs: HISTORY_MIN_AGE_MS });
    logger.debug('Database backup at launch', {
      database,
      written: result.written,
      rotated: result.written && result.rotated,
    });
    // Also true when nothing was written, as the newest backup then holds the same bytes.
    return true;
  } catch (error) {
    logger.error('Database backup at launch failed', { database, code: errorCode(error) });
    return false;
  }
}

function holdsContent(db: Connection, userTables: readonly string[]): boolean {
  // The table is looked up first because preparing a query on a missing one would throw.
  return userTables.some(
    (table) =>
      hasTable(db, table) &&
      db.prepare(`SELECT 1 FROM ${quoteIdentifier(table)} LIMIT 1`).get() !== undefined,
  );
}

function someBackupHoldsContent(files: SqliteFileSet, userTables: readonly string[]): boolean {
  return existingBackupPaths(files).some((path) => {
    try {
      return withCopy(path, 'read', (backup) => holdsContent(backup, userTables));
    } catch (error) {
      logger.warn('Backup could not be counted; treated as holding content', {
        database: databaseName(files),
        code: errorCode(error),
      });
      // Counting it as content keeps an empty database from pushing out a backup that may still
      // hold something.
      return true;
    }
  });
}
