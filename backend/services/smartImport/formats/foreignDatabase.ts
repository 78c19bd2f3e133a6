import { existsSync } from 'node:fs';
import { copyFile, mkdtemp } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { readFileHead } from '@backend/utils/files/readFileHead';
import { removeFolderQuietly } from '@backend/utils/files/removeQuietly';
import { errorCode, errorMessage } from '@shared/utils/errorName';
import { sleep } from '@shared/utils/sleep';
import Database from 'better-sqlite3';

const SQLITE_MAGIC = 'SQLite format 3\0';
const WAL_FLAG = { offset: 18, value: 2 };
const BUSY_RETRY_MS = 100;

export type Row = Record<string, unknown>;

export async function isSqliteFile(path: string): Promise<boolean> {
  const head = await readFileHead(path, SQLITE_MAGIC.length).catch(() => null);
  return head?.toString('latin1') === SQLITE_MAGIC;
}

export function isLockedError(error: unknown): boolean {
  return errorCode(error) === 'SQLITE_BUSY' || /locked/i.test(errorMessage(error));
}

type Read<T> = (query: (sql: string) => Row[]) => T;

/** A view, a virtual table or a computed column is SQL of the file's own, which could hold the main process for good. */
function requirePlainTables(db: Database.Database, sql: string): void {
  const findComputed = db.prepare(`
    SELECT 1 FROM pragma_table_list(@table) WHERE type != 'table'
    UNION ALL SELECT 1 FROM pragma_table_xinfo(@table) WHERE hidden
  `);

  for (const [, table] of sql.matchAll(/\b(?:FROM|JOIN) (\w+)/g)) {
    if (findComputed.get({ table })) throw new Error(`${table} is not a plain table`);
  }
}

function readNow<T>(path: string, read: Read<T>): T {
  const db = new Database(path, { readonly: true, fileMustExist: true, timeout: 0 });
  try {
    return read((sql) => {
      requirePlainTables(db, sql);
      return db.prepare<[], Row>(sql).all();
    });
  } finally {
    db.close();
  }
}

/** SQLite's own wait would hold the whole main process, and with it every video on the screens. */
async function readWhenUnlocked<T>(path: string, busyTimeoutMs: number, read: Read<T>): Promise<T> {
  for (let waitedMs = 0; ; waitedMs += BUSY_RETRY_MS) {
    try {
      return readNow(path, read);
    } catch (error) {
      if (!isLockedError(error) || waitedMs >= busyTimeoutMs) throw error;
    }
    await sleep(BUSY_RETRY_MS);
  }
}

/** Runs queries on another program's database without leaving a trace in its folder. */
export async function readForeignDatabase<T>(path: string, busyTimeoutMs: number, read: Read<T>): Promise<T> {
  const head = await readFileHead(path, WAL_FLAG.offset + 1);
  if (head[WAL_FLAG.offset] !== WAL_FLAG.value) return readWhenUnlocked(path, busyTimeoutMs, read);

  // Even a read-only connection makes side files beside a database in WAL mode.
  const folder = await mkdtemp(join(tmpdir(), 'orvane-import-'));
  try {
    const copy = join(folder, 'copy.db');
    await copyFile(path, copy);
    if (existsSync(`${path}-wal`)) await copyFile(`${path}-wal`, `${copy}-wal`);
    return readNow(copy, read);
  } finally {
    await removeFolderQuietly(folder);
  }
}

/** A column as text, whatever it was stored as; undefined when it is empty, null or not there. */
export function textColumn(value: unknown, blobEncoding: BufferEncoding = 'utf8'): string | undefined {
  return (Buffer.isBuffer(value) ? value.toString(blobEncoding) : String(value ?? '')) || undefined;
}
