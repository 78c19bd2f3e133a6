import { LIBRARY_BODY_KINDS } from '@cloud/sync/limits';
import type { ConflictedCopy } from '@shared/bridge/sync';
import type { LibrarySyncStateDb } from '../ledger/LibrarySyncStateDb';
import type { LibrarySyncRowState } from '../ledger/librarySyncRow';
import { syncEngines } from './syncEngines';

/** States in which an item waits for somebody to act. */
const RETRYABLE_STATES: ReadonlySet<LibrarySyncRowState> = new Set([
  'error',
  'too_large',
  'storage_full',
  'awaiting_thumb',
  'awaiting_proxy',
]);

/** Offers a refused item again, as a new edit of it would. False when there is nothing to retry. */
export function retryItem(kind: string, localId: string): boolean {
  const refs = engineOf(kind);
  const state = refs?.state.getByLocalId(kind, localId)?.state;
  if (!refs?.engine.isRunning() || !state || !RETRYABLE_STATES.has(state)) return false;

  // The file itself is in the cloud by then, and must not be sent again for its poster or its smaller copy.
  const isUploaded = state === 'awaiting_thumb' || state === 'awaiting_proxy';
  refs.state.markState(kind, localId, isUploaded ? state : 'dirty', { lastError: null, nextRetryAt: null });

  const { library, media } = syncEngines;
  const bodyKind = LIBRARY_BODY_KINDS.find((each) => each === kind);
  if (bodyKind) library?.engine.notifyLocalChange(bodyKind, localId);
  else if (state === 'awaiting_thumb') media?.engine.notifyMediaThumbReady(localId);
  else if (state === 'awaiting_proxy') media?.engine.notifyMediaProxyReady(localId);
  else media?.engine.notifyMediaImported(localId);
  return true;
}

/** The copy becomes an item of its own. Other computers learn of it with its next edit. */
export function keepBothConflict(kind: string, localId: string): boolean {
  const ledger = ledgerOf(kind);
  const row = ledger?.getByLocalId(kind, localId);
  if (!ledger || !row?.conflictOf) return false;

  ledger.markState(kind, localId, row.state, { conflictOf: null });
  return true;
}

export function listConflictedCopies(kind: string): ConflictedCopy[] {
  const ledger = ledgerOf(kind);

  return (ledger?.listConflictedByKind(kind) ?? []).flatMap(({ localId, conflictOf }) =>
    conflictOf
      ? [
          {
            localId,
            originalLocalId: ledger?.getByItemId(conflictOf)?.localId ?? null,
            conflictOfItemId: conflictOf,
          },
        ]
      : [],
  );
}

/** Only the cloud's id names the same item on every computer. */
export function listSyncedItemIds(kind: string): { localId: string; itemId: string }[] {
  return (ledgerOf(kind)?.listWithItemIdByKind(kind) ?? []).flatMap(({ localId, itemId }) =>
    itemId ? [{ localId, itemId }] : [],
  );
}

function engineOf(kind: string) {
  return kind === 'media' ? syncEngines.media : syncEngines.library;
}

function ledgerOf(kind: string): LibrarySyncStateDb | undefined {
  return engineOf(kind)?.state;
}
