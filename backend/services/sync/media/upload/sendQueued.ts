import { setImmediate } from 'node:timers/promises';
import type { MediaIndexRow } from '@backend/services/media/mediaIndex/indexRecords';
import { createLogger } from '@backend/utils/logger';
import { isSettledNormalizeState } from '@shared/media/manifest';
import { isUploadableMedia } from '@shared/media/mediaOrigin';
import { errorFields } from '@shared/utils/errorName';
import { LIBRARY_ERROR_CODES, type LibrarySyncStateRow } from '../../ledger/librarySyncRow';
import { backoffFor } from '../../ledger/outboxBackoff';
import { noteCloudLibraryPaused } from '../../status/syncHealth';
import type { SyncError } from '../../transport/syncError';
import { offerDisplay } from '../display/displayOutbox';
import type { MediaContext, MediaOutboxOp } from '../engine/MediaContext';
import { enqueueUpload, hasQueuedUpload, upsertMediaLedgerRow } from '../engine/mediaLedger';
import { readMediaOnDisk } from '../engine/mediaOnDisk';
import { planUntilChange } from '../transfer/transferOrder';
import { concernsEveryFile, judgeUploadFailure } from './judgeUploadFailure';
import { offerAllParked } from './parkedUploads';
import { type Errand, planErrands } from './planErrands';
import { settledState } from './renditions';
import { uploadFile } from './uploadFile';

const logger = createLogger('MediaSyncUpload');

/** Files that are looked at without letting anything else run. */
const ROWS_AT_ONCE = 50;

type Outcome =
  | 'sent'
  /** There is nothing to send, or it was refused for good. */
  | 'done'
  /** Another try may succeed. */
  | 'retry'
  /** ... and no other file would fare better now. */
  | 'out-of-reach'
  /** The church's cloud storage is full. */
  | 'no-room'
  | 'held'
  /** The cloud no longer accepts this computer. */
  | 'refused';

export function belongsInCloud(local: MediaIndexRow): boolean {
  return !local.broken && isUploadableMedia(local);
}

/** Whether the file may go up now. A video may still be replaced by a converted one. */
export function isReadyToUpload(local: MediaIndexRow): boolean {
  const isSettled = local.type === 'photo' || isSettledNormalizeState(local.normalizeState);
  return isSettled && belongsInCloud(local);
}

export function isWaitingToGoUp({ itemId, state }: Pick<LibrarySyncStateRow, 'itemId' | 'state'>): boolean {
  return !itemId && (state === 'dirty' || state === 'uploading');
}

/** Queues every file that should be in the cloud and is not, whatever the queue has forgotten. */
export async function queueOwedUploads(ctx: MediaContext): Promise<void> {
  const disk = readMediaOnDisk(ctx);
  const isOwed = (local: MediaIndexRow) => {
    if (!belongsInCloud(local) || !disk.isHere(local.id)) return false;
    const row = ctx.state.getByLocalId('media', local.id);
    return !row || (isWaitingToGoUp(row) && isReadyToUpload(local) && !hasQueuedUpload(ctx, local.id));
  };

  for (const [position, local] of ctx.library.index.getAll().entries()) {
    if (position % ROWS_AT_ONCE === 0) await setImmediate();
    if (!ctx.isCurrent()) return;
    if (!isOwed(local)) continue;

    queueUpload(ctx, local);
    ctx.needs.noteFilesChanged();
  }
}

/** A video that is still to be converted only counts as waiting, since no other computer can show it yet. */
export function queueUpload(ctx: MediaContext, local: MediaIndexRow): void {
  markWaiting(ctx, local.id);
  if (isReadyToUpload(local)) enqueueUpload(ctx, local.id);
}

export function markWaiting(
  ctx: Pick<MediaContext, 'state' | 'onMediaCloudIdsChanged'>,
  localId: string,
): void {
  upsertMediaLedgerRow(ctx, { localId, itemId: null, lastSyncedHash: null, localHash: null, state: 'dirty' });
}

/** Uploads and deletes, one after another. Answers false when the cloud no longer accepts this computer. */
export async function sendQueued(ctx: MediaContext): Promise<boolean> {
  const readPlan = planUntilChange(
    ctx.needs,
    () => new Map(planErrands(ctx).map((errand) => [errand.row.dedupKey, errand])),
  );
  let noRoomFromBytes = Number.POSITIVE_INFINITY;

  while (ctx.mayTransfer()) {
    const [next] = readPlan().values();
    if (!next) return true;

    const { row, bytes } = next;
    const isInTurn = () => {
      const [first] = readPlan().values();
      return !first?.isUrgent || first.row.dedupKey === row.dedupKey;
    };
    const outcome =
      bytes < noRoomFromBytes
        ? await work(ctx, next, () => ctx.mayTransfer() && isInTurn())
        : await parkWithoutRoom(ctx, next);

    if (outcome === 'held') continue;
    if (outcome === 'refused') return false;
    if (outcome === 'no-room') noRoomFromBytes = Math.min(noRoomFromBytes, bytes);

    const mayPass = outcome === 'retry' || outcome === 'out-of-reach';
    if (mayPass) ctx.outbox.bumpAttempts([row], backoffFor);
    else ctx.outbox.removeDelivered([row]);
    readPlan().delete(row.dedupKey);
    if (outcome === 'out-of-reach') return true;
    if (outcome === 'sent' && noRoomFromBytes === Number.POSITIVE_INFINITY) offerAllParked(ctx);
  }
  return true;
}

async function work(ctx: MediaContext, { row }: Errand, mayGoOn: () => boolean): Promise<Outcome> {
  const { payload } = row;
  if (!payload) return 'done';
  return payload.op === 'upload' ? upload(ctx, payload.localId, mayGoOn) : remove(ctx, payload);
}

/** A smaller file than this has just found none. */
async function parkWithoutRoom({ state }: MediaContext, { row }: Errand): Promise<Outcome> {
  const { STORAGE_FULL } = LIBRARY_ERROR_CODES;
  if (row.payload) state.markState('media', row.payload.localId, 'storage_full', { lastError: STORAGE_FULL });
  // There may be thousands of them.
  await setImmediate();
  return 'no-room';
}

async function upload(ctx: MediaContext, localId: string, mayGoOn: () => boolean): Promise<Outcome> {
  const { state, library } = ctx;
  const local = library.index.get(localId);
  const row = state.getByLocalId('media', localId);
  if (!local || !isReadyToUpload(local)) {
    if (!row?.itemId && !(local && belongsInCloud(local))) state.deleteByLocalId('media', localId);
    return 'done';
  }
  if (row?.itemId || row?.state === 'removed') return 'done';

  state.markState('media', localId, 'uploading');
  const outcome = await uploadFile(ctx, local, mayGoOn).catch((error: unknown): SyncError => {
    if (!ctx.isCurrent()) throw error;
    // It may have been deleted or replaced while it was being read.
    logger.warn('Media file could not be read for its upload', errorFields(error));
    return { kind: 'protocol', code: 'FILE_UNREADABLE', retryable: true, message: 'unreadable file' };
  });

  if (outcome === 'held') {
    state.markState('media', localId, 'dirty');
    return 'held';
  }
  if (outcome === 'too-large') {
    state.markState('media', localId, 'too_large', { lastError: 'FILE_TOO_LARGE' });
    return 'done';
  }
  if ('itemId' in outcome) {
    const { itemId, sha256 } = outcome;
    const item = ctx.cloud.find(itemId);
    upsertMediaLedgerRow(ctx, {
      localId,
      itemId,
      lastSyncedHash: sha256,
      localHash: sha256,
      state: settledState(ctx, local, item),
    });
    offerDisplay(ctx, library.index.get(localId), item);
    return 'sent';
  }

  const { mayPass, state: next, lastError } = judgeUploadFailure(outcome);
  state.markState('media', localId, next, { lastError });
  if (outcome.kind === 'paused') noteCloudLibraryPaused();
  if (outcome.kind === 'forbidden') ctx.notices.roleRefused += 1;
  if (next === 'removed') ctx.notices.takenDown += 1;
  if (outcome.kind === 'denied') return 'refused';
  if (next === 'storage_full') return 'no-room';
  if (!mayPass) return 'done';
  return concernsEveryFile(outcome) ? 'out-of-reach' : 'retry';
}

async function remove(
  ctx: MediaContext,
  { localId, itemId }: MediaOutboxOp & { op: 'delete' },
): Promise<Outcome> {
  const { transport, teamId, sessions } = ctx;
  const session = sessions.read(localId);
  if (session) {
    await transport.abortMediaUpload({ teamId, uploadSessionId: session.uploadSessionId });
    await sessions.forget(localId);
  }
  // The operator may have brought the file back before the cloud heard of it.
  if (readMediaOnDisk(ctx).isHere(localId)) return 'done';

  // Its upload may have come to an end after it was deleted.
  const mediaId = itemId ?? ctx.state.getByLocalId('media', localId)?.itemId;
  if (!mediaId) return 'done';

  const answer = await transport.deleteMedia({ teamId, mediaId });
  if (answer.ok || answer.error.status === 404) {
    ctx.cloud.drop(mediaId);
    ctx.state.deleteByLocalId('media', localId);
    return 'done';
  }
  if (answer.error.kind === 'denied') return 'refused';
  if (answer.error.kind !== 'forbidden') return concernsEveryFile(answer.error) ? 'out-of-reach' : 'retry';

  ctx.notices.roleRefused += 1;
  await undoDelete(ctx, localId, mediaId);
  return 'done';
}

/** The file comes back as the one that the cloud still has. */
async function undoDelete(ctx: MediaContext, localId: string, itemId: string): Promise<void> {
  try {
    await ctx.restoreLocalMedia(localId);
  } catch (error) {
    logger.info('A delete that the cloud refused could not be undone', errorFields(error));
    return;
  }
  const sha256 = ctx.cloud.find(itemId)?.sha256 ?? '';
  const inStep = { localId, itemId, lastSyncedHash: sha256, localHash: sha256 };
  upsertMediaLedgerRow(ctx, { ...inStep, state: 'synced' });
}
