import { createLogger } from '@backend/utils/logger';
import { encodeBodyVersions } from '../../ledger/bodyVersionSnapshot';
import { BODY_VERSION } from '../body/bodyVersions';
import type { EngineContext } from '../engine/EngineContext';
import { reviewLibrary } from '../engine/localChanges';
import { drainOutbox } from '../push/drainOutbox';
import { applyManifest } from './applyManifest';
import { syncTeamExtras } from './extras';
import { fetchWholeManifest } from './manifest';
import { nameDesignsForAll } from './nameDesigns';
import type { PullCursor } from './PullCursor';
import { bindIdenticalItems } from './recogniseItems';

const logger = createLogger('librarySyncMerge');

export const MERGE_DONE_KEY = 'initialMergeDone';
export const BODY_VERSIONS_KEY = 'libraryBodyVersionsSeen';

export function isMerged({ state }: EngineContext): boolean {
  return state.getKv(MERGE_DONE_KEY) === 'true';
}

/**
 * Binds this computer's library to the church's, at the first start, for a new church and after a lost ledger. What is
 * here goes up first, so that the cloud can say which items it has already; only then does the rest come down. Pulling
 * earlier would store those a second time, so a merge that was cut short is taken up again before anything else. A
 * library that support has paused takes nothing for days, and comes down all the same.
 */
export async function runInitialMerge(
  ctx: EngineContext,
  cursor: PullCursor,
): Promise<'applied' | 'partial' | 'unfinished'> {
  const manifest = await fetchWholeManifest(ctx);
  if (!manifest) return 'unfinished';

  const extrasArrived = await syncTeamExtras(ctx, manifest);

  await reviewLibrary(ctx, { contents: true });
  await bindIdenticalItems(ctx, manifest.items);
  // Also what an earlier try left waiting: until it has gone up, the cloud can't say that it has it already.
  ctx.outbox.makeDue();
  const summary = await drainOutbox(ctx);
  if (summary.transportFailed && !summary.isPaused) return 'unfinished';

  const fullyApplied = await applyManifest(ctx, manifest.items);
  await nameDesignsForAll(ctx);
  await drainOutbox(ctx);
  if (fullyApplied) cursor.commit(manifest.teamLibraryRevision, extrasArrived ? manifest.etag : null);

  ctx.state.setKv(MERGE_DONE_KEY, 'true');
  ctx.state.setKv(BODY_VERSIONS_KEY, encodeBodyVersions(BODY_VERSION));
  logger.info('Initial library merge complete', {
    uploaded: summary.ok + summary.noop,
    remote: manifest.items.length,
    fullyApplied,
    conflicts: ctx.notifier.conflictCount,
  });
  return fullyApplied ? 'applied' : 'partial';
}
