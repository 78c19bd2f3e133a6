import type { LibraryItemSyncStatus, LibrarySyncStatusEntry } from '@shared/sync/library';
import type { SyncHealth, TimelineSyncStatus } from '@shared/sync/status';
import { countOf } from '@shared/utils/countOf';
import { ITEM_STATUS, syncReason } from './itemStatus';

export const FIRST_ROWS = 8;

export interface SyncFacts {
  items: Iterable<LibrarySyncStatusEntry>;
  timeline: TimelineSyncStatus;
  health: SyncHealth;
  isSignedOut: boolean;
  isOnline: boolean;
}

interface SyncItemRow extends LibrarySyncStatusEntry {
  reason: string;
  /** It has come to a stop, rather than being on its way. */
  isSettled: boolean;
  canRetry: boolean;
}

export interface SyncPopoverModel {
  summary: { tone: 'error' | 'attention' | 'syncing' | 'idle'; label: string };
  timelineRow: { reason: string; isError: boolean } | null;
  rows: SyncItemRow[];
  /** How many items there are that the rows leave out. */
  overflowCount: number;
}

const LISTED = ['failed', 'attention', 'review', 'syncing'] as const;
const CODE_TELLS_MORE: ReadonlySet<LibraryItemSyncStatus> = new Set(['error', 'too_large', 'storage_full']);

/** What cloud sync has to tell, the most pressing first. */
export function buildSyncPopoverModel(facts: SyncFacts, rowLimit = FIRST_ROWS): SyncPopoverModel {
  const byStanding = Map.groupBy(facts.items, ({ status }) => ITEM_STATUS[status].standing);
  const listed = LISTED.flatMap((standing) => byStanding.get(standing) ?? []);
  const countOf = (standing: (typeof LISTED)[number]) => byStanding.get(standing)?.length ?? 0;

  const { timeline } = facts;
  const isServiceOpen = timeline.enabled && timeline.state !== 'synced';
  const hasServiceFailed = isServiceOpen && timeline.state === 'error';

  return {
    summary: summarize(facts, {
      failed: countOf('failed') + Number(hasServiceFailed),
      attention: countOf('attention'),
      review: countOf('review'),
      // The row of the service's files names those that are on their way.
      syncing:
        countOf('syncing') +
        (byStanding.get('arriving')?.length ?? 0) +
        Number(isServiceOpen && !hasServiceFailed),
    }),
    timelineRow: isServiceOpen
      ? {
          reason: hasServiceFailed ? syncReason(timeline.lastError) : ITEM_STATUS.pending.label,
          isError: hasServiceFailed,
        }
      : null,
    rows: listed.slice(0, rowLimit).map(toRow),
    overflowCount: Math.max(0, listed.length - rowLimit),
  };
}

function summarize(
  { health, isSignedOut, isOnline }: SyncFacts,
  { failed, attention, review, syncing }: Record<(typeof LISTED)[number], number>,
): SyncPopoverModel['summary'] {
  if (isSignedOut) return { tone: 'error', label: 'Signed out' };
  if (isOnline && failed > 0) {
    const label = `Couldn't sync ${countOf(failed, 'item')}. Retry or remove ${failed === 1 ? 'it' : 'them'}.`;
    return { tone: 'error', label };
  }
  if (health.cloudLibraryPaused) return { tone: 'attention', label: 'Cloud Library paused' };
  if (attention > 0) {
    return {
      tone: 'attention',
      label: `${countOf(attention, 'item')} ${attention === 1 ? 'needs' : 'need'} attention`,
    };
  }
  if (review > 0) return { tone: 'attention', label: `${countOf(review, 'item')} to review` };
  if (syncing > 0) {
    return { tone: 'syncing', label: health.stuck ? 'Trying again' : `Syncing ${countOf(syncing, 'item')}` };
  }
  return { tone: 'idle', label: 'Up to date' };
}

function toRow(item: LibrarySyncStatusEntry): SyncItemRow {
  const { status, lastError } = item;
  const { label, standing, canRetry = false } = ITEM_STATUS[status];
  const isPaused = status === 'pending' && lastError === 'CLOUD_LIBRARY_PAUSED';
  const tellsCode = lastError !== null && (isPaused || CODE_TELLS_MORE.has(status));

  return {
    ...item,
    reason: tellsCode ? syncReason(lastError) : label,
    isSettled: standing !== 'syncing',
    canRetry,
  };
}
