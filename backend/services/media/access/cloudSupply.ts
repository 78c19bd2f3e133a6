/** What media sync can say of files that are not on this computer. */
export interface MediaLocalSupply {
  running: boolean;
  online: boolean;
  /** Items of the church's cloud that are not on this disk yet. */
  incomingLocalIds: Iterable<string>;
  /** Items still being matched while the cloud's list is incomplete. */
  checkingIds: Iterable<string>;
  listComplete: boolean;
}

/** The items that media sync can still bring to this computer. */
export interface CloudSupply {
  ids: ReadonlySet<string>;
  /** Sync cannot tell yet. */
  unknown: boolean;
}

export const NOTHING_COMING: CloudSupply = { ids: new Set(), unknown: false };

/** Sync gets the benefit of the doubt only at the first check of a run, when it may still be starting. */
function cloudSupplyFromLocalSupply(supply: MediaLocalSupply | null, firstCheck: boolean): CloudSupply {
  if (!supply?.online) return NOTHING_COMING;
  if (firstCheck && !(supply.running && supply.listComplete)) return { ids: new Set(), unknown: true };
  if (!supply.running) return NOTHING_COMING;

  return { ids: new Set([...supply.incomingLocalIds, ...supply.checkingIds]), unknown: false };
}

export function createCloudSupplyReader(read: () => MediaLocalSupply | null): () => CloudSupply {
  let checks = 0;

  return () => cloudSupplyFromLocalSupply(read(), checks++ === 0);
}
