import { createLogger } from '@backend/utils/logger';
import type { LibraryPulledItem } from '@cloud/sync/library';
import { LIBRARY_BODY_KINDS, LIBRARY_SCHEMA_VERSION } from '@cloud/sync/limits';
import { isOvertakenSave } from '@shared/sync/cloudVersion';
import { parseJsonRecord } from '@shared/utils/parseJsonRecord';
import { isRemovedRow, LIBRARY_ERROR_CODES, newRow } from '../../ledger/librarySyncRow';
import { BODY_VERSION } from '../body/bodyVersions';
import { restoreWithheldText } from '../body/restoreWithheldText';
import { isSameLibraryContent } from '../body/sameLibraryContent';
import { createConflictedCopyFromLocal } from '../conflict/conflictedCopy';
import { recordSongBase, tryMergeSong } from '../conflict/songMerge';
import {
  type BodyStateRow,
  type EngineContext,
  enqueueUpsert,
  isBodyStateRow,
  itemKey,
} from '../engine/EngineContext';
import { type LocalVersion, readLocalVersion } from '../engine/localChanges';
import { isLocallyClean } from '../engine/rowRules';
import {
  awaitsNearerTwin,
  contentHere,
  contentOf,
  findTwin,
  keepApart,
  type PulledItem,
  titleOf,
} from './recogniseItems';

const logger = createLogger('libraryMaterializer');

/**
 * Brings one item of the cloud into its store. The item here is read at the last moment: the ledger may not know of a
 * save yet, and an edit is overwritten only once it is safe elsewhere. `refusedHash` is the edit that the person's role
 * did not allow, which gives way without a copy. Answers whether anything changed.
 */
export async function materializeRemoteItem(
  ctx: EngineContext,
  item: LibraryPulledItem,
  { refusedHash }: { refusedHash?: string } = {},
): Promise<boolean> {
  if (!isUnderstood(item)) return false;

  const row = ctx.state.getByItemId(item.itemId);
  if (row && !isBodyStateRow(row)) return false;

  const isMet = row !== null && hasMet(ctx, row, item);
  const twin = isMet ? undefined : await findTwin(ctx, item, row);
  if (row && !twin) {
    if (!isMet && (await awaitsNearerTwin(ctx, row))) return false;
    return overwrite(ctx, row, item, refusedHash);
  }
  if (twin) {
    if (row) {
      // The cloud went by the CCLI number, which arrangements of one song share.
      ctx.otherArrangements.add(itemKey(row));
      keepApart(ctx, row, null);
    }
    ctx.state.upsert({ ...twin, itemId: item.itemId });
    return overwrite(ctx, { ...twin, itemId: item.itemId }, item, undefined);
  }

  const sender = ctx.state.findUnboundSender(item.kind, item.contentHash);
  if (sender && isBodyStateRow(sender) && sender.conflictOf === item.conflictOf && !isRemovedRow(sender)) {
    // Its first push was answered by silence, and it has been edited since.
    rebaseEdit(ctx, sender, item);
    recordSongBase(ctx, sender.localId, item);
    return true;
  }
  return create(ctx, item);
}

/** Whether the item here is surely the cloud's: both agreed on it before, or it passes for the same. */
function hasMet(ctx: EngineContext, row: BodyStateRow, item: PulledItem): boolean {
  return row.lastSyncedHash !== null || contentHere(ctx, row) === contentOf(item);
}

/** An item of a newer version is left alone until this build has caught up. */
function isUnderstood(item: LibraryPulledItem): item is PulledItem {
  const kind = LIBRARY_BODY_KINDS.find((known) => known === item.kind);
  if (!kind) return false;

  const { schemaVersion, bodyVersion } = item;
  if (schemaVersion <= LIBRARY_SCHEMA_VERSION && bodyVersion <= BODY_VERSION[kind]) return true;

  logger.change(
    `newer-schema:${kind}`,
    `${schemaVersion}.${bodyVersion}`,
    'warn',
    'Library item written by a newer app version — left untouched',
    { kind, schemaVersion, bodyVersion },
  );
  return false;
}

async function create(ctx: EngineContext, item: PulledItem): Promise<boolean> {
  const namesake = findRefusedNamesake(ctx, item);
  if (namesake) {
    ctx.state.upsert(namesake);
    return overwrite(ctx, namesake, item, undefined);
  }

  const wantedId = ctx.stores.of(item.kind).newLocalId(item.body);
  // An item that was deleted for good may still have to leave the cloud under that id.
  const localId = ctx.state.getByLocalId(item.kind, wantedId) ? ctx.stores.newLocalId() : wantedId;
  if (!(await write(ctx, localId, item, item.body, () => true))) return false;

  ctx.materializedThisPass.add(itemKey({ kind: item.kind, localId }));
  return true;
}

/**
 * Every computer begins with the same designs, under the same ids. Whoever may not send theirs gets the church's version in
 * its place, since services name it so, and theirs becomes a copy as after any clash.
 */
function findRefusedNamesake(ctx: EngineContext, { kind, itemId, body }: PulledItem): BodyStateRow | null {
  const { id } = parseJsonRecord(body) ?? {};
  const row = typeof id === 'string' ? ctx.state.getByLocalId(kind, id) : null;
  if (!row || !isBodyStateRow(row) || row.itemId) return null;

  const isRefused = row.lastError === LIBRARY_ERROR_CODES.ROLE_FORBIDDEN;
  return isRefused && ctx.stores.of(kind).whereIs(row.localId) === 'live' ? { ...row, itemId } : null;
}

async function overwrite(
  ctx: EngineContext,
  row: BodyStateRow,
  item: PulledItem,
  refusedHash: string | undefined,
): Promise<boolean> {
  const { kind, localId } = row;
  /** Versions that are kept elsewhere or may go. Null stands for a record that cannot be written as a body. */
  const expendable = new Set<string | null>(refusedHash ? [refusedHash] : []);

  while (true) {
    if (!isHere(ctx, row)) return false;

    const local = readLocalVersion(ctx, kind, localId);
    const hash = hashOf(local);
    if (local && !isUnedited(row, hash) && !expendable.has(hash)) {
      const outcome = await settleEdit(ctx, row, item, local);
      if (outcome === 'merged' || outcome === 'kept') return outcome === 'merged';
      if (outcome === 'expendable') expendable.add(hash);
      continue;
    }

    if (hash === item.contentHash) {
      recordSynced(ctx, localId, item, hash);
      return false;
    }

    const body = local ? restoreWithheldText(kind, item.body, local.data) : item.body;
    const isCurrent = () => hashOf(readLocalVersion(ctx, kind, localId)) === hash;
    const written = await write(ctx, localId, item, body, isCurrent);
    if (written !== null) return written;
  }
}

/** An item on its way out is not written to. Should it come back, its next push finds out what it missed. */
function isHere(ctx: EngineContext, row: BodyStateRow): boolean {
  const place = ctx.stores.of(row.kind).whereIs(row.localId);
  if (place === 'live') return true;
  if (place === 'gone') return !ctx.state.wasDeleted(row.kind, row.localId);

  if (!isRemovedRow(row)) ctx.state.markState(row.kind, row.localId, 'dirty');
  return false;
}

function hashOf(version: LocalVersion | null): string | null {
  return version?.canonical?.contentHash ?? null;
}

function isUnedited(row: BodyStateRow, hash: string | null): boolean {
  return hash !== null && (hash === row.lastSyncedHash || (isLocallyClean(row) && hash === row.localHash));
}

async function settleEdit(
  ctx: EngineContext,
  row: BodyStateRow,
  item: PulledItem,
  local: LocalVersion,
): Promise<'expendable' | 'merged' | 'kept' | 'left'> {
  const isOvertaken = isOvertakenSave(local.data);
  if (!isOvertaken && buildsOn(ctx, row, item.contentHash)) {
    rebaseEdit(ctx, row, item);
    recordSongBase(ctx, row.localId, item);
    return 'merged';
  }
  if (isSameLibraryContent(row.kind, local.data, parseJsonRecord(item.body))) return 'expendable';
  if (!isOvertaken && (await tryMergeSong(ctx, row, item))) return 'merged';

  const hasCopy = await createConflictedCopyFromLocal(ctx, row, item.itemId);
  if (hasCopy) return 'expendable';
  // Deleted while the copy waited for its turn.
  if (ctx.stores.of(row.kind).whereIs(row.localId) !== 'live') return 'left';

  ctx.state.markState(row.kind, row.localId, 'error', {
    lastError: LIBRARY_ERROR_CODES.RESULT_HANDLING_FAILED,
  });
  return 'kept';
}

/**
 * Whether the edit here was made on the very version that the cloud holds: the one last agreed on, or one that this
 * computer sent and whose answer was lost. Then there is no clash.
 */
export function buildsOn(ctx: EngineContext, row: BodyStateRow, cloudHash: string): boolean {
  return cloudHash === row.lastSyncedHash || ctx.state.hasSent(row.kind, row.localId, cloudHash);
}

export function rebaseEdit(
  ctx: EngineContext,
  row: BodyStateRow,
  { itemId, contentHash, revision }: Pick<LibraryPulledItem, 'itemId' | 'contentHash' | 'revision'>,
): void {
  const agreed = { itemId, serverRevision: revision, lastSyncedHash: contentHash };
  ctx.state.upsert({ ...row, ...agreed, state: 'dirty', lastError: null, updatedAt: Date.now() });
  ctx.state.forgetSent(row.kind, row.localId);
  enqueueUpsert(ctx, row);
}

/** Null when the item changed in the meantime and must be looked at again. */
async function write(
  ctx: EngineContext,
  localId: string,
  item: PulledItem,
  body: string,
  isCurrent: () => boolean,
): Promise<boolean | null> {
  const result = await ctx.stores.of(item.kind).writeLocal(localId, body, titleOf(item), isCurrent);
  if (result.status !== 'written') return result.status === 'refused' ? false : null;

  recordSynced(ctx, localId, item, result.contentHash);
  ctx.notifier.markChanged(item.kind);
  return true;
}

/** `storedHash` differs from the item's own when a newer build gave it members that this one leaves out. */
function recordSynced(ctx: EngineContext, localId: string, item: PulledItem, storedHash: string): void {
  const { kind } = item;
  const { state } = ctx;
  state.writeTogether(() => {
    state.upsert({
      ...(state.getByLocalId(kind, localId) ?? newRow(kind, localId)),
      itemId: item.itemId,
      serverRevision: item.revision,
      teamRevision: item.teamRevision,
      lastSyncedHash: item.contentHash,
      localHash: storedHash,
      state: 'synced',
      conflictOf: item.conflictOf,
      lastError: null,
      updatedAt: Date.now(),
    });
    state.forgetSent(kind, localId);
    recordSongBase(ctx, localId, item);
  });
}

/** Answers whether an item left the library. */
export async function materializeRemoteTombstone(ctx: EngineContext, itemId: string): Promise<boolean> {
  const row = ctx.state.getByItemId(itemId);
  return row !== null && isBodyStateRow(row) && removeAfterCopy(ctx, row, itemId);
}

/** The delete wins, and an edit that the cloud does not have survives it as an item of its own. */
export async function removeAfterCopy(
  ctx: EngineContext,
  row: BodyStateRow,
  deletedItemId: string,
): Promise<boolean> {
  const { kind, localId } = row;
  const store = ctx.stores.of(kind);

  const local = readLocalVersion(ctx, kind, localId);
  if (local && !isUnedited(row, hashOf(local))) {
    const hasCopy = await createConflictedCopyFromLocal(ctx, row, deletedItemId);
    if (!hasCopy && store.whereIs(localId) === 'live') {
      const { DELETE_HANDLING_FAILED } = LIBRARY_ERROR_CODES;
      ctx.state.upsert({ ...row, itemId: null, state: 'error', lastError: DELETE_HANDLING_FAILED });
      return false;
    }
  }

  // One in its undo window is the operator's to decide about: taken back, it goes up as a new item.
  if (store.whereIs(localId) === 'live') await store.removeLocal(localId);
  ctx.state.deleteByLocalId(kind, localId);
  ctx.notifier.markChanged(kind);
  return true;
}

/** The local copy stays as it is, edits and all. Answers whether this is news. */
export function markRemoteRemoved(ctx: EngineContext, itemId: string): boolean {
  const row = ctx.state.getByItemId(itemId);
  if (!row || !isBodyStateRow(row) || isRemovedRow(row)) return false;

  ctx.state.markState(row.kind, row.localId, 'removed', { lastError: null });
  ctx.notifier.markCopyrightRemoved();
  return true;
}
