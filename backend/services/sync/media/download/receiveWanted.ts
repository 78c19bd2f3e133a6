import { createLogger } from '@backend/utils/logger';
import { errorFields } from '@shared/utils/errorName';
import { isIncomingRow, LIBRARY_ERROR_CODES } from '../../ledger/librarySyncRow';
import type { CloudMedia } from '../cloudList/CloudMedia';
import type { MediaContext } from '../engine/MediaContext';
import { upsertMediaLedgerRow } from '../engine/mediaLedger';
import { settledState } from '../upload/renditions';
import { type Reception, receiveMedia } from './receiveMedia';

const logger = createLogger('MediaSyncDownload');

/** Marks what is on its way, so that the page can tell, and forgets what is no longer wanted. */
export function markIncoming(ctx: MediaContext, wanted: readonly CloudMedia[]): void {
  const { state } = ctx;
  const marked = new Map(
    state.listStandings().flatMap((row) => (isIncomingRow(row) ? [[row.localId, row]] : [])),
  );

  const missing = wanted.filter(({ localId, itemId }) => {
    const isMarked = marked.get(localId)?.itemId === itemId;
    if (isMarked) marked.delete(localId);
    return !isMarked;
  });
  state.writeTogether(() => {
    for (const localId of marked.keys()) state.deleteByLocalId('media', localId);
    for (const { localId, itemId, sha256 } of missing) {
      upsertMediaLedgerRow(ctx, { localId, itemId, lastSyncedHash: sha256, localHash: null, state: 'dirty' });
    }
  });
}

/** Fetches one file. Whatever goes wrong concerns no other. */
export async function receiveOne(
  ctx: MediaContext,
  item: CloudMedia,
  signal: AbortSignal,
): Promise<Reception> {
  const { state, library } = ctx;
  const { localId, itemId, sha256 } = item;
  if (state.getByLocalId('media', localId)?.lastError) {
    state.markState('media', localId, 'dirty', { lastError: null });
  }

  const outcome = await receiveMedia(ctx, item, signal).catch((error: unknown): Reception => {
    if (!ctx.isCurrent()) throw error;
    // A virus scanner may still be reading it, for one.
    logger.warn('Media file could not take its place', errorFields(error));
    return 'failed';
  });

  if (outcome === 'arrived') {
    const inStep = { localId, itemId, lastSyncedHash: sha256, localHash: sha256 };
    upsertMediaLedgerRow(ctx, { ...inStep, state: settledState(ctx, library.index.get(localId), item) });
  }
  if (outcome === 'gone') {
    ctx.cloud.drop(itemId);
    state.deleteByLocalId('media', localId);
  }
  return outcome;
}

/** It was skipped, and comes once there is room. */
export function isWithoutRoom({ state }: Pick<MediaContext, 'state'>, localId: string): boolean {
  return state.getByLocalId('media', localId)?.lastError === LIBRARY_ERROR_CODES.DISK_FULL;
}

/** The operator is told once, however often it is tried again. */
export function markWithoutRoom(ctx: MediaContext, { localId }: CloudMedia): void {
  const { state, notices, toldWithoutRoom } = ctx;
  if (isWithoutRoom(ctx, localId)) return;

  notices.isDiskFull ||= !toldWithoutRoom.has(localId);
  toldWithoutRoom.add(localId);
  state.markState('media', localId, 'error', { lastError: LIBRARY_ERROR_CODES.DISK_FULL });
}
