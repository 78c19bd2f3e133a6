/*
 * Keeps verses that were heard outside the plan in the additions table, one row for each id, with
 * a JSON payload and the time it was heard. Entries are cut down by toAdditionPayload on the way
 * in and checked by ledgerAdditionSchema on the way out. Adding, removing and clearing call
 * touchSavedAt after the statement, so one that throws leaves the saved time as it was.
 */
import type { Connection } from '@backend/db/sqliteSafety/connection';
import { createLogger } from '@backend/utils/logger';
import { type LedgerAdditionRow, ledgerAdditionSchema } from '@shared/serviceLedger/addition';
import { HEARD_RETENTION_MS, isHeardOutdated } from '@shared/serviceLedger/retention';
import { errorFields } from '@shared/utils/errorName';
import { toAdditionPayload } from './toAdditionPayload';

const log = createLogger('ServiceLedger');

/** The verses that were heard without being in the plan. */
export class AdditionsStore {
  constructor(
    private readonly db: Connection,
    private readonly touchSavedAt: () => void,
  ) {}

  /** Those of the service under way, oldest first. */
  readAll(): LedgerAdditionRow[] {
    return this.db
      .prepare<[], { id: string; payload: string; wall_ms: number }>(
        'SELECT id, payload, wall_ms FROM additions ORDER BY wall_ms',
      )
      .all()
      .filter(({ wall_ms: wallMs }) => !isHeardOutdated(wallMs))
      .flatMap(({ id, payload, wall_ms: wallMs }) => {
        // A row that is not JSON or does not fit the schema costs only itself: the empty array
        // drops it out of flatMap's result.
        try {
          return { id, payload: ledgerAdditionSchema.parse(JSON.parse(payload)), wallMs };
        } catch (error) {
          log.warn('Skipping corrupt addition row', { id, ...errorFields(error) });
          return [];
        }
      });
  }

  /** The entry is the page's own, of any shape. Only what the ledger may hold is taken from it. */
  addAddition(id: string, rawEntry: unknown, wallMs: number): void {
    this.db
      .prepare(
        `INSERT INTO additions (id, payload, wall_ms) VALUES (?, ?, ?)
         ON CONFLICT (id) DO UPDATE SET payload = excluded.payload, wall_ms = excluded.wall_ms`,
      )
      .run(id, JSON.stringify(toAdditionPayload(rawEntry, id)), wallMs);
    this.touchSavedAt();
  }

  removeAddition(id: string): void {
    this.db.prepare('DELETE FROM additions WHERE id = ?').run(id);
    this.touchSavedAt();
  }

  clearAdditions(): void {
    this.db.exec('DELETE FROM additions');
    this.touchSavedAt();
  }

  /**
   * Leaves the saved time alone. readAll filters by age too, since rows go on ageing after this
   * has run.
   */
  pruneStaleAdditions(): void {
    this.db.prepare('DELETE FROM additions WHERE wall_ms < ?').run(Date.now() - HEARD_RETENTION_MS);
  }
}
