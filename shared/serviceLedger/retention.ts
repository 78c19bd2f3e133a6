import type { PlanItemRow } from './planItem';

const HOUR_MS = 60 * 60_000;

/** Shorter than a night, so that a service starts without the ticks of last Sunday, or of a rehearsal the evening before. */
export const TICK_RETENTION_MS = 12 * HOUR_MS;
/** The verses that were heard in the morning are no part of the evening's service. */
export const HEARD_RETENTION_MS = 4 * HOUR_MS;

export function isTickOutdated({ lastActiveWallMs }: Pick<PlanItemRow, 'lastActiveWallMs'>): boolean {
  return lastActiveWallMs !== null && lastActiveWallMs < Date.now() - TICK_RETENTION_MS;
}

export function isHeardOutdated(heardAtWallMs: number): boolean {
  return heardAtWallMs < Date.now() - HEARD_RETENTION_MS;
}
