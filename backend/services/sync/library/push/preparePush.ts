import { createLogger } from '@backend/utils/logger';
import { type LibraryPushItem, libraryPushItem } from '@cloud/sync/library';
import { isOvertakenSave } from '@shared/sync/cloudVersion';
import { isRecord } from '@shared/utils/isRecord';
import {
  isRemovedRow,
  LIBRARY_ERROR_CODES,
  type LibrarySyncRowState,
  newRow,
} from '../../ledger/librarySyncRow';
import { bodyVersionFor } from '../body/bodyVersions';
import { buildMatchKeys } from '../body/matchKeys';
import { type EngineContext, hasQueuedDelete, itemKey, type LibraryOutboxOp } from '../engine/EngineContext';
import { type LocalVersion, versionOf } from '../engine/localChanges';
import type { DrainSummary } from './DrainSummary';

const logger = createLogger('librarySyncPush');

const MAX_BODY_BYTES = 512 * 1024;
const MAX_WIRE_TITLE_LENGTH = 200;

/**
 * Turns a queued change into what is sent, or settles it on the spot. This is the one place that decides whether an item
 * may go up, whichever way it got into the queue. Answers nothing when there is nothing to send.
 */
export function preparePush(
  ctx: EngineContext,
  op: LibraryOutboxOp,
  pushId: string,
  summary: DrainSummary,
): LibraryPushItem | null {
  const { kind, localId } = op;
  const stored = ctx.state.getByLocalId(kind, localId);
  if (isRemovedRow(stored)) return null;

  const version = readForPush(ctx, op);
  // The row stays: an item in its undo window may come back, and a delete needs the id that the cloud knows.
  if (!version) return null;

  const park = (state: LibrarySyncRowState, lastError: string) => {
    if (!stored) ctx.state.upsert(newRow(kind, localId));
    ctx.state.markState(kind, localId, state, { lastError });
    return null;
  };

  const { canonical, title, data } = version;
  if (!canonical) {
    summary.invalid += 1;
    return park('error', LIBRARY_ERROR_CODES.CANONICALIZE_FAILED);
  }
  if (canonical.byteSize > MAX_BODY_BYTES) {
    summary.tooLarge += 1;
    return park('too_large', LIBRARY_ERROR_CODES.BODY_TOO_LARGE);
  }

  const { body, contentHash, hasOmittedScripture } = canonical;
  const known = stored ?? newRow(kind, localId);
  if (known.state === 'synced' && known.localHash === contentHash) return null;

  // The save was not made on the version that was last agreed on, so the cloud must find the clash.
  const row = isOvertakenSave(data) ? { ...known, serverRevision: 0, lastSyncedHash: null } : known;

  const { itemId, serverRevision, conflictOf } = row;
  const isNew = itemId === null;
  const isOtherArrangement = ctx.otherArrangements.has(itemKey(op));
  const keys = conflictOf
    ? []
    : buildMatchKeys(kind, { localId, title, data, contentHash, isOtherArrangement });
  const editedAt = isNew && conflictOf ? undefined : editedAtFor(kind, data);

  const item: LibraryPushItem = {
    pushId,
    itemId,
    ...(isNew && { matchKeys: keys }),
    baseRevision: isNew ? 0 : serverRevision,
    kind,
    bodyVersion: bodyVersionFor(kind, data),
    contentHash,
    title: title.trim().slice(0, MAX_WIRE_TITLE_LENGTH),
    hasOmittedScripture,
    conflictOf,
    body,
    ...(editedAt && { editedAt }),
  };

  const check = libraryPushItem.safeParse(item);
  if (!check.success) {
    summary.invalid += 1;
    const field = check.error.issues[0]?.path[0];
    logger.warn('Library item skipped: push body invalid', { kind, field });
    return park('error', LIBRARY_ERROR_CODES.BODY_INVALID);
  }

  ctx.state.upsert({ ...row, localHash: contentHash, state: 'uploading' });
  ctx.state.noteSent(kind, localId, contentHash);
  return item;
}

/**
 * A new item may have reached the cloud although no answer came. When it has been deleted here since, it is sent once
 * more, because only the answer tells the id under which to delete it.
 */
function readForPush(ctx: EngineContext, { kind, localId }: LibraryOutboxOp): LocalVersion | null {
  const store = ctx.stores.of(kind);
  const awaitsItsId = isUnansweredCreate(ctx, { kind, localId }) && hasQueuedDelete(ctx, { kind, localId });

  const item = awaitsItsId ? store.readInAnyState(localId) : store.readLocal(localId);
  return item && versionOf(kind, item);
}

export function isUnansweredCreate(
  { state }: EngineContext,
  { kind, localId }: Pick<LibraryOutboxOp, 'kind' | 'localId'>,
): boolean {
  const row = state.getByLocalId(kind, localId);
  const isOnItsWay = row?.state === 'uploading' || row?.state === 'dirty';
  return isOnItsWay && row.itemId === null && state.hasSent(kind, localId);
}

/**
 * Only a time that tells of an edit: a preset's changes with every pull. An item that came from the cloud has none until
 * it is edited here.
 */
function editedAtFor(
  kind: LibraryOutboxOp['kind'],
  { metadata }: Record<string, unknown>,
): string | undefined {
  const updatedAt = kind !== 'preset' && isRecord(metadata) ? metadata.updatedAt : undefined;
  const time = typeof updatedAt === 'string' ? Date.parse(updatedAt) : updatedAt;
  if (typeof time !== 'number' || !(time > 0)) return undefined;

  const date = new Date(time);
  return Number.isNaN(date.getTime()) ? undefined : date.toISOString();
}
