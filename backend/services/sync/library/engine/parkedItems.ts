/*
 * Moves parked body rows of the ledger back to 'dirty', clears their error and queues each for
 * upload again.
 */
import { LIBRARY_ERROR_CODES, type LibrarySyncStateRow } from '../../ledger/librarySyncRow';
import { type EngineContext, enqueueUpsert, isBodyStateRow } from './EngineContext';

/** Only the cloud knows whether there is room again, so each pass asks. */
export function offerStorageFullAgain(ctx: EngineContext): void {
  offerAgain(ctx, ctx.state.listByState('storage_full'));
}

export function offerRefusedAgain(ctx: EngineContext): void {
  const { ROLE_FORBIDDEN } = LIBRARY_ERROR_CODES;
  // The 'error' state also holds items that failed for other reasons, such as CANONICALIZE_FAILED;
  // those stay as they are.
  offerAgain(
    ctx,
    ctx.state.listByState('error').filter(({ lastError }) => lastError === ROLE_FORBIDDEN),
  );
}

function offerAgain(ctx: EngineContext, rows: readonly LibrarySyncStateRow[]): void {
  for (const row of rows.filter(isBodyStateRow)) {
    ctx.state.markState(row.kind, row.localId, 'dirty', { lastError: null });
    enqueueUpsert(ctx, row);
  }
}
