import { copyFileSync, existsSync, mkdirSync, readdirSync } from 'node:fs';
import { mkdir } from 'node:fs/promises';
import { join } from 'node:path';
import { withCopy } from '@backend/db/sqliteSafety/connection';
import type { AppPaths } from '@backend/utils/appPaths';
import { copyFileFlushed, copyFileFlushedSync } from '@backend/utils/files/copyFileFlushed';
import {
  removeWithRetrySync,
  renameWithRetry,
  renameWithRetrySync,
} from '@backend/utils/files/renameWithRetry';
import { createLogger } from '@backend/utils/logger';
import { DEFAULT_BIBLE_CODE } from '@shared/bible/translation';
import { errorCode } from '@shared/utils/errorName';

const logger = createLogger('BibleSeeding');

const UNFINISHED_COPY = /\.sqlite(-wal|-shm)?\.partial$/;

/** The last is that of an empty file, which lacks the table. */
const DAMAGE = /^SQLITE_(CORRUPT|NOTADB|ERROR)/;

type Folders = Pick<AppPaths, 'appRoot' | 'userData'>;

/** Bibles are only ever opened from the data folder: SQLite needs ordinary files, not a packed bundle. */
export function userBiblesFolder({ userData }: Folders): string {
  return join(userData, 'data', 'bibles');
}

function bundledBiblesFolder({ appRoot }: Folders): string {
  return join(appRoot, 'data', 'bibles');
}

function isDefault(database: string): boolean {
  return database.toUpperCase() === `${DEFAULT_BIBLE_CODE}.SQLITE`;
}

function translationNames(databases: string[]): string[] {
  return databases.map((database) => database.replace(/\.sqlite$/, ''));
}

function bundledDatabases(paths: Folders): string[] {
  const folder = bundledBiblesFolder(paths);
  return (existsSync(folder) ? readdirSync(folder) : [])
    .filter((name) => name.endsWith('.sqlite'))
    .sort((a, b) => Number(isDefault(b)) - Number(isDefault(a)) || a.localeCompare(b));
}

function isMissing(paths: Folders, database: string): boolean {
  return !existsSync(join(userBiblesFolder(paths), database));
}

/** Whether its verses can't be read. One that is merely locked is as it should be. */
function isDamaged(paths: Folders, database: string): boolean {
  if (isMissing(paths, database)) return false;

  try {
    withCopy(join(userBiblesFolder(paths), database), 'read', (db) =>
      db.prepare('SELECT sum(length(text)) FROM verses').get(),
    );
    return false;
  } catch (error) {
    return DAMAGE.test(errorCode(error));
  }
}

/** With its logs, which would be taken for those of the copy that follows. */
function discardDamaged(paths: Folders, database: string): void {
  logger.warn('Replacing a damaged Bible', { file: database });
  for (const file of [`${database}-shm`, `${database}-wal`, database])
    tryRemove(join(userBiblesFolder(paths), file));
}

/** A log belongs to one database file only, so it is copied with it; and first, as the database marks the Bible present. */
function copiesFor(paths: Folders, database: string) {
  return [`${database}-shm`, `${database}-wal`, database]
    .map((file) => ({
      file,
      from: join(bundledBiblesFolder(paths), file),
      to: join(userBiblesFolder(paths), file),
    }))
    .filter(({ from }) => existsSync(from));
}

/** Copies the default Bible before the window opens, so that a first launch has Scripture to show. */
export function ensureUserBibles(paths: Folders): void {
  const bundled = bundledDatabases(paths);
  if (bundled.length === 0) {
    logger.error(
      'No bundled Bible databases found to seed',
      new Error(`missing srcDir: ${bundledBiblesFolder(paths)}`),
    );
    return;
  }

  mkdirSync(userBiblesFolder(paths), { recursive: true });
  discardUnfinishedCopies(userBiblesFolder(paths));
  for (const database of bundled) if (isDamaged(paths, database)) discardDamaged(paths, database);

  const hasDefault = bundled.some(isDefault);
  if (!hasDefault) logger.error('The default Bible is missing from the bundle', { code: DEFAULT_BIBLE_CODE });

  const wanted = bundled.filter(
    (database) => (isDefault(database) || !hasDefault) && isMissing(paths, database),
  );
  for (const { file, from, to } of wanted.flatMap((database) => copiesFor(paths, database)))
    copyIntoPlace(file, from, to);
  if (wanted.length > 0)
    logger.info('Copied the first-run Bible into place', { added: translationNames(wanted) });
}

function copyIntoPlace(file: string, from: string, to: string): void {
  try {
    copyFileFlushedSync(from, `${to}.partial`);
    renameWithRetrySync(`${to}.partial`, to);
    return;
  } catch (error) {
    logger.warn('Bible copy fell back to a direct copy', { file, code: errorCode(error) });
    tryRemove(`${to}.partial`);
  }

  try {
    copyFileSync(from, to);
  } catch (error) {
    tryRemove(to);
    throw error;
  }
}

/** The error code when the file would not go. */
function tryRemove(path: string): string | null {
  try {
    removeWithRetrySync(path);
    return null;
  } catch (error) {
    return errorCode(error);
  }
}

function discardUnfinishedCopies(folder: string): void {
  const leftovers = readdirSync(folder).filter((name) => UNFINISHED_COPY.test(name));
  if (leftovers.length === 0) return;

  const failures = leftovers.flatMap((name) => tryRemove(join(folder, name)) ?? []);
  logger.warn('Discarded unfinished Bible copies from an earlier launch', {
    count: leftovers.length - failures.length,
  });
  if (failures.length > 0)
    logger.warn('Could not remove an unfinished Bible copy', {
      count: failures.length,
      code: failures.at(-1),
    });
}

/** Copies the other Bibles one at a time, off the event loop. One that fails is left for the next launch. */
export async function seedRemainingBibles(
  paths: Folders,
  onBibleCopied: (fileName: string) => void,
): Promise<void> {
  const added: string[] = [];

  for (const database of bundledDatabases(paths)) {
    if (isMissing(paths, database) && (await copyInBackground(paths, database))) {
      added.push(database);
      onBibleCopied(database);
    }
  }
  if (added.length > 0)
    logger.info('Copied the remaining Bibles into place', { added: translationNames(added) });
}

async function copyInBackground(paths: Folders, database: string): Promise<boolean> {
  for (const { file, from, to } of copiesFor(paths, database)) {
    try {
      await mkdir(userBiblesFolder(paths), { recursive: true });
      await copyFileFlushed(from, `${to}.partial`);
      await renameWithRetry(`${to}.partial`, to);
    } catch (error) {
      tryRemove(`${to}.partial`);
      logger.error('Could not copy a bundled Bible', { file, code: errorCode(error) });
      return false;
    }
  }
  return true;
}
