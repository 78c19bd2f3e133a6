import { formatConflictDate } from '@shared/sync/conflictDate';

const MAX_CONFLICTED_TITLE_LENGTH = 200;

/** The name of the losing half of a clash. The item's own title is cut when both do not fit, never the clause. */
export function buildConflictedCopyTitle(title: string, seatName: string, at = new Date()): string {
  const stamp = [seatName.trim(), formatConflictDate(at)].filter(Boolean).join(', ');
  const clause = ` (conflicted copy — ${stamp})`;
  const room = Math.max(0, MAX_CONFLICTED_TITLE_LENGTH - clause.length);

  const decorated = title.trim().slice(0, room) + clause;
  return decorated.trimStart().slice(0, MAX_CONFLICTED_TITLE_LENGTH);
}
