import type { EngineContext } from '../engine/EngineContext';
import { syncLabelsIfChanged } from './labels';
import type { ManifestSnapshot } from './manifest';

/**
 * Labels and folders, which travel beside the items. Their failure holds nothing back; but it must keep the manifest's
 * ETag from being remembered, or no later answer would mention them again.
 */
export async function syncTeamExtras(
  ctx: EngineContext,
  { labelsRevision, foldersRevision }: ManifestSnapshot,
): Promise<boolean> {
  const haveLabelsArrived = await syncLabelsIfChanged(ctx, labelsRevision);
  const areFoldersInStep = (await ctx.folders?.sync(ctx, foldersRevision)) ?? true;
  return haveLabelsArrived && areFoldersInStep;
}
