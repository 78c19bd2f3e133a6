import { copyFileSync, existsSync } from 'node:fs';
import { join } from 'node:path';
import { removeWithRetrySync } from '@backend/utils/files/renameWithRetry';
import { createLogger } from '@backend/utils/logger';
import { errorCode } from '@shared/utils/errorName';
import { type Connection, countProblems, withCopy } from './connection';
import { isConstraintError, isCorruptionError } from './sqliteErrors';
import {
  backupGenerationPaths,
  databaseName,
  fileStamp,
  fsyncDirectory,
  fsyncFile,
  removeWithSideFiles,
  renameAllOrNothing,
  replacedDatabasePaths,
  replacedPrefix,
  type SqliteFileSet,
  stagingPath,
} from './sqliteFiles';

const logger = createLogger('DatabaseBackups');

const REPLACED_COPIES_KEPT = 3;

/** Tells what a checked copy holds, or null when it must not be restored. */
export type InspectBackup<Contents> = (probe: Connection) => Contents | null;

/** A backup copied beside the database and checked, ready to take its place. */
export interface StagedBackup<Contents = unknown> {
  stagedPath: string;
  generation: number;
  contents: Contents;
}

interface Staging<Contents> {
  staged: StagedBackup<Contents> | null;
  /** Some generation could not be read, for a reason other than damage. */
  readFailed: boolean;
}

/** Stages the newest usable generation. Only the throwaway copy is ever written. */
export function stageNewestBackup<Contents>(
  files: SqliteFileSet,
  inspect: InspectBackup<Contents>,
  { repairIndexes = false } = {},
): Staging<Contents> {
  const database = databaseName(files);
  const stagedPath = stagingPath(files);
  let readFailed = false;

  for (const [generation, path] of backupGenerationPaths(files).entries()) {
    if (!existsSync(path)) continue;

    try {
      removeWithSideFiles(stagedPath);
      copyFileSync(path, stagedPath);
      const contents = isSound(stagedPath, repairIndexes) ? withCopy(stagedPath, 'read', inspect) : null;

      // Probing a copy that carries the WAL flag leaves these two behind, empty.
      removeWithRetrySync(`${stagedPath}-wal`);
      removeWithRetrySync(`${stagedPath}-shm`);

      if (contents !== null) {
        fsyncFile(stagedPath);
        return { staged: { stagedPath, generation, contents }, readFailed };
      }
      logger.warn('Backup skipped: damaged or not usable', { database, generation });
    } catch (error) {
      readFailed ||= !isCorruptionError(error);
      logger.warn('Backup skipped: could not be read', { database, generation, code: errorCode(error) });
    }
    removeWithSideFiles(stagedPath);
  }

  return { staged: null, readFailed };
}

export function stageNewestUsableBackup<Contents>(
  files: SqliteFileSet,
  inspect: InspectBackup<Contents>,
): StagedBackup<Contents> | null {
  return stageNewestBackup(files, inspect).staged;
}

function isSound(path: string, repairIndexes: boolean): boolean {
  const passes = (db: Connection) => countProblems(db, 'integrity_check') === 0;

  if (withCopy(path, 'read', passes)) return true;
  if (!repairIndexes) return false;

  try {
    return withCopy(path, 'write', (db) => passes(db.exec('REINDEX')));
  } catch (error) {
    if (isCorruptionError(error) || isConstraintError(error)) return false;
    throw error;
  }
}

export function discardStagedBackup(staged: StagedBackup): void {
  removeWithSideFiles(staged.stagedPath);
}

/** Puts a staged backup in the database's place and keeps what stood there. Close every connection first. */
export function installStagedBackup(files: SqliteFileSet, staged: StagedBackup): void {
  const aside = join(files.dir, replacedPrefix(files) + fileStamp());

  // The index is rebuilt from the log, so it can go first, while a failure still changes nothing.
  removeWithRetrySync(files.shm);

  // The log leaves before its database and returns after it: left alone, SQLite could apply it to a new file.
  const setAside = [
    { from: files.wal, to: `${aside}-wal` },
    { from: files.db, to: aside },
  ].filter(({ from }) => existsSync(from));
  renameAllOrNothing([...setAside, { from: staged.stagedPath, to: files.db }]);
  fsyncDirectory(files.dir);

  for (const path of replacedDatabasePaths(files).slice(REPLACED_COPIES_KEPT)) removeWithSideFiles(path);
}
