import type { LibrarySyncStateDb } from '../ledger/LibrarySyncStateDb';
import { ALL_LIBRARY_SYNC_ROW_STATES, type LibrarySyncStateRow } from '../ledger/librarySyncRow';
import type { QueuedChanges } from '../status/syncHealth';
import { syncEngines } from './syncEngines';

const MAX_RECENT_ERRORS = 10;

/** Everything that waits to go up, over all engines. */
export function getOutboxHealthSnapshot(): QueuedChanges {
  const { library, timeline, media } = syncEngines;
  // What waits while media sync is switched off is not held up by anything.
  const activeMedia = media?.engine.isRunning() ? media : undefined;
  const outboxes = [library, timeline, activeMedia].flatMap((refs) => refs?.outbox ?? []);
  const oldest = outboxes.flatMap((outbox) => outbox.oldestCreatedAt() ?? []);

  return {
    count: outboxes.reduce((count, outbox) => count + outbox.size(), 0),
    oldestCreatedAtMs: oldest.length > 0 ? Math.min(...oldest) : null,
  };
}

/** How sync stands, for a problem report: ids, counts and codes, never a title, a name or a text. */
export function collectSyncDiagnostics() {
  const { library, timeline, media } = syncEngines;
  // The two share one table, but either may be missing.
  const libraryRows = rowsOf(library?.state).filter(({ kind }) => kind !== 'media');
  const mediaRows = rowsOf(media?.state).filter(({ kind }) => kind === 'media');
  const mediaByState = countByState(mediaRows);
  const waiting = timeline?.outbox.size() ?? 0;

  return {
    library: {
      running: library?.engine.isRunning() ?? false,
      outboxCount: library?.outbox.size() ?? 0,
      byState: countByState(libraryRows),
    },
    timeline: {
      running: timeline?.engine.isRunning() ?? false,
      outboxCount: waiting,
      state: waiting > 0 ? 'pending' : 'synced',
    },
    media: {
      running: media?.engine.isRunning() ?? false,
      outboxCount: media?.outbox.size() ?? 0,
      byState: mediaByState,
      awaitingThumb: mediaByState.awaiting_thumb ?? 0,
    },
    recentErrors: [...libraryRows, ...mediaRows]
      .flatMap(({ kind, localId, lastError, updatedAt }) =>
        lastError ? [{ kind, localId, code: lastError, at: updatedAt }] : [],
      )
      .sort((a, b) => b.at - a.at)
      .slice(0, MAX_RECENT_ERRORS),
  };
}

function rowsOf(ledger: LibrarySyncStateDb | undefined): LibrarySyncStateRow[] {
  return ALL_LIBRARY_SYNC_ROW_STATES.flatMap((state) => ledger?.listByState(state) ?? []);
}

function countByState(rows: readonly LibrarySyncStateRow[]): Record<string, number> {
  return Object.fromEntries(
    [...Map.groupBy(rows, ({ state }) => state)].map(([state, { length }]) => [state, length]),
  );
}
