import type { MediaIndexRow } from '@backend/services/media/mediaIndex/indexRecords';
import { createLogger } from '@backend/utils/logger';
import { isSettledNormalizeState } from '@shared/media/manifest';
import { isUploadableMedia } from '@shared/media/mediaOrigin';
import { errorFields } from '@shared/utils/errorName';
import { backoffFor } from '../../ledger/outboxBackoff';
import { noteCloudLibraryPaused } from '../../status/syncHealth';
import type { SyncError } from '../../transport/syncError';
import { offerDisplay } from '../display/displayOutbox';
import type { MediaContext, MediaOutboxOp } from '../engine/MediaContext';
import { enqueueUpload, hasQueuedUpload, upsertMediaLedgerRow } from '../engine/mediaLedger';
import { readMediaOnDisk } from '../engine/mediaOnDisk';
import { judgeUploadFailure } from './judgeUploadFailure';
import { settledState } from './renditions';
import { uploadFile } from './uploadFile';

const logger = createLogger('MediaSyncUpload');

type QueuedOp = ReturnType<MediaContext['outbox']['takeNextBatch']>[number];

/** What became of a row of the queue. `refused`: the cloud no longer accepts this computer. */
type Outcome = 'done' | 'retry' | 'held' | 'refused';

/** Whether the file may go up now. A video may still be replaced by a converted one. */
export function isReadyToUpload(local: MediaIndexRow): boolean {
  const isSettled = local.type === 'photo' || isSettledNormalizeState(local.normalizeState);
  return isSettled && !local.broken && isUploadableMedia(local);
}

/** Queues every file that should be in the cloud and is not, whatever the queue has forgotten. The pinned ones first. */
export function queueOwedUploads(ctx: MediaContext, readPinned: () => readonly string[]): void {
  const disk = readMediaOnDisk(ctx);
  const owed = ctx.library.index.getAll().filter((local) => {
    if (!isReadyToUpload(local) || !disk.isHere(local.id)) return false;
    const row = ctx.state.getByLocalId('media', local.id);
    const isWaiting = row && !row.itemId && (row.state === 'dirty' || row.state === 'uploading');
    return !row || (isWaiting && !hasQueuedUpload(ctx, local.id));
  });
  const urgent = new Set(owed.length > 1 ? readPinned() : []);

  for (const { id: localId } of owed.sort((a, b) => Number(urgent.has(b.id)) - Number(urgent.has(a.id)))) {
    markWaiting(ctx, localId);
    enqueueUpload(ctx, localId);
  }
}

export function markWaiting(
  ctx: Pick<MediaContext, 'state' | 'onMediaCloudIdsChanged'>,
  localId: string,
): void {
  upsertMediaLedgerRow(ctx, { localId, itemId: null, lastSyncedHash: null, localHash: null, state: 'dirty' });
}

/** Uploads and deletes, one after another. Answers false when the cloud no longer accepts this computer. */
export async function sendQueued(ctx: MediaContext): Promise<boolean> {
  while (ctx.mayTransfer()) {
    const [row] = ctx.outbox.takeNextBatch(1);
    if (!row) return true;

    const outcome = await work(ctx, row);
    if (outcome === 'done') ctx.outbox.removeDelivered([row]);
    if (outcome === 'retry') ctx.outbox.bumpAttempts([row], backoffFor);
    if (outcome === 'refused') return false;
  }
  return true;
}

async function work(ctx: MediaContext, { payload }: QueuedOp): Promise<Outcome> {
  if (!payload) return 'done';
  return payload.op === 'upload' ? upload(ctx, payload.localId) : remove(ctx, payload);
}

async function upload(ctx: MediaContext, localId: string): Promise<Outcome> {
  const { state, library } = ctx;
  const local = library.index.get(localId);
  const row = state.getByLocalId('media', localId);
  if (!local || !isReadyToUpload(local)) {
    if (!row?.itemId) state.deleteByLocalId('media', localId);
    return 'done';
  }
  if (row?.itemId || row?.state === 'removed') return 'done';

  state.markState('media', localId, 'uploading');
  const outcome = await uploadFile(ctx, local).catch((error: unknown): SyncError => {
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
      state: settledState(local, item),
    });
    offerDisplay(ctx, library.index.get(localId), item);
    return 'done';
  }

  const { mayPass, state: next, lastError } = judgeUploadFailure(outcome);
  state.markState('media', localId, next, { lastError });
  if (outcome.kind === 'paused') noteCloudLibraryPaused();
  if (outcome.kind === 'forbidden') ctx.notices.roleRefused += 1;
  if (next === 'removed') ctx.notices.takenDown += 1;
  if (outcome.kind === 'denied') return 'refused';
  return mayPass ? 'retry' : 'done';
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
  if (answer.error.kind !== 'forbidden') return 'retry';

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
