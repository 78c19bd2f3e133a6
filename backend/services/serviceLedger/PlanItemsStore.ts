/*
 * Stores the checklist rows in plan_items and holds back those that bring only progress.
 * upsertPlanItem compares a row's state with the one last written in this run: a new state goes to
 * #write at once, while the same state waits in #deferred until its timer or flushPending writes
 * it. #write is the one way into the table, and it records the state only after the statement
 * succeeded. Whoever reads the rows or ends the run has to call flushPending first, or up to 30
 * seconds of progress are not in them.
 */
import type { Connection } from '@backend/db/sqliteSafety/connection';
import { createLogger } from '@backend/utils/logger';
import type { PlanItemRow, PlanItemState } from '@shared/serviceLedger/planItem';
import { isTickOutdated, TICK_RETENTION_MS } from '@shared/serviceLedger/retention';
import { errorFields } from '@shared/utils/errorName';

const COVERAGE_COALESCE_MS = 30_000;

interface StoredRow {
  item_id: string;
  group_id: string | null;
  section_scope: string | null;
  state: PlanItemState;
  first_active_wall_ms: number | null;
  last_active_wall_ms: number | null;
  coverage: number | null;
  set_by: string | null;
  aired_child_ids: string | null;
}

interface DeferredWrite {
  row: PlanItemRow;
  timer: NodeJS.Timeout;
}

const log = createLogger('ServiceLedger');

/**
 * The checklist's rows. The song follower reports on every tick how much it has heard, so a row whose state stays the
 * same is written at most every 30 seconds. A change of state is written at once.
 */
export class PlanItemsStore {
  /**
   * States written since this store was made or last reset, not what the table holds from before;
   * the first report of an item therefore counts as a change.
   */
  readonly #writtenStates = new Map<string, PlanItemState>();
  readonly #deferred = new Map<string, DeferredWrite>();

  constructor(
    private readonly db: Connection,
    private readonly touchSavedAt: () => void,
  ) {}

  /** Without those of an earlier service, since the program may have been open since then. */
  readPlanItems(): PlanItemRow[] {
    const rows = this.db.prepare<[], StoredRow>('SELECT * FROM plan_items').all().map(toPlanItemRow);
    return rows.filter((row) => !isTickOutdated(row));
  }

  /** Answers whether the state changed, or was first written in this run. */
  upsertPlanItem(row: PlanItemRow): boolean {
    if (this.#writtenStates.get(row.itemId) !== row.state) {
      // A waiting row is older than this one and would overwrite it when its timer fires.
      this.#dropDeferred(row.itemId);
      this.#write(row);
      return true;
    }

    const deferred = this.#deferred.get(row.itemId);
    // Only the row is swapped, and the timer keeps running. Restarting it at each tick would put
    // the write off for as long as reports come in.
    if (deferred) deferred.row = row;
    else this.#defer(row);
    return false;
  }

  /** The operator's own mark. */
  setPlanItemStateByUser(row: PlanItemRow): void {
    this.#dropDeferred(row.itemId);
    this.#write({ ...row, setBy: 'user' });
  }

  pruneEarlierServices(): void {
    // A row with no last active time is kept, since a comparison with NULL is not true in SQL.
    this.db
      .prepare('DELETE FROM plan_items WHERE last_active_wall_ms < ?')
      .run(Date.now() - TICK_RETENTION_MS);
  }

  flushPending(): void {
    const rows = [...this.#deferred.values()].map(({ row }) => row);
    this.#dropAllDeferred();
    for (const row of rows) this.#write(row);
  }

  /** Forgets what waits to be written, so that nothing comes back after the rows were cleared. */
  resetState(): void {
    this.#dropAllDeferred();
    this.#writtenStates.clear();
  }

  #defer(row: PlanItemRow): void {
    const timer = setTimeout(() => this.#writeDeferred(row.itemId), COVERAGE_COALESCE_MS);
    // A waiting write does not keep the process alive.
    timer.unref();
    this.#deferred.set(row.itemId, { row, timer });
  }

  #writeDeferred(itemId: string): void {
    const deferred = this.#deferred.get(itemId);
    if (!deferred) return;

    this.#deferred.delete(itemId);
    // Runs from a timer, where an error would reach no caller.
    try {
      this.#write(deferred.row);
    } catch (error) {
      log.warn('Service ledger progress could not be written', errorFields(error));
    }
  }

  #dropDeferred(itemId: string): void {
    clearTimeout(this.#deferred.get(itemId)?.timer);
    this.#deferred.delete(itemId);
  }

  #dropAllDeferred(): void {
    for (const itemId of [...this.#deferred.keys()]) this.#dropDeferred(itemId);
  }

  /**
   * A row without setBy is inserted as 'follower' but leaves the set_by of an existing row alone,
   * so a later report does not erase 'user'.
   */
  #write(row: PlanItemRow): void {
    this.db
      .prepare(
        `INSERT INTO plan_items
           (item_id, group_id, section_scope, state, first_active_wall_ms, last_active_wall_ms, coverage, set_by,
            aired_child_ids)
         VALUES (@itemId, @groupId, @sectionScope, @state, @firstActiveWallMs, @lastActiveWallMs, @coverage,
           COALESCE(@setBy, 'follower'), @airedChildIds)
         ON CONFLICT (item_id) DO UPDATE SET
           group_id = excluded.group_id,
           section_scope = excluded.section_scope,
           state = excluded.state,
           first_active_wall_ms = excluded.first_active_wall_ms,
           last_active_wall_ms = excluded.last_active_wall_ms,
           coverage = excluded.coverage,
           set_by = COALESCE(@setBy, set_by),
           aired_child_ids = excluded.aired_child_ids`,
      )
      .run({
        ...row,
        setBy: row.setBy ?? null,
        airedChildIds: row.airedChildIds ? JSON.stringify(row.airedChildIds) : null,
      });

    this.#writtenStates.set(row.itemId, row.state);
    this.touchSavedAt();
  }
}

function toPlanItemRow(stored: StoredRow): PlanItemRow {
  const airedChildIds = readIds(stored.aired_child_ids);

  return {
    itemId: stored.item_id,
    groupId: stored.group_id,
    sectionScope: stored.section_scope,
    state: stored.state,
    firstActiveWallMs: stored.first_active_wall_ms,
    lastActiveWallMs: stored.last_active_wall_ms,
    coverage: stored.coverage,
    setBy: stored.set_by === 'user' || stored.set_by === 'auto' ? stored.set_by : 'follower',
    ...(airedChildIds && { airedChildIds }),
  };
}

function readIds(json: string | null): string[] | null {
  if (!json) return null;
  try {
    const ids: unknown = JSON.parse(json);
    // One element that is not a string voids the whole list, and toPlanItemRow then leaves the
    // field out.
    return Array.isArray(ids) && ids.every((id) => typeof id === 'string') ? ids : null;
  } catch {
    return null;
  }
}
