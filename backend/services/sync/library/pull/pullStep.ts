import {
  bodyVersionCeilingRose,
  decodeBodyVersions,
  encodeBodyVersions,
} from '../../ledger/bodyVersionSnapshot';
import { BODY_VERSION } from '../body/bodyVersions';
import type { EngineContext } from '../engine/EngineContext';
import { applyManifest, reconcileFullResync } from './applyManifest';
import { syncTeamExtras } from './extras';
import { BODY_VERSIONS_KEY } from './initialMerge';
import { fetchManifest, fetchWholeManifest } from './manifest';
import type { PullCursor } from './PullCursor';

/** `current` when the cloud had nothing new, `partial` when something is still to come. */
type PullOutcome = 'current' | 'applied' | 'partial';

/** Brings down what changed in the cloud since the last pull. */
export async function pullStep(ctx: EngineContext, cursor: PullCursor): Promise<PullOutcome> {
  await readAgainAfterUpgrade(ctx);

  const changes = await fetchManifest(ctx, cursor.revision, cursor.etag);
  if (!changes) return 'partial';
  if (changes === 'unchanged') {
    // A folder edit made here changes nothing in the cloud, so it always meets this answer.
    await ctx.folders?.sync(ctx, 'unchanged');
    return 'current';
  }

  const extrasArrived = await syncTeamExtras(ctx, changes);
  const manifest = changes.fullResyncRequired ? await fetchWholeManifest(ctx) : changes;
  if (!manifest) return 'partial';

  const fullyApplied = changes.fullResyncRequired
    ? await reconcileFullResync(ctx, manifest)
    : await applyManifest(ctx, manifest.items);
  if (!fullyApplied) return 'partial';

  cursor.commit(manifest.teamLibraryRevision, extrasArrived ? manifest.etag : null);
  return 'applied';
}

/**
 * Items of a newer version are left alone while the cursor moves past them. The first build that can read them must
 * therefore look at the whole library once.
 */
async function readAgainAfterUpgrade(ctx: EngineContext): Promise<void> {
  const seen = decodeBodyVersions(ctx.state.getKv(BODY_VERSIONS_KEY));
  if (!bodyVersionCeilingRose(seen, BODY_VERSION)) return;

  const manifest = await fetchWholeManifest(ctx);
  if (manifest && (await reconcileFullResync(ctx, manifest))) {
    ctx.state.setKv(BODY_VERSIONS_KEY, encodeBodyVersions(BODY_VERSION));
  }
}
