import type { OwedDerivedCopies } from '@shared/bridge/derivedMedia';
import { isSettledNormalizeState } from '@shared/media/manifest';
import { isHiddenFromChurch } from '@shared/media/mediaOrigin';
import { presetAdjustedMediaRefs, presetLibraryMediaIds } from '@shared/store/presetMediaRefs';
import type { CloudCopyState } from '../../sync/mediaSyncHooks';
import type { MediaIndexEntry } from '../mediaIndex/indexRecords';

/** The edited copies that designs show, this computer lacks and the cloud will not bring. */
export function listOwedDerivedCopies(input: {
  presets: readonly unknown[];
  hasLocalItem(id: string): boolean;
  cloudState(recipe: string): CloudCopyState;
}): OwedDerivedCopies {
  const answer: OwedDerivedCopies = { owed: [], waitingForCloudList: false };
  const judged = new Set<string>();

  for (const { editedId: recipe, ...reference } of presetAdjustedMediaRefs(input.presets)) {
    if (judged.has(recipe) || input.hasLocalItem(recipe)) continue;
    judged.add(recipe);

    const state = input.cloudState(recipe);
    if (state === 'unknown') answer.waitingForCloudList = true;
    if (state === 'absent') answer.owed.push({ recipe, ...reference });
  }

  return answer;
}

/** Of the edited copies and of what came with store designs: the media that no list shows, and nobody could delete. */
export function findUnusedHiddenIds(input: {
  rows: readonly MediaIndexEntry[];
  createdBefore: number;
  used: ReadonlySet<string>;
}): string[] {
  const hidden = input.rows.filter(isHiddenFromChurch);
  const used = new Set(input.used);
  // An edit can only be changed again with its original.
  for (const { id, derivedFrom } of hidden) if (derivedFrom && used.has(id)) used.add(derivedFrom.mediaId);

  // The queue would commit into a folder that is gone.
  const isBakeInProgress = (row: MediaIndexEntry) =>
    row.type === 'video' && !isSettledNormalizeState(row.normalizeState);

  return hidden
    .filter((row) => row.addedAt < input.createdBefore && !isBakeInProgress(row))
    .map(({ id }) => id)
    .filter((id) => !used.has(id));
}

export function presetsUsingMedia(
  presets: readonly { id?: unknown }[],
  mediaIds: readonly string[],
): string[] {
  return presets
    .filter((preset) => presetLibraryMediaIds(preset).some((id) => mediaIds.includes(id)))
    .map(({ id }) => id)
    .filter((id) => typeof id === 'string');
}
