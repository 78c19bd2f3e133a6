import type { PlanItemRow } from '@shared/serviceLedger/planItem';

const RANK = { auto: 1, follower: 2, user: 3 };

function rankOf({ setBy, state }: PlanItemRow): number {
  if (setBy) return RANK[setBy];
  return state === 'PENDING' ? 0 : RANK.follower;
}

const activeAt = (row: PlanItemRow) => row.lastActiveWallMs ?? row.firstActiveWallMs;

function isNewer(cloud: PlanItemRow, local: PlanItemRow): boolean {
  const [theirs, ours] = [activeAt(cloud), activeAt(local)];
  return theirs !== null && (ours === null || theirs > ours);
}

/**
 * One item as two computers know it. What aired on either has aired. Of the states the operator's wins, then the later;
 * but what is on the screens here stays. Answers the local row itself when nothing changed.
 */
export function mergeChecklistEntry(local: PlanItemRow, cloud: PlanItemRow): PlanItemRow {
  const aired = local.airedChildIds ?? [];
  const airedElsewhere = (cloud.airedChildIds ?? []).filter((id) => !aired.includes(id));
  const merged =
    airedElsewhere.length > 0 ? { ...local, airedChildIds: [...aired, ...airedElsewhere] } : local;

  const advantage = rankOf(cloud) - rankOf(local);
  const cloudWins = local.state !== 'ACTIVE' && (advantage > 0 || (advantage === 0 && isNewer(cloud, local)));
  if (!cloudWins) return merged;

  const { state, setBy, firstActiveWallMs, lastActiveWallMs } = cloud;
  const isSameState = state === local.state && (local.coverage !== null || cloud.coverage !== null);
  return {
    ...merged,
    state,
    setBy,
    firstActiveWallMs: firstActiveWallMs ?? local.firstActiveWallMs,
    lastActiveWallMs: lastActiveWallMs ?? local.lastActiveWallMs,
    coverage: isSameState ? Math.max(local.coverage ?? 0, cloud.coverage ?? 0) : cloud.coverage,
  };
}
