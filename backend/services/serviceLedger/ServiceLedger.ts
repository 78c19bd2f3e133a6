import type { Connection } from '@backend/db/sqliteSafety/connection';
import type { LedgerAdditionRow } from '@shared/serviceLedger/addition';
import type { PlanItemRow } from '@shared/serviceLedger/planItem';
import { AdditionsStore } from './AdditionsStore';
import { FollowerEventsStore } from './FollowerEventsStore';
import { PlanItemsStore } from './PlanItemsStore';
import { openServiceLedgerDb, readMeta, SCHEMA_VERSION, touchSavedAt } from './serviceLedgerDb';

export interface LedgerSnapshot {
  schemaVersion: number;
  savedAtWallMs: number | null;
  planItems: PlanItemRow[];
  additions: LedgerAdditionRow[];
}

/**
 * How far the service under way has come, so that a restart in the middle of it picks up where it was. The file holds
 * ids, states, numbers and times only: nothing that was said, sung or shown.
 */
export class ServiceLedger {
  readonly planItems: PlanItemsStore;
  readonly additions: AdditionsStore;
  readonly followerEvents: FollowerEventsStore;
  readonly #db: Connection;

  constructor(dbPath: string) {
    this.#db = openServiceLedgerDb(dbPath);

    const touch = () => touchSavedAt(this.#db);
    this.planItems = new PlanItemsStore(this.#db, touch);
    this.additions = new AdditionsStore(this.#db, touch);
    this.followerEvents = new FollowerEventsStore(this.#db);

    this.planItems.pruneEarlierServices();
    this.followerEvents.pruneOldFollowerEvents();
    this.additions.pruneStaleAdditions();
  }

  /** What the page starts from. A page that reloads must find also what it sent last. */
  load(): LedgerSnapshot {
    this.planItems.flushPending();
    const savedAt = readMeta(this.#db, 'savedAtWallMs');

    return {
      schemaVersion: SCHEMA_VERSION,
      savedAtWallMs: savedAt ? Number(savedAt) : null,
      planItems: this.readPlanItems(),
      additions: this.additions.readAll(),
    };
  }

  readPlanItems(): PlanItemRow[] {
    return this.planItems.readPlanItems();
  }

  /** Forgets the service. The follower's events stay. */
  clear(): void {
    this.planItems.resetState();
    this.#db.transaction(() => {
      this.#db.exec('DELETE FROM plan_items');
      this.additions.clearAdditions();
    })();
  }

  /** The next launch starts without the verses that were heard. Only a crash leaves them to come back. */
  endOfRun(): void {
    this.additions.clearAdditions();
    this.planItems.flushPending();
    this.#db.close();
  }
}
