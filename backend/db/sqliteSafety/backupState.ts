/*
 * Keeps a small JSON note beside the backup numbered 0: the size and time of the database and its
 * WAL file at a launch, and whether a full check is still owed. `launchStamp` takes such a picture
 * and `sameStamp` compares two. Failures to read or save the note are logged and not thrown.
 */
import { existsSync, readFileSync, statSync, writeFileSync } from 'node:fs';
import { renameWithRetrySync } from '@backend/utils/files/renameWithRetry';
import { createLogger } from '@backend/utils/logger';
import { errorCode } from '@shared/utils/errorName';
import { z } from 'zod';
import { backupPath, databaseName, type SqliteFileSet } from './sqliteFiles';

const logger = createLogger('DatabaseOpen');

const fileFacts = z.object({ size: z.number(), mtimeMs: z.number() }).nullable();
const launchStampSchema = z.object({ db: fileFacts, wal: fileFacts });
const backupStateSchema = z.object({
  /** The files as they were at the start of the launch whose content the newest backup holds. */
  stamp: launchStampSchema.optional(),
  fullCheckOwed: z.boolean().optional(),
});

export type LaunchStamp = z.infer<typeof launchStampSchema>;
export type BackupState = z.infer<typeof backupStateSchema>;

export function launchStamp(files: SqliteFileSet): LaunchStamp {
  return { db: factsOf(files.db), wal: factsOf(files.wal) };
}

function factsOf(path: string): LaunchStamp['db'] {
  try {
    const { size, mtimeMs } = statSync(path);
    return { size, mtimeMs };
  } catch {
    // A missing WAL file is ordinary, as SQLite removes it when the last connection closes
    // cleanly.
    return null;
  }
}

export function sameStamp(previous: LaunchStamp | undefined, current: LaunchStamp): boolean {
  // Comparing text works because both stamps list their keys in the same order. With no previous
  // stamp the result is false.
  return JSON.stringify(previous) === JSON.stringify(current);
}

function statePath(files: SqliteFileSet): string {
  return `${backupPath(files, 0)}.state`;
}

/** The state is advisory: whatever cannot be read counts as nothing known. */
export function readBackupState(files: SqliteFileSet): BackupState {
  const path = statePath(files);
  if (!existsSync(path)) return {};

  try {
    // Valid JSON of the wrong shape also counts as nothing known, but without a warning.
    return backupStateSchema.safeParse(JSON.parse(readFileSync(path, 'utf8'))).data ?? {};
  } catch (error) {
    logger.warn('Backup state unreadable; starting from nothing known', {
      database: databaseName(files),
      code: errorCode(error),
    });
    return {};
  }
}

export function writeBackupState(files: SqliteFileSet, state: BackupState): void {
  const path = statePath(files);
  try {
    // Written beside and then renamed, so that an interrupted write leaves the previous state
    // readable.
    writeFileSync(`${path}.tmp`, JSON.stringify(state));
    renameWithRetrySync(`${path}.tmp`, path);
  } catch (error) {
    logger.warn('Backup state could not be saved', { database: databaseName(files), code: errorCode(error) });
  }
}
