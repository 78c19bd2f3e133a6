import { existsSync } from 'node:fs';
import { createLogger } from '@backend/utils/logger';
import type { OpenOutcome } from '@shared/databases/openOutcome';
import { errorCode } from '@shared/utils/errorName';
import { type Connection, withCopy } from './connection';
import { assessHealth, type DatabaseCheck, type Health } from './health';
import type { RecoveryPolicy } from './recoveryPolicy';
import { BackupUnreadableError, isCorruptionError, isUnfitTablesError } from './sqliteErrors';
import {
  databaseName,
  existingBackupPaths,
  fileStamp,
  renameAllOrNothing,
  type SqliteFileSet,
  stagingPath,
} from './sqliteFiles';
import {
  discardStagedBackup,
  type InspectBackup,
  installStagedBackup,
  type StagedBackup,
  stageNewestBackup,
} from './stagedBackup';

const logger = createLogger('DatabaseOpen');

export interface RecoveryOptions<Contents> {
  files: SqliteFileSet;
  check: DatabaseCheck;
  policy: RecoveryPolicy;
  openConnection(path: string): Connection;
  inspectBackup: InspectBackup<Contents>;
  /** True when the database holds nothing it should: its file went missing and the open made a new one. */
  isLost?(db: Connection): boolean;
}

export interface RecoveredOpen<Contents> {
  db: Connection;
  outcome: Exclude<OpenOutcome, 'unavailable'>;
  /** The database in use passed its check, or was just put in place. */
  checked: boolean;
  setAside: boolean;
  restored?: StagedBackup<Contents>;
}

type Verdict = Health | 'lost' | 'check-failed';

/**
 * The generation already staged for a damaged database that could not be moved aside, by database path.
 * Retrying while the file stays locked then doesn't copy and check every backup again.
 */
const heldAfterBlockedMove = new Map<string, number | 'none'>();

/**
 * Opens a database, repairing real damage in place or recovering from a backup. Only corruption ever moves
 * a file, nothing is deleted, and the backup is found and checked before the damaged file is touched.
 */
export function openWithRecovery<Contents>(options: RecoveryOptions<Contents>): RecoveredOpen<Contents> {
  const opened = openAndJudge(options);
  if (!opened) return recoverDamaged(options);

  const { db, verdict } = opened;
  switch (verdict) {
    case 'lost':
      db.close();
      return recoverLost(options);
    case 'check-failed':
      return { db, outcome: 'opened', checked: false, setAside: false };
    case 'damaged-readable':
      logger.error('Database failed its check but every row reads; kept as it is', {
        database: databaseName(options.files),
      });
      return { db, outcome: 'kept-as-is', checked: false, setAside: false };
    default:
      return { db, outcome: verdict === 'repaired' ? 'repaired' : 'opened', checked: true, setAside: false };
  }
}

/** The open connection with its verdict, or null when the database is damaged. */
function openAndJudge(
  options: RecoveryOptions<unknown>,
): { db: Connection; verdict: Exclude<Verdict, 'damaged'> } | null {
  const database = databaseName(options.files);
  let db: Connection | undefined;

  try {
    db = options.openConnection(options.files.db);
    const verdict = judge(db, options);
    if (verdict !== 'damaged') return { db, verdict };
  } catch (error) {
    const isDamage =
      isCorruptionError(error) || (options.policy.unfitTablesAreDamage && isUnfitTablesError(error));
    if (!isDamage) {
      giveUp(db, database);
      logger.error('Database could not be opened; left untouched', { database, code: errorCode(error) });
      throw error;
    }
  }

  giveUp(db, database);
  return null;
}

function judge(db: Connection, { files, check, policy, isLost }: RecoveryOptions<unknown>): Verdict {
  const database = databaseName(files);
  try {
    const health = assessHealth(db, database, check, policy);
    const sound = health === 'healthy' || health === 'repaired';
    return sound && isLost?.(db) && existingBackupPaths(files).length > 0 ? 'lost' : health;
  } catch (error) {
    if (isCorruptionError(error) || !policy.keepConnectionWhenCheckFails) throw error;
    logger.error('Database check could not run; opened without it', { database, code: errorCode(error) });
    return 'check-failed';
  }
}

/** Closing checkpoints the log, which can fail on a damaged file just as reading did. */
function giveUp(db: Connection | undefined, database: string): void {
  try {
    db?.close();
  } catch (error) {
    logger.warn('Database connection did not close cleanly', { database, code: errorCode(error) });
  }
}

function recoverDamaged<Contents>(options: RecoveryOptions<Contents>): RecoveredOpen<Contents> {
  const { files } = options;
  const database = databaseName(files);
  const staged = takeHeldOrStage(options);

  try {
    // Side files first: an interruption must never leave a log next to an absent database.
    const moved = quarantineFiles([files.wal, files.shm, files.db]);
    logger.error('Database damaged; files moved aside', { database, files: moved.length });
  } catch (error) {
    heldAfterBlockedMove.set(files.db, staged?.generation ?? 'none');
    logger.error('Database damaged but could not be moved aside; left untouched', {
      database,
      code: errorCode(error),
    });
    throw error;
  }

  if (staged) return { ...restore(options, staged), setAside: true };

  logger.error('No usable backup; starting with an empty database', { database });
  return { db: options.openConnection(files.db), outcome: 'started-empty', checked: true, setAside: true };
}

function recoverLost<Contents>(options: RecoveryOptions<Contents>): RecoveredOpen<Contents> {
  const { files, policy } = options;
  const staged = stage(options);
  if (staged) return restore(options, staged);

  if (policy.reportLostWithoutBackup) {
    logger.warn('Database missing and no backup could be used; starting empty', {
      database: databaseName(files),
    });
  }
  const outcome = policy.reportLostWithoutBackup ? 'started-empty' : 'opened';
  return { db: options.openConnection(files.db), outcome, checked: true, setAside: false };
}

function restore<Contents>(
  { files, openConnection }: RecoveryOptions<Contents>,
  restored: StagedBackup<Contents>,
): RecoveredOpen<Contents> {
  installStagedBackup(files, restored);
  return {
    db: openConnection(files.db),
    outcome: 'restored-from-backup',
    checked: true,
    setAside: false,
    restored,
  };
}

function takeHeldOrStage<Contents>(options: RecoveryOptions<Contents>): StagedBackup<Contents> | null {
  const { files, inspectBackup } = options;
  const held = heldAfterBlockedMove.get(files.db);
  heldAfterBlockedMove.delete(files.db);
  if (held === 'none') return null;

  const stagedPath = stagingPath(files);
  if (held !== undefined && existsSync(stagedPath)) {
    const contents = withCopy(stagedPath, 'write', inspectBackup);
    if (contents !== null) return { stagedPath, generation: held, contents };
  }
  return stage(options);
}

function stage<Contents>({
  files,
  policy,
  inspectBackup,
}: RecoveryOptions<Contents>): StagedBackup<Contents> | null {
  const { staged, readFailed } = stageNewestBackup(files, inspectBackup, {
    repairIndexes: policy.reindexStagedBackup,
  });
  if (!readFailed || !policy.unreadableBackupStops) return staged;

  if (staged) discardStagedBackup(staged);
  const database = databaseName(files);
  logger.error('A backup could not be read; database left untouched', { database });
  throw new BackupUnreadableError(database);
}

function quarantineFiles(paths: string[]): string[] {
  const suffix = `.corrupt-${fileStamp()}`;
  const renames = paths.filter((path) => existsSync(path)).map((from) => ({ from, to: from + suffix }));
  renameAllOrNothing(renames);
  return renames.map(({ to }) => to);
}
