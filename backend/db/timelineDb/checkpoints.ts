import { existsSync } from 'node:fs';
import { removeWithRetrySync } from '@backend/utils/files/renameWithRetry';
import { createLogger } from '@backend/utils/logger';
import { errorCode, errorMessage } from '@shared/utils/errorName';
import { type Connection, withCopy } from '../sqliteSafety/connection';
import { writeRotatedBackup } from '../sqliteSafety/rotatedBackup';
import { backupPath, existingBackupPaths, type SqliteFileSet } from '../sqliteSafety/sqliteFiles';
import {
  discardStagedBackup,
  installStagedBackup,
  stageNewestUsableBackup,
} from '../sqliteSafety/stagedBackup';
import {
  inspectTimelineBackup,
  isNeverSavedAndEmpty,
  openTimelineConnection,
  readTimelineContents,
  type TimelineContents,
} from './timelineFile';

const logger = createLogger('TimelineDB');

/**
 * Empties the log, whose superseded pages may hold text since sealed or removed. False when a reader
 * on another connection kept it from finishing.
 */
export function foldWalIntoMainFile(db: Connection): boolean {
  return db.prepare<[], { busy: number }>('PRAGMA wal_checkpoint(TRUNCATE)').get()?.busy === 0;
}

/** False when nothing was written: a lost or brand-new file must not push a real backup down the rotation. */
export function writeBackup(db: Connection, files: SqliteFileSet): boolean {
  if (existingBackupPaths(files).length > 0 && isNeverSavedAndEmpty(readTimelineContents(db))) return false;

  writeRotatedBackup(db, files);
  return true;
}

export function backupFileExists(files: SqliteFileSet): boolean {
  return existsSync(backupPath(files, 0));
}

export function readNewestBackupSavedAt(files: SqliteFileSet): string | undefined {
  const path = backupPath(files, 0);
  try {
    return withCopy(path, 'read', readTimelineContents).savedAt;
  } catch (error) {
    logger.warn('Timeline backup could not be read', { code: errorCode(error) });
    return undefined;
  } finally {
    // Reading a backup of an older release, which carries the WAL flag, leaves these behind.
    removeWithRetrySync(`${path}-wal`);
    removeWithRetrySync(`${path}-shm`);
  }
}

export type RestoreResult = ({ success: true } & TimelineContents) | { success: false; error: string };

/** Puts the newest usable backup in place. `db` is the connection to go on with, whatever happened. */
export function restoreFromCheckpoint(
  db: Connection,
  files: SqliteFileSet,
): { db: Connection; result: RestoreResult } {
  const staged = stageNewestUsableBackup(files, inspectTimelineBackup);
  if (!staged) {
    logger.warn('Timeline restore refused: no usable backup');
    return { db, result: { success: false, error: 'No usable backup' } };
  }

  try {
    db.close();
    installStagedBackup(files, staged);
  } catch (error) {
    discardStagedBackup(staged);
    logger.error('Timeline restore failed; current database kept', { code: errorCode(error) });
    return {
      db: db.open ? db : openTimelineConnection(files.db),
      result: { success: false, error: errorMessage(error) },
    };
  }

  logger.info('Timeline restored from backup on request', {
    generation: staged.generation,
    itemCount: staged.contents.itemCount,
  });
  return { db: openTimelineConnection(files.db), result: { success: true, ...staged.contents } };
}
