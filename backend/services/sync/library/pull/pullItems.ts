import { createLogger } from '@backend/utils/logger';
import type { LibraryPullAnswer, LibraryPulledItem } from '@cloud/sync/library';
import { LIBRARY_BATCH_SIZE } from '@cloud/sync/limits';
import { StaleContextError } from '../../onlyWhileCurrent';
import { sha256Hex } from '../../sha256Hex';
import type { EngineContext } from '../engine/EngineContext';
import { isCopyrightRemoval } from '../engine/rowRules';
import { markRemoteRemoved, materializeRemoteItem, materializeRemoteTombstone } from './materialize';

const logger = createLogger('librarySyncPull');

type MissingItem = LibraryPullAnswer['missing'][number];

interface ItemHandlers {
  onItem(item: LibraryPulledItem): Promise<unknown>;
  onMissing(missing: MissingItem): Promise<unknown>;
}

/**
 * Fetches items as the cloud has them now, and hands them over one after another. Answers whether all arrived whole:
 * a failed request ends the fetch, and a damaged body is left out.
 */
export async function pullAndApply(
  ctx: EngineContext,
  itemIds: readonly string[],
  { onItem, onMissing }: ItemHandlers,
): Promise<boolean> {
  const pace = ctx.createPacer();
  let damaged = 0;
  let batchSize = LIBRARY_BATCH_SIZE;

  for (let start = 0; start < itemIds.length; ) {
    const ids = itemIds.slice(start, start + batchSize);
    const answer = await ctx.transport.pullLibraryItems({ teamId: ctx.teamId, ids });
    if (!answer.ok) {
      // Nobody knows how large the items are, and a slow line may carry only a few.
      if (answer.error.kind === 'network' && ids.length > 1) {
        batchSize = Math.ceil(ids.length / 4);
        continue;
      }
      logger.warn('Batch pull failed; holding the sync cursor', { count: ids.length });
      return false;
    }
    start += ids.length;

    for (const item of answer.data.items) {
      if (sha256Hex(item.body) === item.contentHash) await onItem(item);
      else damaged += 1;

      await pace();
      if (!ctx.isCurrent()) throw new StaleContextError();
    }
    for (const missing of answer.data.missing) await onMissing(missing);
  }

  if (damaged > 0) logger.warn('Dropped pulled items on content-hash mismatch', { count: damaged });
  return damaged === 0;
}

/** Brings these items up to date, as the next pull would. */
export function repullItems(ctx: EngineContext, itemIds: readonly string[]): Promise<boolean> {
  return pullAndApply(ctx, itemIds, {
    onItem: (item) => materializeRemoteItem(ctx, item),
    onMissing: (missing) => applyMissing(ctx, missing),
  });
}

/** An item can be missing for a reason that this computer does not know; it then stays as it is. */
export async function applyMissing(
  ctx: EngineContext,
  { itemId, code, removedReason }: MissingItem,
): Promise<void> {
  if (isCopyrightRemoval({ removedReason })) markRemoteRemoved(ctx, itemId);
  else if (code === 'tombstoned') await materializeRemoteTombstone(ctx, itemId);
}
