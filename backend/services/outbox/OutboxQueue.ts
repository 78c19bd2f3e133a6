import type { Connection } from '@backend/db/sqliteSafety/connection';
import { createLogger } from '@backend/utils/logger';

/** The names are fixed by the owning module and written into SQL as they are; they never come from input. */
interface OutboxOptions {
  /** The queue's own connection, which it closes. */
  db: Connection;
  tableName: string;
  dedupColumn: string;
  /** The most rows kept; the oldest are evicted beyond it. */
  cap: number;
  pruneAgeMs: number;
  /** Lets a newer entry replace the pending one with the same coalesce key. */
  coalescing?: boolean;
  retryIndexName?: string;
  loggerContext?: string;
}

interface QueuedRow<Payload> {
  id: number;
  dedupKey: string;
  /** Null when the stored text does not parse. */
  payload: Payload | null;
  attempts: number;
  createdAt: number;
}

type StoredRow = Omit<QueuedRow<never>, 'payload'> & { payload: string };

/** Longer than any wait between attempts: a retry time beyond it was set while the clock ran ahead. */
const LONGEST_WAIT_MS = 2 * 60 * 60 * 1000;

/** A durable first-in-first-out queue with retries, for work that must survive a restart on its way to the cloud. */
export class OutboxQueue<Payload> {
  private readonly db: Connection;
  private readonly statements: ReturnType<typeof prepareStatements>;

  constructor(private readonly options: OutboxOptions) {
    const { db, tableName, coalescing = false } = options;

    this.db = db;
    createTable(this.db, options);
    this.statements = prepareStatements(this.db, options);

    createLogger(options.loggerContext ?? `Outbox:${tableName}`).info('Outbox queue initialized', {
      table: tableName,
      coalescing,
    });
  }

  /** A dedup key that is already queued is ignored. A replaced row keeps its place, attempts and retry time. */
  enqueue(dedupKey: string, payload: Payload, coalesceKey?: string): void {
    if (!dedupKey) throw new Error(`OutboxQueue(${this.options.tableName}).enqueue: dedup key is required`);

    this.statements.insert.run({
      dedupKey,
      payload: JSON.stringify(payload),
      now: Date.now(),
      coalesceKey: coalesceKey || null,
    });

    const surplus = this.size() - this.options.cap;
    if (surplus > 0) this.statements.evict.run(surplus);
  }

  /** The oldest rows that are due. They stay queued until they are removed. */
  takeNextBatch(count: number): QueuedRow<Payload>[] {
    const now = Date.now();
    return this.statements.due.all(now, now + LONGEST_WAIT_MS, count).map((row) => parseRow(row));
  }

  /** Removes delivered rows, but not one that a newer entry replaced while it was being sent. */
  removeDelivered(rows: readonly QueuedRow<Payload>[]): void {
    this.db.transaction(() => {
      for (const { dedupKey } of rows) this.statements.removeByKey.run(dedupKey);
    })();
  }

  /** Removes rows whatever they hold now. */
  removeByIds(ids: readonly number[]): void {
    this.statements.removeByIds.run(JSON.stringify(ids));
  }

  /** Counts a failed attempt; `computeBackoff` gives the time of the next one from the new count. */
  bumpAttempts(rows: readonly QueuedRow<Payload>[], computeBackoff: (attempts: number) => number): void {
    this.db.transaction(() => {
      for (const { id, attempts } of rows) this.statements.bump.run(computeBackoff(attempts + 1), id);
    })();
  }

  /** Whatever waits for its next attempt is due now. */
  makeDue(): void {
    this.statements.makeDue.run();
  }

  prune(): number {
    return this.statements.prune.run(Date.now() - this.options.pruneAgeMs).changes;
  }

  /** The row pending under the key, due or not. */
  peekByCoalesceKey(coalesceKey: string): QueuedRow<Payload> | null {
    const { peek } = this.statements;
    if (!peek)
      throw new Error(`OutboxQueue(${this.options.tableName}).peekByCoalesceKey: queue is not coalescing`);

    const row = peek.get(coalesceKey);
    return row ? parseRow(row) : null;
  }

  size(): number {
    return this.statements.size.get()?.size ?? 0;
  }

  oldestCreatedAt(): number | null {
    return this.statements.oldest.get()?.oldest ?? null;
  }

  purgeAll(): number {
    return this.statements.purge.run().changes;
  }

  close(): void {
    this.db.close();
  }
}

function parseRow<Payload>(row: StoredRow): QueuedRow<Payload> {
  try {
    return { ...row, payload: JSON.parse(row.payload) };
  } catch {
    return { ...row, payload: null };
  }
}

function createTable(
  db: Connection,
  { tableName, dedupColumn, coalescing, retryIndexName }: OutboxOptions,
): void {
  db.exec(`
    CREATE TABLE IF NOT EXISTS ${tableName} (
      id INTEGER PRIMARY KEY AUTOINCREMENT,
      ${dedupColumn} TEXT NOT NULL UNIQUE,
      payload TEXT NOT NULL,
      created_at INTEGER NOT NULL,
      attempts INTEGER NOT NULL DEFAULT 0,
      next_retry_at INTEGER NOT NULL DEFAULT 0
      ${coalescing ? ', coalesce_key TEXT' : ''}
    );
    CREATE INDEX IF NOT EXISTS ${retryIndexName ?? `idx_${tableName}_next_retry`} ON ${tableName} (next_retry_at);
  `);

  if (coalescing) {
    db.exec(
      `CREATE UNIQUE INDEX IF NOT EXISTS idx_${tableName}_coalesce ON ${tableName} (coalesce_key) WHERE coalesce_key IS NOT NULL`,
    );
  }
}

function prepareStatements(
  db: Connection,
  { tableName: table, dedupColumn: key, coalescing }: OutboxOptions,
) {
  const select = `SELECT id, ${key} AS dedupKey, payload, attempts, created_at AS createdAt FROM ${table}`;

  const insert = coalescing
    ? `INSERT INTO ${table} (${key}, payload, created_at, coalesce_key) VALUES (@dedupKey, @payload, @now, @coalesceKey)
       ON CONFLICT (${key}) DO NOTHING
       ON CONFLICT (coalesce_key) WHERE coalesce_key IS NOT NULL
       DO UPDATE SET ${key} = excluded.${key}, payload = excluded.payload, created_at = excluded.created_at`
    : `INSERT INTO ${table} (${key}, payload, created_at) VALUES (@dedupKey, @payload, @now) ON CONFLICT (${key}) DO NOTHING`;

  return {
    insert: db.prepare(insert),
    evict: db.prepare(`DELETE FROM ${table} WHERE id IN (SELECT id FROM ${table} ORDER BY id LIMIT ?)`),
    due: db.prepare<[number, number, number], StoredRow>(
      `${select} WHERE next_retry_at <= ? OR next_retry_at > ? ORDER BY id LIMIT ?`,
    ),
    peek: coalescing ? db.prepare<[string], StoredRow>(`${select} WHERE coalesce_key = ?`) : null,
    removeByKey: db.prepare(`DELETE FROM ${table} WHERE ${key} = ?`),
    removeByIds: db.prepare(`DELETE FROM ${table} WHERE id IN (SELECT value FROM json_each(?))`),
    bump: db.prepare(`UPDATE ${table} SET attempts = attempts + 1, next_retry_at = ? WHERE id = ?`),
    makeDue: db.prepare(`UPDATE ${table} SET next_retry_at = 0 WHERE next_retry_at > 0`),
    prune: db.prepare(`DELETE FROM ${table} WHERE created_at < ?`),
    size: db.prepare<[], { size: number }>(`SELECT COUNT(*) AS size FROM ${table}`),
    oldest: db.prepare<[], { oldest: number | null }>(`SELECT MIN(created_at) AS oldest FROM ${table}`),
    purge: db.prepare(`DELETE FROM ${table}`),
  };
}
