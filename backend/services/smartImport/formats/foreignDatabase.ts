import { copyFileSync, existsSync, mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { readFileHead } from '@backend/utils/readFileHead';
import Database from 'better-sqlite3';

const SQLITE_MAGIC = 'SQLite format 3\0';
const WAL_FLAG = { offset: 18, value: 2 };

export type Row = Record<string, unknown>;

export async function isSqliteFile(path: string): Promise<boolean> {
  const head = await readFileHead(path, SQLITE_MAGIC.length).catch(() => null);
  return head?.toString('latin1') === SQLITE_MAGIC;
}

/** Runs queries on another program's database without leaving a trace in its folder. */
export async function readForeignDatabase<T>(
  path: string,
  busyTimeoutMs: number,
  read: (query: (sql: string) => Row[]) => T,
): Promise<T> {
  const readFrom = (file: string) => {
    const db = new Database(file, { readonly: true, fileMustExist: true, timeout: busyTimeoutMs });
    try {
      return read((sql) => db.prepare<[], Row>(sql).all());
    } finally {
      db.close();
    }
  };

  const head = await readFileHead(path, WAL_FLAG.offset + 1);
  if (head[WAL_FLAG.offset] !== WAL_FLAG.value) return readFrom(path);

  // Even a read-only connection makes side files beside a database in WAL mode.
  const folder = mkdtempSync(join(tmpdir(), 'orvane-import-'));
  try {
    const copy = join(folder, 'copy.db');
    copyFileSync(path, copy);
    if (existsSync(`${path}-wal`)) copyFileSync(`${path}-wal`, `${copy}-wal`);
    return readFrom(copy);
  } finally {
    rmSync(folder, { recursive: true, force: true });
  }
}

/** A column as text, whatever it was stored as; undefined when it is empty, null or not there. */
export function textColumn(value: unknown, blobEncoding: BufferEncoding = 'utf8'): string | undefined {
  return (Buffer.isBuffer(value) ? value.toString(blobEncoding) : String(value ?? '')) || undefined;
}
