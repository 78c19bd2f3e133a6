import type { LibraryItemSyncStatus, LibrarySyncStatusEntry } from '@shared/sync/library';
import type { SyncHealth, TimelineSyncStatus } from '@shared/sync/status';
import { countOf } from '@shared/utils/countOf';
import { ITEM_STATUS, isLasting, syncReason } from './itemStatus';

export const FIRST_ROWS = 8;

export interface SyncFacts {
  items: Iterable<LibrarySyncStatusEntry>;
  /** Whether the last look at the church's library saw all of it. */
  isCompared: boolean;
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
  /** "idle" only when nothing waits, here or in the cloud. */
  summary: { tone: 'error' | 'attention' | 'waiting' | 'idle'; label: string };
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
  const count = (standing: (typeof LISTED)[number] | 'arriving') => byStanding.get(standing)?.length ?? 0;

  return {
    summary: summarize(facts, {
      failed: count('failed'),
      attention: count('attention'),
      review: count('review'),
      // The row of the service's files names those that are on their way.
      waiting: count('syncing') + count('arriving'),
    }),
    timelineRow: describeService(facts.timeline),
    rows: listed.slice(0, rowLimit).map(toRow),
    overflowCount: Math.max(0, listed.length - rowLimit),
  };
}

/** Nobody must think that slides are to be removed because the network is down. */
function describeService({ enabled, state, lastError }: TimelineSyncStatus): SyncPopoverModel['timelineRow'] {
  if (!enabled || state === 'synced') return null;
  if (isLasting(lastError)) return { reason: syncReason(lastError), isError: true };

  const reason =
    state === 'pending' ? "Not in the cloud yet. They'll be sent by themselves." : syncReason(lastError);
  return { reason, isError: false };
}

function summarize(
  { health, isSignedOut, isOnline, isCompared, timeline }: SyncFacts,
  { failed, attention, review, waiting }: Record<'failed' | 'attention' | 'review' | 'waiting', number>,
): SyncPopoverModel['summary'] {
  if (isSignedOut) return { tone: 'error', label: 'Signed out' };
  if (isOnline && failed > 0) {
    const label = `Couldn't sync ${countOf(failed, 'item')}. Retry or remove ${failed === 1 ? 'it' : 'them'}.`;
    return { tone: 'error', label };
  }
  if (health.cloudLibraryPaused) return { tone: 'attention', label: 'Cloud Library paused' };

  const service = describeService(timeline);
  if (service?.isError) {
    return { tone: 'attention', label: `This service can't sync. ${service.reason}` };
  }
  if (attention > 0) {
    return {
      tone: 'attention',
      label: `${countOf(attention, 'item')} ${attention === 1 ? 'needs' : 'need'} attention`,
    };
  }
  if (review > 0) return { tone: 'attention', label: `${countOf(review, 'item')} to review` };

  // Without a network, what has failed waits like everything else.
  const items = waiting + failed > 0 ? countOf(waiting + failed, 'item') : '';
  if (service && timeline.state === 'pending') {
    return {
      tone: 'waiting',
      label: items ? `This service and ${items} are waiting to sync` : "This service isn't in the cloud yet",
    };
  }
  if (items) return { tone: 'waiting', label: `${items} waiting to sync` };
  return service || !isCompared
    ? { tone: 'waiting', label: 'Waiting for the cloud' }
    : { tone: 'idle', label: 'Up to date' };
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
