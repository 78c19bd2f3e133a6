import type { LibrarySyncStateRow } from '../../ledger/librarySyncRow';
import type { MediaContext } from '../engine/MediaContext';
import { upsertMediaLedgerRow } from '../engine/mediaLedger';
import { readMediaOnDisk } from '../engine/mediaOnDisk';
import { markWaiting } from '../upload/sendQueued';
import { applyCloudRow } from './applyCloudRow';

/**
 * For a whole list of the cloud: what becomes of the files that were in it before the list was asked for, and are not in
 * the list. The cloud forgets a delete after some time, so they count as deleted there. To send them again would bring old
 * deletes back for everybody, unless the cloud has nothing at all, as when a church begins again.
 */
export async function settleBindings(
  ctx: MediaContext,
  before: readonly LibrarySyncStateRow[],
): Promise<void> {
  const { state, cloud } = ctx;
  const disk = readMediaOnDisk(ctx);

  for (const { localId, itemId, lastSyncedHash } of before) {
    if (!itemId || cloud.find(itemId) || state.getByLocalId('media', localId)?.itemId !== itemId) continue;

    const anew = cloud.find(localId);
    if (!disk.isHere(localId)) {
      state.deleteByLocalId('media', localId);
    } else if (cloud.isBlank) {
      markWaiting(ctx, localId);
    } else {
      const hashes = { lastSyncedHash, localHash: lastSyncedHash };
      upsertMediaLedgerRow(ctx, { localId, itemId: null, ...hashes, state: 'cloud_deleted' });
      if (anew) await applyCloudRow(ctx, anew, true);
    }
  }
}
