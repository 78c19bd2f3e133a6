/*
 * Judges an open database at the depth the caller asks for, and repairs it over the same
 * connection when the check reports problems. A failed check leads to the repair steps, and only
 * when those don't help does the policy decide whether the rows are read to see if the file can
 * stay in use. SQLite's errors mostly pass through, so the caller must tell corruption from a lock
 * or a full disk.
 */
import { createLogger } from '@backend/utils/logger';
import { type Connection, countProblems, quoteIdentifier } from './connection';
import type { RecoveryPolicy } from './recoveryPolicy';
import { isConstraintError, isCorruptionError } from './sqliteErrors';

const logger = createLogger('DatabaseOpen');

export type DatabaseCheck = 'schema' | 'quick' | 'full';
export type Health = 'healthy' | 'repaired' | 'damaged' | 'damaged-readable';

interface RepairResult {
  repaired: boolean;
  step: 'reindex' | 'vacuum' | 'none';
}

/** Checks the database and repairs it in place where it can. Throws whatever SQLite throws on the way. */
export function assessHealth(
  db: Connection,
  database: string,
  check: DatabaseCheck,
  policy: RecoveryPolicy,
): Health {
  db.prepare('SELECT COUNT(*) FROM sqlite_master').get();
  if (check === 'schema') return 'healthy';

  const problems = countProblems(db, check === 'full' ? 'integrity_check' : 'quick_check');
  if (problems === 0) return 'healthy';
  logger.error('Database integrity check failed', { database, problems });

  try {
    const { repaired, step } = tryRepair(db);
    if (repaired) {
      logger.warn('Database repaired in place; no data lost', { database, step });
      return 'repaired';
    }
  } catch (error) {
    if (!(policy.constraintInRepairIsDamage && isConstraintError(error))) throw error;
  }

  if (!policy.keepReadableFile) return 'damaged';
  // Throws at the first row that cannot be read, so "damaged-readable" is reached only after a
  // full pass.
  readEveryRow(db);
  return 'damaged-readable';
}

/** Both steps write, so any error but corruption is passed on: a full disk is not a database beyond repair. */
function tryRepair(db: Connection): RepairResult {
  try {
    // Reindexing comes first because it rebuilds only the indexes from the table rows, while
    // vacuum rewrites the whole file. Each is followed by the full check even if the caller asked
    // for the quick one, which doesn't compare indexes with their tables.
    for (const step of ['reindex', 'vacuum'] as const) {
      db.exec(step);
      if (countProblems(db, 'integrity_check') === 0) return { repaired: true, step };
    }
  } catch (error) {
    if (!isCorruptionError(error)) throw error;
  }
  return { repaired: false, step: 'none' };
}

function readEveryRow(db: Connection): void {
  const tables = db
    .prepare<[], { name: string }>(
      "SELECT name FROM sqlite_master WHERE type = 'table' AND sql NOT LIKE 'CREATE VIRTUAL%'",
    )
    .all();

  for (const { name } of tables) {
    // The empty body is enough, since stepping through the rows is the test; iterating keeps one
    // row in memory at a time.
    for (const _row of db.prepare(`SELECT * FROM ${quoteIdentifier(name)}`).iterate());
  }
}
