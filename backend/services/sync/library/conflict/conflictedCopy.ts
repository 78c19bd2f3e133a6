import { createLogger } from '@backend/utils/logger';
import { newRow } from '../../ledger/librarySyncRow';
import type { BodyStateRow, EngineContext } from '../engine/EngineContext';
import { noteLocalVersion } from '../engine/localChanges';
import { buildConflictedCopyTitle } from './conflictedCopyTitle';

const logger = createLogger('libraryMaterializer');

/**
 * Keeps the losing half of a clash as an item of its own, exactly as it is here, and queues it. False when there was
 * nothing to keep or it could not be kept: the caller must then leave the original alone.
 */
export async function createConflictedCopyFromLocal(
  ctx: EngineContext,
  { kind, localId }: BodyStateRow,
  winnerItemId: string,
): Promise<boolean> {
  const store = ctx.stores.of(kind);
  const loser = store.readLocal(localId);
  const copyId = ctx.stores.newLocalId();
  const title = buildConflictedCopyTitle(loser?.title ?? '', ctx.getSeatName());

  ctx.notifier.markConflict(winnerItemId);
  if (!loser || !(await store.copyLocal(localId, copyId, title))) {
    logger.warn('Conflicted copy could not be written locally', { kind });
    return false;
  }

  // The link keeps the cloud from taking the copy for the item that it was split from.
  ctx.state.upsert({ ...newRow(kind, copyId), conflictOf: winnerItemId });
  noteLocalVersion(ctx, kind, copyId, { isSave: true });
  ctx.notifier.markChanged(kind);
  logger.debug('Conflicted copy created', { kind, winnerItemId });
  return true;
}
