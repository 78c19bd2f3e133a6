import { isIncomingRow } from '../../ledger/librarySyncRow';
import type { CloudMedia } from '../cloudList/CloudMedia';
import type { MediaContext } from '../engine/MediaContext';
import { upsertMediaLedgerRow } from '../engine/mediaLedger';
import { settledState } from '../upload/renditions';
import { receiveMedia } from './receiveMedia';

const DISK_FULL_CODE = 'DISK_FULL';

/** Marks what is on its way, so that the page can tell, and forgets what is no longer wanted. */
export function markIncoming(ctx: MediaContext, wanted: readonly CloudMedia[]): void {
  const { state } = ctx;
  const ids = new Set(wanted.map(({ localId }) => localId));

  for (const row of state.listWithItemIdByKind('media')) {
    if (isIncomingRow(row) && !ids.has(row.localId)) state.deleteByLocalId('media', row.localId);
  }
  for (const { localId, itemId, sha256 } of wanted) {
    const row = state.getByLocalId('media', localId);
    if (row && isIncomingRow(row) && row.itemId === itemId) continue;
    upsertMediaLedgerRow(ctx, { localId, itemId, lastSyncedHash: sha256, localHash: null, state: 'dirty' });
  }
}

/** Fetches one file. Answers whether the next one may be tried: on a full disk it would fail as well. */
export async function receiveOne(
  ctx: MediaContext,
  item: CloudMedia,
): Promise<'arrived' | 'failed' | 'stop'> {
  const { state, library } = ctx;
  const { localId, itemId, sha256 } = item;
  const outcome = await receiveMedia(ctx, item);

  if (outcome === 'arrived') {
    const inStep = { localId, itemId, lastSyncedHash: sha256, localHash: sha256 };
    upsertMediaLedgerRow(ctx, { ...inStep, state: settledState(library.index.get(localId), item) });
    return 'arrived';
  }
  if (outcome === 'gone') {
    ctx.cloud.drop(itemId);
    state.deleteByLocalId('media', localId);
    return 'arrived';
  }
  if (outcome === 'disk-full') {
    // Said once, however often it is tried again.
    ctx.notices.isDiskFull ||= state.getByLocalId('media', localId)?.state !== 'error';
    state.markState('media', localId, 'error', { lastError: DISK_FULL_CODE });
    return 'stop';
  }
  return 'failed';
}
