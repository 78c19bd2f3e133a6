import { LIBRARY_ERROR_CODES } from '../../ledger/librarySyncRow';
import type { MediaContext } from '../engine/MediaContext';
import { enqueueUpload } from '../engine/mediaLedger';

/** Files that the cloud had no room for, and those that a role refused which now allows them. */
export function offerParkedAgain(ctx: MediaContext, { canEditLibrary }: { canEditLibrary: boolean }): void {
  const { ROLE_FORBIDDEN } = LIBRARY_ERROR_CODES;
  const refused = canEditLibrary
    ? ctx.state.listByState('error').filter(({ lastError }) => lastError === ROLE_FORBIDDEN)
    : [];

  for (const { kind, localId } of [...ctx.state.listByState('storage_full'), ...refused]) {
    if (kind !== 'media') continue;
    ctx.state.markState('media', localId, 'dirty', { lastError: null });
    enqueueUpload(ctx, localId);
  }
}
