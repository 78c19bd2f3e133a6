import type { MediaNeeds } from '../engine/MediaNeeds';

export interface Transfer {
  /** The working service shows the file, or somebody waits for it. */
  isUrgent: boolean;
  bytes: number;
}

/** Which file moves first, either way: an urgent one, and then a small one, so that none waits behind a long video. */
export function byUrgency(a: Transfer, b: Transfer): number {
  return Number(b.isUrgent) - Number(a.isUrgent) || a.bytes - b.bytes;
}

/** Answers the same plan until something has changed. */
export function planUntilChange<Plan>(needs: Pick<MediaNeeds, 'revision'>, makePlan: () => Plan): () => Plan {
  let latest: { revision: number; plan: Plan } | undefined;

  return () => {
    if (latest?.revision !== needs.revision) latest = { revision: needs.revision, plan: makePlan() };
    return latest.plan;
  };
}
