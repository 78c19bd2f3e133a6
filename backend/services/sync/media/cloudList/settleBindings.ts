import type { LibrarySyncStateRow } from '../../ledger/librarySyncRow';
import type { MediaContext, MediaData } from '../engine/MediaContext';
import { upsertMediaLedgerRow } from '../engine/mediaLedger';
import { readMediaOnDisk } from '../engine/mediaOnDisk';
import { markWaiting } from '../upload/sendQueued';
import { applyCloudRow } from './applyCloudRow';

/** Once a whole list has been settled, the ledger knows all that there is to know. */
const SETTLED_KEY = 'mediaListSettled';

/** A file's id in the cloud is null where the ledger has been lost since. */
export type Binding = Pick<LibrarySyncStateRow, 'localId' | 'itemId' | 'lastSyncedHash'>;

/** The files that have been in the cloud. */
export function readBindings({ state, library }: Pick<MediaData, 'state' | 'library'>): Binding[] {
  const bound = state.listWithItemIdByKind('media');
  if (state.getKv(SETTLED_KEY)) return bound;

  const known = new Set(bound.map(({ localId }) => localId));
  const forgotten = library.index.listOnceInCloud().filter((localId) => !known.has(localId));
  return [...bound, ...forgotten.map((localId) => ({ localId, itemId: null, lastSyncedHash: null }))];
}

/**
 * For a whole list of the cloud: what becomes of the files that were in it before the list was asked for, and are not in
 * the list. The cloud forgets a delete after some time, so they count as deleted there. To send them again would bring old
 * deletes back for everybody, unless the cloud has nothing at all, as when a church begins again.
 */
export async function settleBindings(ctx: MediaContext, before: readonly Binding[]): Promise<void> {
  const { state, cloud } = ctx;
  const disk = readMediaOnDisk(ctx);

  for (const { localId, itemId, lastSyncedHash } of before) {
    const isBoundAnew = (state.getByLocalId('media', localId)?.itemId ?? null) !== itemId;
    if (isBoundAnew || (itemId && cloud.find(itemId))) continue;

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
  state.setKv(SETTLED_KEY, 'true');
}
