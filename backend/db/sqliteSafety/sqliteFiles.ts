import { closeSync, existsSync, fsyncSync, openSync, readdirSync } from 'node:fs';
import { basename, dirname, join } from 'node:path';
import { removeWithRetrySync, renameWithRetrySync } from '@backend/utils/files/renameWithRetry';

/** Every file that belongs to one database. */
export interface SqliteFileSet {
  dir: string;
  db: string;
  wal: string;
  shm: string;
  /** File name of the newest backup generation. */
  backupName: string;
}

export const BACKUP_GENERATIONS = 3;

export function sqliteFiles(dir: string, dbName: string, backupName: string): SqliteFileSet {
  const db = join(dir, dbName);
  return { dir, db, wal: `${db}-wal`, shm: `${db}-shm`, backupName };
}

export function sqliteFilesFor(dbPath: string): SqliteFileSet {
  const name = basename(dbPath);
  return sqliteFiles(dirname(dbPath), name, `${name.replace(/\.db$/, '')}.bak`);
}

/** The main file's name, which is how log lines refer to a database. */
export function databaseName(files: SqliteFileSet): string {
  return basename(files.db);
}

export function backupPath(files: SqliteFileSet, generation: number): string {
  return join(files.dir, generation === 0 ? files.backupName : `${files.backupName}.${generation}`);
}

/** Newest first, on disk or not. */
export function backupGenerationPaths(files: SqliteFileSet): string[] {
  return Array.from({ length: BACKUP_GENERATIONS }, (_, generation) => backupPath(files, generation));
}

export function existingBackupPaths(files: SqliteFileSet): string[] {
  return backupGenerationPaths(files).filter((path) => existsSync(path));
}

export function stagingPath(files: SqliteFileSet): string {
  return `${files.db}.restore-tmp`;
}

export function replacedPrefix(files: SqliteFileSet): string {
  return `${databaseName(files)}.replaced-`;
}

/** The databases that a restore took the place of, newest first. */
export function replacedDatabasePaths(files: SqliteFileSet): string[] {
  return mainFilesStartingWith(files.dir, replacedPrefix(files)).sort().reverse();
}

export function mainFilesStartingWith(dir: string, prefix: string): string[] {
  return readdirSync(dir)
    .filter((name) => name.startsWith(prefix) && !/-(wal|shm|journal)$/.test(name))
    .map((name) => join(dir, name));
}

/** A fixed-width time for file names, so that sorting by name sorts by age. */
export function fileStamp(): string {
  return new Date().toISOString().replace(/[:.]/g, '-');
}

export function removeWithSideFiles(file: string): void {
  for (const suffix of ['', '-wal', '-shm', '-journal']) removeWithRetrySync(file + suffix);
}

function flush(path: string, flags: 'r' | 'r+'): void {
  const descriptor = openSync(path, flags);
  try {
    fsyncSync(descriptor);
  } finally {
    closeSync(descriptor);
  }
}

export function fsyncFile(file: string): void {
  flush(file, 'r+');
}

export function fsyncDirectory(dir: string): void {
  // Windows cannot open a folder as a file, and NTFS journals the rename itself.
  if (process.platform !== 'win32') flush(dir, 'r');
}

/** Puts a finished temp file in place so that the change survives a power cut. */
export function renameDurably(temp: string, to: string, dir: string): void {
  fsyncFile(temp);
  removeWithRetrySync(`${to}-journal`);
  renameWithRetrySync(temp, to);
  fsyncDirectory(dir);
}

export interface Rename {
  from: string;
  to: string;
}

/** Runs the renames in order; when one fails, those already made are undone in reverse. */
export function renameAllOrNothing(renames: Rename[]): void {
  const done: Rename[] = [];
  try {
    for (const rename of renames) {
      renameWithRetrySync(rename.from, rename.to);
      done.unshift(rename);
    }
  } catch (error) {
    for (const { from, to } of done) renameWithRetrySync(to, from);
    throw error;
  }
}
