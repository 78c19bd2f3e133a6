import { closeSync, existsSync, openSync, readSync, statSync } from 'node:fs';
import type { Connection } from './connection';
import {
  BACKUP_GENERATIONS,
  backupGenerationPaths,
  backupPath,
  fsyncDirectory,
  fsyncFile,
  type Rename,
  removeWithSideFiles,
  renameAllOrNothing,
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

/**
 * Moves history down as far as the first gap, and the new backup in: all of it or nothing, so that a file which
 * another program holds costs no older backup. The oldest goes last, from a place of its own.
 */
function rotateIn(temp: string, files: SqliteFileSet): void {
  const outgoing = backupPath(files, BACKUP_GENERATIONS);
  removeWithSideFiles(outgoing);

  const renames: Rename[] = [{ from: temp, to: backupPath(files, 0) }];
  for (const [generation, path] of backupGenerationPaths(files).entries()) {
    if (!existsSync(path)) {
      removeWithSideFiles(path);
      break;
    }
    renames.unshift(...withJournal({ from: path, to: backupPath(files, generation + 1) }));
  }

  fsyncFile(temp);
  renameAllOrNothing(renames);
  fsyncDirectory(files.dir);
  removeWithSideFiles(outgoing);
}

/** SQLite rolls a leftover journal back into whatever file bears its name, so it must travel with its own. */
function withJournal({ from, to }: Rename): Rename[] {
  const journal = { from: `${from}-journal`, to: `${to}-journal` };
  return existsSync(journal.from) ? [journal, { from, to }] : [{ from, to }];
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
