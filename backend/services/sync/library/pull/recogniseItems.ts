import type { LibraryManifestItem, LibraryPulledItem } from '@cloud/sync/library';
import type { LibraryBodyKind } from '@cloud/sync/limits';
import { parseJsonRecord } from '@shared/utils/parseJsonRecord';
import { isRemovedRow } from '../../ledger/librarySyncRow';
import { StaleContextError } from '../../onlyWhileCurrent';
import { arrangementKey, ccliNumberOf, contentKey } from '../body/matchKeys';
import { recordSongBase } from '../conflict/songMerge';
import {
  type BodyStateRow,
  type EngineContext,
  enqueueUpsert,
  isBodyStateRow,
} from '../engine/EngineContext';
import { allStateRows, readLocalVersion } from '../engine/localChanges';
import type { LocalItem } from '../store/LibraryStoreAccess';

/** With a body that this build can read. */
export type PulledItem = LibraryPulledItem & { kind: LibraryBodyKind };

/**
 * Finds the items here that are the cloud's without knowing it: their first push was refused or got no answer, the ledger
 * was lost, or two computers imported the same. They are bound to their twins rather than stored or sent a second time.
 */
function unboundRows(ctx: EngineContext): BodyStateRow[] {
  return allStateRows(ctx)
    .filter(isBodyStateRow)
    .filter((row) => !row.itemId && row.localHash && !isRemovedRow(row));
}

/** Binds what the cloud lists byte for byte, as after a lost ledger. Nothing is sent or fetched for it. */
export async function bindIdenticalItems(
  ctx: EngineContext,
  entries: readonly LibraryManifestItem[],
): Promise<void> {
  const pace = ctx.createPacer();
  const keyOf = (kind: string, contentHash: string | null) => `${kind}:${contentHash}`;
  const listed = new Map(
    entries
      .filter(({ deletedAt, itemId }) => !deletedAt && !ctx.state.getByItemId(itemId))
      .map((entry) => [keyOf(entry.kind, entry.contentHash), entry]),
  );

  for (const row of unboundRows(ctx)) {
    const key = keyOf(row.kind, row.localHash);
    const entry = listed.get(key);
    const canonical = entry && readLocalVersion(ctx, row.kind, row.localId)?.canonical;
    if (!entry || canonical?.contentHash !== entry.contentHash) continue;

    const { itemId, contentHash } = entry;
    // The revision is not listed. Should the item be edited, its push learns it from the cloud.
    const agreed = { itemId, serverRevision: 0, lastSyncedHash: contentHash, localHash: contentHash };
    ctx.state.upsert({ ...row, ...agreed, state: 'synced', lastError: null, updatedAt: Date.now() });
    recordSongBase(ctx, row.localId, { kind: row.kind, itemId, revision: 0, body: canonical.body });
    listed.delete(key);

    await pace();
    if (!ctx.isCurrent()) throw new StaleContextError();
  }
}

/**
 * The item here that is one of the cloud's without knowing it. `taken` is the one that the cloud took it for, if any: unless
 * that bears its name, a song of the same name and CCLI number is the nearer one, though its words have been changed.
 */
export async function findTwin(
  ctx: EngineContext,
  item: PulledItem,
  taken: BodyStateRow | null,
): Promise<BodyStateRow | undefined> {
  ctx.unbound ??= { byKey: indexUnboundItems(ctx), since: [] };
  const unbound = await ctx.unbound.byKey;
  for (const row of ctx.unbound.since.splice(0)) addByKeys(ctx, unbound, row);
  if (unbound.size === 0) return undefined;

  const [twin] = findUnbound(ctx, unbound, contentOf(item), contentHere);
  if (twin || item.kind !== 'song') return twin;

  const arrangement = arrangementKey(titleOf(item), parseJsonRecord(item.body));
  if (taken && arrangement === arrangementHere(ctx, taken)) return undefined;
  return findUnbound(ctx, unbound, arrangement, arrangementHere)[0];
}

/**
 * Whether the cloud may yet take its song for a nearer one here than `taken`: another with the same CCLI number, which has
 * still to be sent. The song stays as it is until then, and its own next push fetches the cloud's version.
 */
export async function awaitsNearerTwin(ctx: EngineContext, taken: BodyStateRow): Promise<boolean> {
  const unbound = await ctx.unbound?.byKey;
  if (!unbound || !isOnItsWay(taken)) return false;

  return findUnbound(ctx, unbound, numberHere(ctx, taken), numberHere).some(
    (row) => isOnItsWay(row) && !row.conflictOf && ctx.stores.of(row.kind).whereIs(row.localId) === 'live',
  );
}

const isOnItsWay = ({ state }: BodyStateRow) => state === 'dirty' || state === 'uploading';

function findUnbound(
  ctx: EngineContext,
  unbound: ReadonlyMap<string, BodyStateRow[]>,
  key: string | null,
  keyHere: typeof contentHere,
): BodyStateRow[] {
  const rows = unbound.get(key ?? '') ?? [];
  return rows
    .flatMap(({ kind, localId }) => ctx.state.getByLocalId(kind, localId) ?? [])
    .filter(isBodyStateRow)
    .filter((row) => !row.itemId && keyHere(ctx, row) === key);
}

async function indexUnboundItems(ctx: EngineContext): Promise<Map<string, BodyStateRow[]>> {
  const pace = ctx.createPacer();
  const byKey = new Map<string, BodyStateRow[]>();

  for (const row of unboundRows(ctx)) {
    addByKeys(ctx, byKey, row);
    await pace();
    if (!ctx.isCurrent()) throw new StaleContextError();
  }
  return byKey;
}

function addByKeys(ctx: EngineContext, byKey: Map<string, BodyStateRow[]>, row: BodyStateRow): void {
  for (const key of [contentHere(ctx, row), arrangementHere(ctx, row), numberHere(ctx, row)])
    if (key) byKey.set(key, [...(byKey.get(key) ?? []), row]);
}

export function contentHere(ctx: EngineContext, row: BodyStateRow): string | null {
  const item = itemHere(ctx, row);
  return item && contentKey(row.kind, item.title, item.data);
}

function arrangementHere(ctx: EngineContext, row: BodyStateRow): string | null {
  const item = row.kind === 'song' ? itemHere(ctx, row) : null;
  return item && arrangementKey(item.title, item.data);
}

function numberHere(ctx: EngineContext, row: BodyStateRow): string | null {
  return row.kind === 'song' ? ccliNumberOf(itemHere(ctx, row)?.data) : null;
}

/** Also an item in its undo window, which may come back. */
function itemHere(ctx: EngineContext, { kind, localId }: BodyStateRow): LocalItem | null {
  const store = ctx.stores.of(kind);
  return store.whereIs(localId) === 'deleted' ? null : store.readInAnyState(localId);
}

export function contentOf(item: PulledItem): string | null {
  return contentKey(item.kind, titleOf(item), parseJsonRecord(item.body));
}

/** The title on the wire is cut to fit; the body has the whole of it. */
export function titleOf({ body, title }: LibraryPulledItem): string {
  const { title: songTitle, name } = parseJsonRecord(body) ?? {};
  return [songTitle, name].find((each) => typeof each === 'string' && each !== '')?.toString() ?? title;
}

/** Lets an item go up as one of its own, although the cloud took it for another that is here too. */
export function keepApart(ctx: EngineContext, row: BodyStateRow, conflictOf: string | null): void {
  const unbound = { itemId: null, serverRevision: 0, teamRevision: 0, lastSyncedHash: null };
  ctx.state.upsert({ ...row, ...unbound, conflictOf, state: 'dirty', updatedAt: Date.now() });
  // Its own twin may be the next to come down.
  ctx.unbound?.since.push(row);
  enqueueUpsert(ctx, row);
}
