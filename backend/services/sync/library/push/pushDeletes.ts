import { createLogger } from '@backend/utils/logger';
import { errorFields } from '@shared/utils/errorName';
import { isRemovedRow } from '../../ledger/librarySyncRow';
import { backoffFor } from '../../ledger/outboxBackoff';
import { sha256Hex } from '../../sha256Hex';
import type { EngineContext, LibraryOutboxOp } from '../engine/EngineContext';
import { noteLocalVersion } from '../engine/localChanges';
import { repullItems } from '../pull/pullItems';
import type { DrainSummary } from './DrainSummary';
import type { QueuedOp } from './drainOutbox';
import { isUnansweredCreate } from './preparePush';

const logger = createLogger('librarySyncPush');

interface Sendable {
  row: QueuedOp;
  op: LibraryOutboxOp;
  itemId: string;
}

/** Answers false when the request got no usable answer; the deletes then wait. */
export async function pushDeletes(
  ctx: EngineContext,
  rows: readonly QueuedOp[],
  summary: DrainSummary,
): Promise<boolean> {
  const sendable = rows.flatMap((row) => prepareDelete(ctx, row));
  if (sendable.length === 0) return true;

  const answer = await ctx.transport.deleteLibraryItems({
    teamId: ctx.teamId,
    pushId: batchIdOf(sendable),
    ids: sendable.map(({ itemId }) => itemId),
  });
  if (!answer.ok && answer.error.kind !== 'forbidden') {
    ctx.outbox.bumpAttempts(
      sendable.map(({ row }) => row),
      backoffFor,
    );
    return false;
  }

  const results = new Map(answer.ok ? answer.data.results.map((each) => [each.itemId, each.status]) : []);
  const isRefused = ({ itemId }: Sendable) => !answer.ok || results.get(itemId) === 'forbidden';

  for (const { op } of sendable.filter((each) => !isRefused(each))) {
    ctx.state.deleteByLocalId(op.kind, op.localId);
    summary.deleted += 1;
  }
  ctx.outbox.removeDelivered(sendable.map(({ row }) => row));
  await undoRefusedDeletes(ctx, sendable.filter(isRefused), summary);
  return true;
}

/** The same deletes are sent under the same id, and others never are: the server takes a known id for done. */
function batchIdOf(batch: readonly Sendable[]): string {
  return sha256Hex(batch.map(({ row }) => row.dedupKey).join());
}

function prepareDelete(ctx: EngineContext, row: QueuedOp): Sendable[] {
  const op = row.payload;
  const stored = op && ctx.state.getByLocalId(op.kind, op.localId);
  const place = op && ctx.stores.of(op.kind).whereIs(op.localId);

  if (op && stored && !isRemovedRow(stored) && (place === 'deleted' || place === 'gone')) {
    if (stored.itemId) return [{ row, op, itemId: stored.itemId }];

    const awaitsItsId = isUnansweredCreate(ctx, op);
    if (awaitsItsId && ctx.stores.of(op.kind).readInAnyState(op.localId)) {
      ctx.outbox.bumpAttempts([row], backoffFor);
      return [];
    }
    // Nothing is left to send again. If the cloud took the item, the next pull tells, and the delete is queued once more.
    if (!awaitsItsId || ctx.hasPulledThisPass) ctx.state.deleteByLocalId(op.kind, op.localId);
  }

  // Never in the cloud, or back in the library: there is nothing to delete.
  if (op && place === 'live') noteLocalVersion(ctx, op.kind, op.localId, { isSave: false });
  ctx.outbox.removeDelivered([row]);
  return [];
}

/** Puts the items back as the cloud has them. An edit that was never sent comes back as a copy. */
async function undoRefusedDeletes(
  ctx: EngineContext,
  refused: readonly Sendable[],
  summary: DrainSummary,
): Promise<void> {
  for (const { op } of refused) {
    summary.forbidden += 1;
    ctx.notifier.markRoleRefused();
    ctx.notifier.markChanged(op.kind);

    // What is deleted for good here comes back with the pull.
    ctx.state.forgetDeleted(op.kind, op.localId);
    const store = ctx.stores.of(op.kind);
    if (store.whereIs(op.localId) !== 'deleted') continue;
    await store.restoreLocal(op.localId).catch((error: unknown) => {
      const reason = { kind: op.kind, ...errorFields(error) };
      logger.warn('Could not put back an item whose delete was refused', reason);
    });
  }
  await repullItems(
    ctx,
    refused.map(({ itemId }) => itemId),
  );
}
