import { createLogger } from '@backend/utils/logger';
import { LIBRARY_BODY_KINDS, type LibraryBodyKind } from '@cloud/sync/limits';
import { errorMessage } from '@shared/utils/errorName';
import {
  ALL_LIBRARY_SYNC_ROW_STATES,
  isRemovedRow,
  LIBRARY_ERROR_CODES,
  type LibrarySyncStateRow,
  newRow,
} from '../../ledger/librarySyncRow';
import { StaleContextError } from '../../onlyWhileCurrent';
import { type CanonicalItem, canonicalizeLibraryItem } from '../body/canonicalizeLibraryItem';
import { hashWithoutItemId } from '../body/sameLibraryContent';
import type { LibraryStore, LocalItem } from '../store/LibraryStoreAccess';
import {
  type EngineContext,
  enqueueDelete,
  enqueueUpsert,
  hasQueuedDelete,
  isBodyStateRow,
} from './EngineContext';

const logger = createLogger('LibrarySyncEngine');

export interface LocalVersion extends LocalItem {
  /** Null when the record cannot be written as a body. */
  canonical: CanonicalItem | null;
}

export function versionOf(kind: LibraryBodyKind, item: LocalItem): LocalVersion {
  try {
    return { ...item, canonical: canonicalizeLibraryItem(kind, item.data) };
  } catch (error) {
    logger.warn('Item could not be canonicalized', { kind, error: errorMessage(error) });
    return { ...item, canonical: null };
  }
}

export function readLocalVersion(
  ctx: EngineContext,
  kind: LibraryBodyKind,
  localId: string,
): LocalVersion | null {
  const item = ctx.stores.of(kind).readLocal(localId);
  return item && versionOf(kind, item);
}

/**
 * Takes in an item as it now is, and queues it when that is not what the ledger has. A save also offers an item again
 * that was given up, which `isSave` tells from a mere look.
 */
export function noteLocalVersion(
  ctx: EngineContext,
  kind: LibraryBodyKind,
  localId: string,
  { isSave }: { isSave: boolean },
): void {
  const row = ctx.state.getByLocalId(kind, localId);
  if (isRemovedRow(row)) return;

  // An edit just before a delete counts too: the delete may be taken back.
  const store = ctx.stores.of(kind);
  const item = store.readLocal(localId) ?? (row && store.readInAnyState(localId));
  if (!item) return;

  const version = versionOf(kind, item);
  const localHash = version.canonical?.contentHash ?? null;
  const isKnown = row !== null && row.localHash === localHash;
  if (isKnown && localHash !== null && (row.state === 'synced' || !isSave)) return;

  // Earlier versions sent items without their ids. The id alone is no edit, and goes up with the next one.
  if (!isSave && row && localHash !== null && row.localHash === hashWithoutItemId(kind, item.data)) {
    ctx.state.upsert({ ...row, localHash });
    return;
  }

  const changed = { ...(row ?? newRow(kind, localId)), localHash, updatedAt: Date.now() };
  if (localHash === null) {
    ctx.state.upsert({ ...changed, state: 'error', lastError: LIBRARY_ERROR_CODES.CANONICALIZE_FAILED });
    return;
  }
  ctx.state.upsert({ ...changed, state: 'dirty', lastError: null });
  if (!changed.itemId) ctx.unbound?.since.push({ ...changed, kind });
  enqueueUpsert(ctx, { kind, localId });
}

/** An item has left the library for good. What the cloud never had needs no telling. */
export function noteLocalDelete(ctx: EngineContext, kind: LibraryBodyKind, localId: string): void {
  const row = ctx.state.getByLocalId(kind, localId);
  if (!row || isRemovedRow(row)) return;

  ctx.state.noteDeleted(kind, localId);
  enqueueDelete(ctx, { kind, localId });
}

function forgetDeletesTakenBack({ state }: EngineContext, kind: LibraryBodyKind, store: LibraryStore): void {
  for (const localId of state.listDeleted(kind)) {
    if (store.whereIs(localId) === 'live') state.forgetDeleted(kind, localId);
  }
}

/**
 * Finds what no hook has told: items without a row, and deletes that were never queued. With `contents` it also reads
 * every item, for edits made while sync was off, and answers the cloud ids of items that are missing here although
 * nobody deleted them.
 */
export async function reviewLibrary(
  ctx: EngineContext,
  { contents }: { contents: boolean },
): Promise<string[]> {
  const rows = Map.groupBy(allStateRows(ctx).filter(isBodyStateRow), (row) => row.kind);
  const pace = ctx.createPacer();
  const missing: string[] = [];

  for (const kind of LIBRARY_BODY_KINDS) {
    const store = openStore(ctx, kind);
    if (!store) continue;

    forgetDeletesTakenBack(ctx, kind, store);
    const unseen = new Map(rows.get(kind)?.map((row) => [row.localId, row]));
    for (const localId of store.listLocalIds()) {
      if (!unseen.delete(localId) || contents) {
        noteLocalVersion(ctx, kind, localId, { isSave: false });
        await pace();
        if (!ctx.isCurrent()) throw new StaleContextError();
      }
    }

    for (const row of unseen.values()) {
      if (isRemovedRow(row) || hasQueuedDelete(ctx, row)) continue;

      const place = store.whereIs(row.localId);
      if (place === 'deleted' || (place === 'gone' && ctx.state.wasDeleted(kind, row.localId))) {
        noteLocalDelete(ctx, kind, row.localId);
        continue;
      }
      if (!contents) continue;

      if (place === 'staged') noteLocalVersion(ctx, kind, row.localId, { isSave: false });
      if (place === 'gone' && row.itemId) missing.push(row.itemId);
      if (place === 'gone' && !row.itemId) ctx.state.deleteByLocalId(kind, row.localId);
    }
  }
  return missing;
}

export function allStateRows({ state }: Pick<EngineContext, 'state'>): LibrarySyncStateRow[] {
  return ALL_LIBRARY_SYNC_ROW_STATES.flatMap((each) => state.listByState(each));
}

export function openStore(ctx: EngineContext, kind: LibraryBodyKind): LibraryStore | null {
  try {
    return ctx.stores.of(kind);
  } catch (error) {
    logger.throttle('store.unavailable', 60_000, 'warn', 'A library store is missing, so its kind waits', {
      kind,
      error: errorMessage(error),
    });
    return null;
  }
}
