import { errorCode } from '@shared/utils/errorName';

function sqliteErrorCode(error: unknown): string | undefined {
  const code = errorCode(error);
  return code.startsWith('SQLITE_') ? code : undefined;
}

/**
 * Damage to the file's content, the only thing that may lead to a restore. Any other failure (a lock,
 * permissions, a full disk) is the machine's, and the file is then newer than every backup.
 */
export function isCorruptionError(error: unknown): boolean {
  return /^SQLITE_(NOTADB$|CORRUPT($|_))/.test(sqliteErrorCode(error) ?? '');
}

export function isConstraintError(error: unknown): boolean {
  return sqliteErrorCode(error)?.startsWith('SQLITE_CONSTRAINT') ?? false;
}

/** A statement that doesn't suit the file, such as one on a column that its table lacks. */
export function isUnfitTablesError(error: unknown): boolean {
  return sqliteErrorCode(error) === 'SQLITE_ERROR';
}

export class BackupUnreadableError extends Error {
  override readonly name = 'BackupUnreadableError';
  readonly code = 'BACKUP_UNREADABLE';

  constructor(database: string) {
    super(`A backup of ${database} could not be read; nothing was changed`);
  }
}
