import type { MediaIndexRow } from '@backend/services/media/mediaIndex/indexRecords';
import type { LibrarySyncStateRow } from '../../ledger/librarySyncRow';
import { hasQueuedDisplay, offerDisplay } from '../display/displayOutbox';
import type { MediaContext } from '../engine/MediaContext';
import { hasQueuedDelete, upsertMediaLedgerRow } from '../engine/mediaLedger';
import { settledState } from '../upload/renditions';
import type { CloudMedia } from './CloudMedia';

type Step = 'bind' | 'follow' | 'take-down' | 'keep-here' | 'forget' | 'nothing';

/** What a row of the cloud's list means for the file of the same id on this computer. */
function judgeCloudRow(
  item: CloudMedia,
  known: Pick<LibrarySyncStateRow, 'itemId' | 'state'> | null,
  isHere: boolean,
): Step {
  const isOurs = known?.itemId === item.itemId;

  if (item.isDeleted) {
    // The same file may be in the cloud again under a new id.
    if (!isOurs) return 'nothing';
    if (!isHere) return 'forget';
    return item.isTakenDown ? 'take-down' : 'keep-here';
  }
  if (!isHere || known?.state === 'removed') return 'nothing';
  if (isOurs) return 'follow';
  return known?.itemId ? 'nothing' : 'bind';
}

export async function applyCloudRow(ctx: MediaContext, item: CloudMedia, isHere: boolean): Promise<void> {
  const { state } = ctx;
  const { localId, itemId, sha256 } = item;
  const known = state.getByLocalId('media', localId);
  const step = judgeCloudRow(item, known, isHere);
  const row = { localId, lastSyncedHash: sha256, localHash: sha256 };

  if (step === 'forget') state.deleteByLocalId('media', localId);
  // The file stays, and is never sent again by itself.
  if (step === 'keep-here') upsertMediaLedgerRow(ctx, { ...row, itemId: null, state: 'cloud_deleted' });
  if (step === 'take-down') {
    upsertMediaLedgerRow(ctx, { ...row, itemId: null, state: 'removed' });
    ctx.notices.takenDown += 1;
  }
  if (hasQueuedDelete(ctx, localId)) return;

  if (step === 'bind' || step === 'follow') ctx.library.index.noteInCloud(localId);
  const local = ctx.library.index.get(localId);
  const settled = settledState(ctx, local, item);
  if (step === 'bind') {
    upsertMediaLedgerRow(ctx, { ...row, itemId, state: settled });
    offerDisplay(ctx, local, item);
  }
  if (step === 'follow' && known?.state !== settled) state.markState('media', localId, settled);
  if ((step === 'bind' || step === 'follow') && !hasQueuedDisplay(ctx, localId))
    await followDisplay(ctx, item, local);
}

/** Once no show is under way. */
export async function followWaitingDisplays(ctx: MediaContext): Promise<void> {
  if (ctx.isShowUnderWay()) return;

  for (const localId of ctx.waitingDisplays) {
    ctx.waitingDisplays.delete(localId);
    const item = ctx.cloud.find(localId);
    if (item && !hasQueuedDisplay(ctx, localId))
      await followDisplay(ctx, item, ctx.library.index.get(localId));
  }
}

/** Takes over what the church has set otherwise than this computer, but not during a show: the file may be on the screens. */
export async function followDisplay(
  ctx: Pick<MediaContext, 'applyCloudMeta' | 'isShowUnderWay' | 'waitingDisplays'>,
  { localId, display, title }: Pick<CloudMedia, 'localId' | 'display' | 'title'>,
  local: Pick<MediaIndexRow, 'rotation' | 'aspectBehavior' | 'name'> | null,
): Promise<void> {
  if (!local) return;
  const { rotation, aspectBehavior } = display;

  const changes = {
    ...(rotation !== undefined && rotation !== (local.rotation ?? 0) && { rotation }),
    ...(aspectBehavior && aspectBehavior !== local.aspectBehavior && { aspectBehavior }),
    ...(title && title !== local.name && { name: title }),
  };
  if (Object.keys(changes).length === 0) return;

  if (ctx.isShowUnderWay()) ctx.waitingDisplays.add(localId);
  else await ctx.applyCloudMeta(localId, changes);
}
