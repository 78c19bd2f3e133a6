/*
 * Remembers in localStorage, for each nudge id, how often it was shown, when it last was and how
 * it was last closed, and tells from that whether it must stay away. The store asks before it
 * shows a nudge, then records the show and later the dismissal.
 */
import { DAY_MS } from '@shared/utils/durations';
import { z } from 'zod';
import type { NudgeDismissal } from './notices';

const MAX_SHOWS = 5;
const QUIET_DAYS: Record<NudgeDismissal, number> = { explicit: 7, auto: 3, cta: 3 };

const nudgeRecord = z.object({
  totalShows: z.number(),
  lastShownAt: z.number(),
  lastDismissType: z.enum(['explicit', 'auto', 'cta']).nullable(),
});
type NudgeRecord = z.infer<typeof nudgeRecord>;

const storageKey = (id: string) => `nudge_${id}`;

function readRecord(id: string): NudgeRecord {
  try {
    return nudgeRecord.parse(JSON.parse(localStorage.getItem(storageKey(id)) ?? ''));
  } catch {
    // A missing entry, broken JSON and a record of the wrong shape all end here and count as never
    // shown.
    return { totalShows: 0, lastShownAt: 0, lastDismissType: null };
  }
}

function writeRecord(id: string, record: NudgeRecord): void {
  try {
    localStorage.setItem(storageKey(id), JSON.stringify(record));
  } catch {
    // At worst the suggestion is made once more than it should be.
  }
}

export function isNudgeCapped(id: string): boolean {
  const { totalShows, lastShownAt, lastDismissType } = readRecord(id);
  if (totalShows >= MAX_SHOWS) return true;
  // Quiet days count from the last show, not from the closing: after "explicit", 6.9 days is still
  // capped and 7 is not.
  return lastDismissType !== null && (Date.now() - lastShownAt) / DAY_MS < QUIET_DAYS[lastDismissType];
}

export function recordNudgeShown(id: string): void {
  const record = readRecord(id);
  writeRecord(id, { ...record, totalShows: record.totalShows + 1, lastShownAt: Date.now() });
}

export function recordNudgeDismissed(id: string, lastDismissType: NudgeDismissal): void {
  writeRecord(id, { ...readRecord(id), lastDismissType });
}
