import { createLogger } from '@backend/utils/logger';
import type { LibraryPushItem, LibraryPushResult } from '@cloud/sync/library';
import { errorMessage } from '@shared/utils/errorName';
import {
  LIBRARY_ERROR_CODES,
  type LibrarySyncRowState,
  type LibrarySyncStateRow,
  newRow,
} from '../../ledger/librarySyncRow';
import { createConflictedCopyFromLocal } from '../conflict/conflictedCopy';
import { recordSongBase } from '../conflict/songMerge';
import {
  type BodyStateRow,
  type EngineContext,
  enqueueUpsert,
  isBodyStateRow,
  itemKey,
  type LibraryOutboxOp,
} from '../engine/EngineContext';
import { readLocalVersion } from '../engine/localChanges';
import { isLocallyClean } from '../engine/rowRules';
import { buildsOn, rebaseEdit, removeAfterCopy } from '../pull/materialize';
import { contentHere, keepApart } from '../pull/recogniseItems';
import type { DrainSummary } from './DrainSummary';

const logger = createLogger('librarySyncPush');

const ITEM_REMOVED_COPYRIGHT = 'ITEM_REMOVED_COPYRIGHT';

/** One item that was sent. */
export interface SentItem {
  op: LibraryOutboxOp;
  item: LibraryPushItem;
  /** It went out before, and no answer came. */
  isRepeat: boolean;
}

/** An item whose cloud version must be fetched to finish. */
export interface PullBack {
  itemId: string;
  /** The edit that the role refused, which the cloud's version replaces. */
  refusedHash?: string;
}

/**
 * Applies the cloud's answer for one item. The ledger is read again here: the operator may have saved the item while the
 * request was out, and that save must stay queued.
 */
export async function handleResult(
  ctx: EngineContext,
  sent: SentItem,
  result: LibraryPushResult,
  summary: DrainSummary,
): Promise<PullBack | null> {
  const row = currentRow(ctx, sent.op);
  const { contentHash } = sent.item;

  const settle = (state: LibrarySyncRowState, lastError: string | null) => {
    // A newer save has not been judged yet.
    const isStillSent = row.localHash === contentHash;
    ctx.state.markState(row.kind, row.localId, isStillSent ? state : 'dirty', { lastError });
    ctx.state.forgetSent(row.kind, row.localId);
    return null;
  };

  switch (result.status) {
    case 'ok':
    case 'noop':
      summary[result.status] += 1;
      return recordAccepted(ctx, sent, result);

    case 'conflict':
      summary.conflicts += 1;
      return handleConflict(ctx, sent, result);

    case 'deleted':
      summary.deleted += 1;
      await removeAfterCopy(ctx, row, result.itemId ?? sent.item.itemId ?? '');
      return null;

    case 'too_large':
      summary.tooLarge += 1;
      return settle('too_large', LIBRARY_ERROR_CODES.BODY_TOO_LARGE);

    case 'storage_full':
      summary.storageFull += 1;
      return settle('storage_full', LIBRARY_ERROR_CODES.STORAGE_FULL);

    case 'invalid':
      if (result.code === ITEM_REMOVED_COPYRIGHT) {
        summary.removed += 1;
        ctx.state.markState(row.kind, row.localId, 'removed', { lastError: null });
        ctx.notifier.markCopyrightRemoved();
        return null;
      }
      summary.invalid += 1;
      logger.warn('Server rejected a library push as invalid', { kind: row.kind, code: result.code });
      return settle('error', result.code ?? LIBRARY_ERROR_CODES.BODY_INVALID);

    case 'forbidden': {
      summary.forbidden += 1;
      ctx.notifier.markRoleRefused();
      settle('error', LIBRARY_ERROR_CODES.ROLE_FORBIDDEN);
      const itemId = result.itemId ?? sent.item.itemId;
      if (!itemId) return null;

      // It may be the work of somebody who was allowed to, and who has signed out since.
      const isOwnEdit = ctx.ownEdits.has(itemKey(row));
      if (!isOwnEdit && !(await createConflictedCopyFromLocal(ctx, row, itemId))) return null;
      return { itemId, refusedHash: contentHash };
    }

    default:
      // A newer server says more than this build knows. The item waits for the next pass.
      return null;
  }
}

function currentRow({ state }: EngineContext, { kind, localId }: LibraryOutboxOp): BodyStateRow {
  return { ...(state.getByLocalId(kind, localId) ?? newRow(kind, localId)), kind };
}

/** What the cloud says it holds of an item. */
interface CloudVersion {
  itemId?: string | null;
  revision?: number;
  teamRevision?: number;
  contentHash?: string;
}

async function recordAccepted(
  ctx: EngineContext,
  { op, item, isRepeat }: SentItem,
  { itemId, revision = 0, teamRevision = 0, contentHash = item.contentHash }: CloudVersion,
): Promise<PullBack | null> {
  if (!itemId || !(await claimItemBinding(ctx, op, itemId))) return null;

  // A repeated push is answered like the first time, even if the item has been saved here since.
  const isAnswerToThis = contentHash === item.contentHash;
  const row = currentRow(ctx, op);
  ctx.state.upsert({
    ...row,
    itemId,
    serverRevision: revision,
    teamRevision,
    lastSyncedHash: contentHash,
    state: row.localHash === contentHash ? 'synced' : 'dirty',
    lastError: null,
    updatedAt: Date.now(),
  });
  ctx.state.forgetSent(row.kind, row.localId);
  if (isAnswerToThis) recordSongBase(ctx, row.localId, { kind: op.kind, itemId, revision, body: item.body });
  else enqueueUpsert(ctx, op);

  // Or changed or deleted elsewhere, which the pulls since then may have passed over.
  return isRepeat ? { itemId } : null;
}

async function handleConflict(
  ctx: EngineContext,
  sent: SentItem,
  { itemId, current }: LibraryPushResult,
): Promise<PullBack | null> {
  const { op, item } = sent;
  // The answer to an earlier push was lost, or another computer made the same change.
  if (current?.contentHash === item.contentHash) return recordAccepted(ctx, sent, { itemId, ...current });
  if (!itemId || !(await claimItemBinding(ctx, op, itemId))) return null;

  const row = currentRow(ctx, op);
  const isOvertaken = item.itemId !== null && item.baseRevision === 0;
  const isEdited = item.contentHash !== row.lastSyncedHash;
  if (current && isEdited && !isOvertaken && buildsOn(ctx, row, current.contentHash)) {
    rebaseEdit(ctx, row, { itemId, ...current });
    return null;
  }

  ctx.state.upsert({ ...row, itemId, updatedAt: Date.now() });
  return { itemId };
}

/**
 * The cloud may recognise a new item as one that it already holds, and that this computer has just pulled. One of the two
 * items here must then give way; false when it is the new one, which goes up as an item of its own.
 */
async function claimItemBinding(ctx: EngineContext, op: LibraryOutboxOp, itemId: string): Promise<boolean> {
  const holder = ctx.state.getByItemId(itemId);
  if (!holder || itemKey(holder) === itemKey(op)) return true;

  if (isBodyStateRow(holder) && isFreshAndUntouched(ctx, holder)) {
    // The row goes first: should the rest fail, the item is pushed once more, and at worst there are two.
    ctx.state.deleteByLocalId(holder.kind, holder.localId);
    await ctx.stores.of(holder.kind).removeLocal(holder.localId);
    ctx.notifier.markChanged(holder.kind);
    return true;
  }

  const hasTriedWithoutNumber = ctx.otherArrangements.has(itemKey(op));
  const isHeldByNumber = holder.lastSyncedHash === null && !ctx.otherArrangements.has(itemKey(holder));
  if (isBodyStateRow(holder) && hasTriedWithoutNumber && isHeldByNumber) {
    // Only the number they share spoke for the holder, and the cloud's version has not come down to it yet. It gives
    // way once, or two that the cloud knows by more than the number would take its song from each other for ever.
    ctx.otherArrangements.add(itemKey(holder));
    keepApart(ctx, holder, null);
    return true;
  }

  const row = currentRow(ctx, op);
  const isArrangement = !hasTriedWithoutNumber && isOtherArrangement(ctx, row, holder);
  if (isArrangement) ctx.otherArrangements.add(itemKey(op));
  else ctx.notifier.markConflict(itemId);
  keepApart(ctx, row, isArrangement ? null : itemId);
  return false;
}

/** Two songs of one library may share a CCLI number, and are no clash unless their names and words are the same. */
function isOtherArrangement(ctx: EngineContext, row: BodyStateRow, holder: LibrarySyncStateRow): boolean {
  if (row.kind !== 'song' || !isBodyStateRow(holder)) return false;
  return contentHere(ctx, row) !== contentHere(ctx, holder);
}

function isFreshAndUntouched(ctx: EngineContext, row: BodyStateRow): boolean {
  if (!ctx.materializedThisPass.has(itemKey(row)) || !isLocallyClean(row)) return false;
  return readLocalVersion(ctx, row.kind, row.localId)?.canonical?.contentHash === row.localHash;
}

/** One answer that cannot be applied must not hold up the queue. */
export function parkUnhandled(ctx: EngineContext, { kind, localId }: LibraryOutboxOp, error: unknown): void {
  logger.warn('Library push result could not be applied', { kind, error: errorMessage(error) });
  ctx.state.markState(kind, localId, 'error', { lastError: LIBRARY_ERROR_CODES.RESULT_HANDLING_FAILED });
}
