import { LIBRARY_ERROR_CODES, type LibrarySyncStateRow } from '../../ledger/librarySyncRow';
import type { MediaContext } from '../engine/MediaContext';
import { enqueueUpload } from '../engine/mediaLedger';

/**
 * Of the files that the cloud had no room for, and of those that a role refused which now allows them, the smallest one
 * each. Once that has gone up, it is worth asking for the others.
 */
export function offerOneParked(ctx: MediaContext, { canEditLibrary }: { canEditLibrary: boolean }): void {
  const bytesOf = ({ localId }: LibrarySyncStateRow) => ctx.library.index.get(localId)?.bytes ?? 0;
  for (const rows of [listWithoutRoom(ctx), canEditLibrary ? listRefused(ctx) : []]) {
    offer(ctx, rows.toSorted((a, b) => bytesOf(a) - bytesOf(b)).slice(0, 1));
  }
}

export function offerAllParked(ctx: MediaContext): void {
  offer(ctx, [...listWithoutRoom(ctx), ...listRefused(ctx)]);
}

function listWithoutRoom({ state }: MediaContext): LibrarySyncStateRow[] {
  return state.listByState('storage_full').filter(({ kind }) => kind === 'media');
}

function listRefused({ state }: MediaContext): LibrarySyncStateRow[] {
  return state
    .listByState('error')
    .filter(({ kind, lastError }) => kind === 'media' && lastError === LIBRARY_ERROR_CODES.ROLE_FORBIDDEN);
}

function offer(ctx: MediaContext, rows: readonly LibrarySyncStateRow[]): void {
  for (const { localId } of rows) {
    ctx.state.markState('media', localId, 'dirty', { lastError: null });
    enqueueUpload(ctx, localId);
  }
  if (rows.length > 0) ctx.needs.noteFilesChanged();
}
