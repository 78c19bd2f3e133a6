import type { LibraryPulledItem } from '@cloud/sync/library';
import { mergeSong } from '@shared/song/merge/mergeSong';
import type { SongBody } from '@shared/song/merge/songBody';
import { serializeCanonical } from '@shared/sync/serializeCanonical';
import { parseJsonRecord } from '@shared/utils/parseJsonRecord';
import { canonicalForm, canonicalizeLibraryItem } from '../body/canonicalizeLibraryItem';
import { type BodyStateRow, type EngineContext, enqueueUpsert } from '../engine/EngineContext';
import { readLocalVersion } from '../engine/localChanges';

type AgreedVersion = Pick<LibraryPulledItem, 'kind' | 'itemId' | 'revision' | 'body'>;

/** Remembers what the cloud holds of a song, from which the next merge starts. Only songs are merged. */
export function recordSongBase(
  { state }: EngineContext,
  localId: string,
  { kind, itemId, revision, body }: AgreedVersion,
): void {
  if (kind === 'song') state.setBase({ kind, localId, itemId, revision, body });
}

/** Settles two edits of a song as one song. False, with nothing changed, when that cannot be done without a loss. */
export async function tryMergeSong(
  ctx: EngineContext,
  row: BodyStateRow,
  item: LibraryPulledItem,
): Promise<boolean> {
  const { kind, localId } = row;
  const agreed = kind === 'song' ? ctx.state.getBase(kind, localId) : null;
  if (agreed?.itemId !== item.itemId || agreed.revision !== row.serverRevision) return false;

  const local = readLocalVersion(ctx, kind, localId);
  const base = fullyRead(agreed.body);
  const theirs = fullyRead(item.body);
  if (!local?.canonical || !base || !theirs) return false;

  // Its id is no edit, and an earlier version may have left it out.
  const { id } = theirs;
  const ours = { ...canonicalForm(kind, local.data), id };
  const merged = mergeSong({ ...base, id }, ours, theirs, { seatName: ctx.getSeatName(), now: new Date() });
  if (!merged) return false;

  const title = typeof merged.title === 'string' ? merged.title : local.title;
  const result = await ctx.stores.of(kind).writeLocal(localId, JSON.stringify(merged), title, () => true);
  if (result.status !== 'written') return false;

  const isInStep = result.contentHash === item.contentHash;
  ctx.state.upsert({
    ...row,
    itemId: item.itemId,
    serverRevision: item.revision,
    teamRevision: item.teamRevision,
    lastSyncedHash: item.contentHash,
    localHash: result.contentHash,
    state: isInStep ? 'synced' : 'dirty',
    conflictOf: item.conflictOf,
    lastError: null,
    updatedAt: Date.now(),
  });
  recordSongBase(ctx, localId, item);
  if (!isInStep) enqueueUpsert(ctx, row);
  ctx.notifier.markChanged(kind);
  return true;
}

/** Null for a body with members of a newer build, which a merge would drop. */
function fullyRead(body: string): SongBody | null {
  const parsed = parseJsonRecord(body);
  try {
    return parsed && canonicalizeLibraryItem('song', parsed).body === serializeCanonical(parsed)
      ? parsed
      : null;
  } catch {
    return null;
  }
}
