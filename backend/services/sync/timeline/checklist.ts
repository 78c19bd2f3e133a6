import type { ChecklistEntry } from '@cloud/sync/timeline';
import type { PlanItemRow } from '@shared/serviceLedger/planItem';

/** As another computer gets them. A row that nobody has touched would look there as if it had been reset. */
export function toChecklistEntries(rows: readonly PlanItemRow[]): ChecklistEntry[] {
  return rows.filter(isTouched).map((row) => ({
    itemId: row.itemId,
    groupId: row.groupId,
    state: row.state,
    setBy: row.setBy ?? 'follower',
    firstActiveWallMs: wholeMs(row.firstActiveWallMs),
    lastActiveWallMs: wholeMs(row.lastActiveWallMs),
    coverage: row.coverage,
    ...(row.airedChildIds?.length && { airedChildIds: row.airedChildIds }),
  }));
}

function isTouched(row: PlanItemRow): boolean {
  const { state, setBy, firstActiveWallMs, lastActiveWallMs, coverage, airedChildIds = [] } = row;
  const hasRun = (firstActiveWallMs ?? lastActiveWallMs ?? coverage) !== null || airedChildIds.length > 0;
  return state !== 'PENDING' || setBy !== undefined || hasRun;
}

/** The server refuses a fraction, and the whole service with it. */
function wholeMs(time: number | null): number | null {
  return time === null ? null : Math.round(time);
}

/**
 * Tells two checklists apart by what another computer needs. How much of an item was heard and when is left out: it
 * changes all the time while a song runs.
 */
export function checklistSignature(checklist: readonly ChecklistEntry[]): string {
  return JSON.stringify(
    checklist
      .map(({ itemId, groupId, state, setBy, airedChildIds = [] }) =>
        JSON.stringify([itemId, groupId, state, setBy, [...airedChildIds].sort()]),
      )
      .sort(),
  );
}
