import type { PlanItemRow, PlanItemState } from '@shared/serviceLedger/planItem';

/** The operator's own mark stands, and what the song follower has begun is left to it. */
function mayMark({ state, setBy }: PlanItemRow): boolean {
  return setBy !== 'user' && (state === 'PENDING' || setBy === 'auto');
}

export function withAiredChild(row: PlanItemRow, childId: string): PlanItemRow {
  const { airedChildIds = [] } = row;
  return airedChildIds.includes(childId) ? row : { ...row, airedChildIds: [...airedChildIds, childId] };
}

/** The row once one of its slides was on the screens. A slide that stands alone has no `childIds`. */
export function afterAiring(
  before: PlanItemRow,
  slideId: string,
  childIds: readonly string[] | null,
): PlanItemRow {
  const row = childIds ? withAiredChild(before, slideId) : before;
  if (!mayMark(row)) return row;

  return withShownState(row, childIds);
}

/** The row of an item that was under way when the song follower left it. From there on its slides tick it off again. */
export function afterFollowing(row: PlanItemRow, childIds: readonly string[] | null): PlanItemRow {
  return row.state === 'ACTIVE' ? withShownState(row, childIds) : row;
}

function withShownState(row: PlanItemRow, childIds: readonly string[] | null): PlanItemRow {
  const isWhole = childIds?.every((id) => row.airedChildIds?.includes(id)) ?? true;
  const state: PlanItemState = isWhole ? 'DONE' : 'PARTIAL';
  return state === row.state ? row : { ...row, state, setBy: 'auto' };
}
