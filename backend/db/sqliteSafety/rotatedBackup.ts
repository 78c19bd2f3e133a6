import { closeSync, existsSync, openSync, readSync, renameSync, rmSync, statSync } from 'node:fs';
import type { Connection } from './connection';
import {
  BACKUP_GENERATIONS,
  backupPath,
  removeWithSideFiles,
  renameDurably,
  type SqliteFileSet,
} from './sqliteFiles';

const COMPARE_CHUNK_BYTES = 1024 * 1024;

type BackupResult = { written: false; reason: 'unchanged' } | { written: true; rotated: boolean };

/** Snapshots the database as the newest generation and moves history down by one. */
export function writeRotatedBackup(db: Connection, files: SqliteFileSet): void {
  rotateIn(snapshot(db, files), files);
}

/**
 * Snapshots the database unless the newest generation already holds the same bytes. While generation 1
 * is younger than `historyMinAgeMs` only the newest is refreshed, so a run of restarts on one morning
 * cannot push last week out of the history.
 */
export function writeRotatedBackupIfChanged(
  db: Connection,
  files: SqliteFileSet,
  { historyMinAgeMs, now = Date.now() }: { historyMinAgeMs?: number; now?: number } = {},
): BackupResult {
  const temp = snapshot(db, files);
  const newest = backupPath(files, 0);

  if (existsSync(newest)) {
    if (sameBytes(temp, newest)) {
      removeWithSideFiles(temp);
      return { written: false, reason: 'unchanged' };
    }

    const previous = statSync(backupPath(files, 1), { throwIfNoEntry: false });
    if (historyMinAgeMs !== undefined && previous && now - previous.mtimeMs < historyMinAgeMs) {
      renameDurably(temp, newest, files.dir);
      return { written: true, rotated: false };
    }
  }

  rotateIn(temp, files);
  return { written: true, rotated: true };
}

function snapshot(db: Connection, files: SqliteFileSet): string {
  const temp = `${backupPath(files, 0)}.tmp`;
  removeWithSideFiles(temp);
  db.prepare('VACUUM INTO ?').run(temp);
  return temp;
}

function rotateIn(temp: string, files: SqliteFileSet): void {
  for (let generation = BACKUP_GENERATIONS - 1; generation > 0; generation--) {
    const from = backupPath(files, generation - 1);
    if (existsSync(from)) moveWithJournal(from, backupPath(files, generation));
  }
  renameDurably(temp, backupPath(files, 0), files.dir);
}

/** SQLite rolls a leftover journal back into whatever file bears its name, so it must travel with its own. */
function moveWithJournal(from: string, to: string): void {
  rmSync(`${to}-journal`, { force: true });
  if (existsSync(`${from}-journal`)) renameSync(`${from}-journal`, `${to}-journal`);
  renameSync(from, to);
}

function sameBytes(leftPath: string, rightPath: string): boolean {
  if (statSync(leftPath).size !== statSync(rightPath).size) return false;

  const leftChunk = Buffer.allocUnsafe(COMPARE_CHUNK_BYTES);
  const rightChunk = Buffer.allocUnsafe(COMPARE_CHUNK_BYTES);

  return withOpenFile(leftPath, (left) =>
    withOpenFile(rightPath, (right) => {
      while (true) {
        const length = readSync(left, leftChunk);
        if (length !== readSync(right, rightChunk)) return false;
        if (length === 0) return true;
        if (leftChunk.compare(rightChunk, 0, length, 0, length) !== 0) return false;
      }
    }),
  );
}

function withOpenFile<T>(path: string, read: (descriptor: number) => T): T {
  const descriptor = openSync(path, 'r');
  try {
    return read(descriptor);
  } finally {
    closeSync(descriptor);
  }
}
