import { DAY_MS } from '../utils/durations';

export const RETENTION_DAYS = 30;
export const RETENTION_MS = RETENTION_DAYS * DAY_MS;

/** The cap on deleted media. Songs and decks are a few kilobytes each and never count towards it. */
export const MAX_TRASH_BYTES = 5 * 1024 ** 3;

/** An item deleted strictly before this time has expired. */
export function expiryCutoff(now = Date.now()): number {
  return now - RETENTION_MS;
}
