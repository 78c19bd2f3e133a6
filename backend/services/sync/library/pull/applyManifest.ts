import { createLogger } from '@backend/utils/logger';
import type { LibraryManifestItem } from '@cloud/sync/library';
import { isRemovedRow, type LibrarySyncStateRow } from '../../ledger/librarySyncRow';
import { type EngineContext, enqueueUpsert, isBodyStateRow } from '../engine/EngineContext';
import { allStateRows } from '../engine/localChanges';
import { isCopyrightRemoval, isLocallyClean } from '../engine/rowRules';
import type { ManifestSnapshot } from './manifest';
import { markRemoteRemoved, materializeRemoteItem, materializeRemoteTombstone } from './materialize';
import { applyMissing, pullAndApply } from './pullItems';

const logger = createLogger('librarySyncPull');

interface ManifestPlan {
  toPullBodies: string[];
  toApplyTombstone: string[];
  toMarkRemoved: string[];
}

/** Applies what a manifest lists. Answers whether all of it has arrived; only then may the cursor move on. */
export async function applyManifest(
  ctx: EngineContext,
  entries: readonly LibraryManifestItem[],
): Promise<boolean> {
  const media = entries.filter(({ kind }) => kind === 'media');
  if (media.length > 0) ctx.onMediaManifestItems?.(media);

  const rows = allStateRows(ctx);
  const plan = planManifestPull(
    entries.filter(({ kind }) => kind !== 'media'),
    new Map(rows.flatMap((row) => (row.itemId ? [[row.itemId, row]] : []))),
  );

  const fullyApplied = await pullAndApply(ctx, plan.toPullBodies, {
    onItem: (item) => materializeRemoteItem(ctx, item),
    onMissing: (missing) => applyMissing(ctx, missing),
  });

  for (const itemId of plan.toApplyTombstone) await materializeRemoteTombstone(ctx, itemId);
  for (const itemId of plan.toMarkRemoved) markRemoteRemoved(ctx, itemId);
  return fullyApplied;
}

/** An item whose content the ledger already has is not fetched, whatever else its row says. */
function planManifestPull(
  entries: readonly LibraryManifestItem[],
  rowsByItemId: ReadonlyMap<string, LibrarySyncStateRow>,
): ManifestPlan {
  const idsOf = (wanted: (entry: LibraryManifestItem) => boolean) =>
    entries.filter(wanted).map(({ itemId }) => itemId);

  return {
    toPullBodies: idsOf(
      ({ itemId, contentHash, deletedAt }) =>
        deletedAt === null && rowsByItemId.get(itemId)?.lastSyncedHash !== contentHash,
    ),
    toApplyTombstone: idsOf((entry) => entry.deletedAt !== null && !isCopyrightRemoval(entry)),
    toMarkRemoved: idsOf((entry) => entry.deletedAt !== null && isCopyrightRemoval(entry)),
  };
}

/**
 * Applies the whole library to a computer that was away for longer than the cloud remembers deletes. What the list lacks
 * was deleted and forgotten there; an item that is here unchanged goes up again rather than being lost.
 */
export async function reconcileFullResync(ctx: EngineContext, { items }: ManifestSnapshot): Promise<boolean> {
  const fullyApplied = await applyManifest(ctx, items);

  const listed = new Set(items.map(({ itemId }) => itemId));
  const forgotten = allStateRows(ctx)
    .filter(isBodyStateRow)
    .filter((row) => row.itemId && !listed.has(row.itemId) && !isRemovedRow(row) && isLocallyClean(row));

  for (const row of forgotten) {
    const unbound = { itemId: null, serverRevision: 0, teamRevision: 0, lastSyncedHash: null };
    ctx.state.upsert({ ...row, ...unbound, state: 'dirty', lastError: null, updatedAt: Date.now() });
    enqueueUpsert(ctx, row);
  }

  const counts = { entries: items.length, rebound: forgotten.length, fullyApplied };
  logger.debug('Full resync reconciled', counts);
  return fullyApplied;
}
