import type { ChecklistEntry } from '@cloud/sync/timeline';
import { orThrow, type Result } from '@shared/bridge/contract';
import type { FollowerEvent } from '@shared/serviceLedger/followerEvent';
import type { PlanItemRow, PlanItemState } from '@shared/serviceLedger/planItem';
import { isHeardOutdated, isTickOutdated } from '@shared/serviceLedger/retention';
import { errorFields } from '@shared/utils/errorName';
import { useServiceLedgerStore } from '@/stores/autopilot/serviceLedgerStore';
import { afterAiring, afterFollowing, withAiredChild } from '@/utils/autopilot/airing';
import { mergeChecklistEntry } from '@/utils/autopilot/mergeChecklistEntry';
import { ledgerRowOf, type PlanItem } from '@/utils/autopilot/servicePlan';
import { toLedgerAdditionEntry } from '@/utils/autopilot/verses/toLedgerAdditionEntry';
import { additionIdOf, type VerseHistoryEntry } from '@/utils/autopilot/verses/verseHistory';
import { createRendererLogger } from '@/utils/logger';

const FAILURE_WINDOW_MS = 30_000;
/** An item that was last on before so long was on in a rehearsal, or in the service before this one. */
const REHEARSED_MS = 15 * 60_000;

const logger = createRendererLogger('ServiceLedger');

/**
 * The one way to change the checklist: in the page, and in the ledger on disk. Nobody waits for the disk. What the
 * operator marked is never changed by anyone else.
 */
class ServiceLedgerClient {
  /** What an earlier run left of the service. A ledger that cannot be read counts as empty. */
  async load(): Promise<void> {
    try {
      const { planItems, additions } = await orThrow(window.serviceLedgerAPI.load());
      const rows = new Map(planItems.map((row) => [row.itemId, row]));
      useServiceLedgerStore.setState({ isLoaded: true, rows, additions });
    } catch (error) {
      logger.warn('Service ledger load failed — starting with an empty ledger', errorFields(error));
      useServiceLedgerStore.setState({ isLoaded: true });
    }
  }

  getRow(item: PlanItem): PlanItemRow {
    return ledgerRowOf(item, useServiceLedgerStore.getState().rows.get(item.itemId));
  }

  /** The operator's own mark. */
  markUserState(item: PlanItem, state: PlanItemState): void {
    const row: PlanItemRow = { ...this.getRow(item), state, setBy: 'user', lastActiveWallMs: Date.now() };
    this.keep(row);
    this.send(() => window.serviceLedgerAPI.setStateByUser({ item: row }));
  }

  /** The song follower's report that an item has begun, ended or gone on hold. */
  applyState(item: PlanItem, state: PlanItemState, coverage: number | null): void {
    const row = this.getRow(item);
    const lastActiveWallMs = Date.now();
    const wasRehearsed =
      row.lastActiveWallMs !== null && lastActiveWallMs - row.lastActiveWallMs > REHEARSED_MS;
    // One that was unticked is still to come, too.
    const wasUnticked = row.state === 'PENDING' && row.setBy === 'user';
    const isAnew = row.firstActiveWallMs === null || wasUnticked || wasRehearsed;

    this.write({
      ...row,
      ...(row.setBy !== 'user' && { state, setBy: 'follower' }),
      firstActiveWallMs: state === 'ACTIVE' && isAnew ? lastActiveWallMs : row.firstActiveWallMs,
      lastActiveWallMs,
      coverage,
    });
  }

  updateCoverage(item: PlanItem, coverage: number): void {
    this.write({ ...this.getRow(item), coverage, lastActiveWallMs: Date.now() });
  }

  /** Notes what the song follower did, to find out later why. */
  recordFollowerEvent(event: FollowerEvent): void {
    this.send(() => window.serviceLedgerAPI.appendEvent(event));
  }

  /** A slide of the item was on the screens, so that the item is shown in part or whole. */
  markAired(item: PlanItem, slideId: string, childIds: readonly string[] | null): void {
    this.writeAiring(this.getRow(item), (row) => afterAiring(row, slideId, childIds));
  }

  /** The same while the song follower judges how far the item has come. A slide that stands alone has no `childId`. */
  recordAired(item: PlanItem, childId: string | null): void {
    this.writeAiring(this.getRow(item), (row) => (childId === null ? row : withAiredChild(row, childId)));
  }

  /** Nobody reports on the item any more. */
  endFollowing(item: PlanItem, childIds: readonly string[] | null): void {
    const before = this.getRow(item);
    const row = afterFollowing(before, childIds);
    if (row !== before) this.write(row);
  }

  /** What another computer of the church knows of the item. It may have saved the service last Sunday. */
  mergeFromCloud(item: PlanItem, entry: ChecklistEntry): void {
    if (isTickOutdated(entry)) return;
    const local = this.getRow(item);
    const merged = mergeChecklistEntry(local, { ...entry, sectionScope: item.sectionScope });
    if (merged !== local) this.write(merged);
  }

  /** Keeps a verse outside the plan, so that a crash does not take it off the list. */
  addAddition(heard: VerseHistoryEntry): void {
    const [id, wallMs] = [additionIdOf(heard), heard.timestamp];
    const entry = toLedgerAdditionEntry(heard);
    this.send(() => window.serviceLedgerAPI.upsert({ kind: 'addition', id, wallMs, entry }));
  }

  removeAddition(id: string): void {
    useServiceLedgerStore.setState(({ additions }) => ({
      additions: additions.filter((addition) => addition.id !== id),
    }));
    this.send(() => window.serviceLedgerAPI.removeAddition({ id }));
  }

  /** Forgets every tick, and answers the function that brings them back. */
  clear(): () => void {
    const { rows } = useServiceLedgerStore.getState();
    useServiceLedgerStore.setState({ rows: new Map(), additions: [] });
    this.send(() => window.serviceLedgerAPI.clear());

    return () => {
      for (const row of rows.values()) this.write(row);
    };
  }

  /** Forgets what an earlier service left. The ledger on disk does the same whenever it is read. */
  dropOutdated(): void {
    useServiceLedgerStore.setState(({ rows, additions }) => ({
      rows: new Map([...rows].filter(([, row]) => !isTickOutdated(row))),
      additions: additions.filter(({ wallMs }) => !isHeardOutdated(wallMs)),
    }));
  }

  private writeAiring(before: PlanItemRow, change: (row: PlanItemRow) => PlanItemRow): void {
    const row = change(before);
    // A verse that is heard is listed after the item that had begun by then.
    if (row === before && before.firstActiveWallMs !== null) return;

    const lastActiveWallMs = Date.now();
    this.write({ ...row, firstActiveWallMs: row.firstActiveWallMs ?? lastActiveWallMs, lastActiveWallMs });
  }

  private write(row: PlanItemRow): void {
    this.keep(row);
    this.send(() => window.serviceLedgerAPI.upsert({ kind: 'planItem', item: row }));
  }

  private keep(row: PlanItemRow): void {
    useServiceLedgerStore.setState(({ rows }) => ({ rows: new Map(rows).set(row.itemId, row) }));
  }

  /** A slide may be on its way to the screens, so that no failure here may reach the caller. */
  private send(call: () => Promise<Result>): void {
    Promise.try(() => orThrow(call())).catch((error: unknown) => {
      const details = errorFields(error);
      logger.throttle('write-failed', FAILURE_WINDOW_MS, 'error', 'Service ledger write failed', details);
    });
  }
}

export const serviceLedger = new ServiceLedgerClient();
