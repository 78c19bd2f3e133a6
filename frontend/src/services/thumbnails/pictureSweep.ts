import type { CatalogEntry } from '@shared/presets/library/presetMetadata';
import { isPresetThumbnailStale } from '@shared/thumbnails/staleness';
import { sleep } from '@shared/utils/sleep';
import { isPresentingLive } from '@/services/live/isPresentingLive';
import { usePresetStore } from '@/stores/presets/presetStore';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { createRendererLogger } from '@/utils/logger';
import { mayRecordClips, runClipPass } from './clipPass';
import { captureAndPersistThumbnail } from './presetPictures';

const PAUSE_MS = 100;
const PAUSE_WHILE_LIVE_MS = 2000;

const log = createRendererLogger('PictureSweep');

/** Presets whose look has changed although they were not saved, as when their media was replaced. */
const forcedPictureRetakes = new Set<string>();
/** How many cards are waiting for each preset's picture. */
const visibleStalePresets = new Map<string, number>();

/** What the running sweep has been through, so that a picture that fails does not hold it up for ever. */
const tried = new Set<string>();

let isSweeping = false;
let clipPass: 'idle' | 'running' | 'wanted-again' = 'idle';
let stopAwaitingOutputs: (() => void) | undefined;

/** A picture that is only older than the rules shows the same content, whose backgrounds and clip stay good. */
function wasEditedSincePicture({ modifiedAt = 0, thumbnailUpdatedAt }: CatalogEntry): boolean {
  return typeof thumbnailUpdatedAt === 'number' && modifiedAt > thumbnailUpdatedAt;
}

function nextCandidate(): CatalogEntry | undefined {
  const candidates = usePresetStore
    .getState()
    .catalog.filter((entry) => !tried.has(entry.id))
    .filter((entry) => forcedPictureRetakes.has(entry.id) || isPresetThumbnailStale(entry));

  // The stage monitor's designs have no cards.
  return (
    candidates.find(({ id }) => visibleStalePresets.has(id)) ??
    candidates.find(({ type }) => type !== 'confidence')
  );
}

async function retake(entry: CatalogEntry): Promise<boolean> {
  const wasForced = forcedPictureRetakes.delete(entry.id);
  const isTaken = await captureAndPersistThumbnail(entry.id, undefined, {
    force: wasForced,
    contentChanged: wasForced || wasEditedSincePicture(entry),
    sweepDriven: !visibleStalePresets.has(entry.id),
  });

  if (wasForced && !isTaken) forcedPictureRetakes.add(entry.id);
  return isTaken;
}

/** Answers how many. */
async function retakeStalePictures(): Promise<number> {
  let count = 0;
  isSweeping = true;

  try {
    for (let entry = nextCandidate(); entry; entry = nextCandidate()) {
      tried.add(entry.id);
      if (await retake(entry)) count += 1;
      await sleep(isPresentingLive() ? PAUSE_WHILE_LIVE_MS : PAUSE_MS);
    }
    return count;
  } finally {
    tried.clear();
    isSweeping = false;
  }
}

function sweepWhenOutputsClose(): void {
  stopAwaitingOutputs ??= useUnifiedStore.subscribe(() => {
    if (!mayRecordClips()) return;

    stopAwaitingOutputs?.();
    stopAwaitingOutputs = undefined;
    void runPresetPictureSweep();
  });
}

async function recordMissingClips(): Promise<void> {
  if (clipPass !== 'idle') {
    clipPass = 'wanted-again';
    return;
  }

  clipPass = 'running';
  await runClipPass().catch((error) => log.warn('Clip generation pass failed', error));

  const isWantedAgain = clipPass !== 'running';
  clipPass = 'idle';

  if (!mayRecordClips()) sweepWhenOutputsClose();
  else if (isWantedAgain) await recordMissingClips();
}

/**
 * Retakes the stale pictures one at a time, those on show first, and then records the missing clips. Nothing
 * runs it at start-up: until a card asks for a picture, nobody would see one.
 */
export async function runPresetPictureSweep(): Promise<void> {
  // The catalogue remembered from the last launch holds no dates, and every picture in it would look stale.
  if (isSweeping || !usePresetStore.getState().isInitialized) return;

  const count = await retakeStalePictures();
  await recordMissingClips();
  if (count === 0) return;

  log.debug('Preset pictures retaken', { count });
  if (mayRecordClips()) await usePresetStore.getState().refresh({ preloadCount: 0 });
}

/** Has these presets looked at again, even by a sweep that has already been past them. */
function requestPresetPictureSweep(presetIds: readonly string[]): void {
  for (const presetId of presetIds) tried.delete(presetId);
  void runPresetPictureSweep();
}

/** Puts a preset's picture at the head of the sweep for as long as a card waits for it. */
export function demandPresetPicture(presetId: string): () => void {
  const count = (change: number) => {
    const cards = (visibleStalePresets.get(presetId) ?? 0) + change;
    if (cards > 0) visibleStalePresets.set(presetId, cards);
    else visibleStalePresets.delete(presetId);
  };

  const wakeSweep = () => requestPresetPictureSweep([presetId]);

  count(1);
  wakeSweep();
  // A picture fails while its video has no poster yet.
  const stopWatchingMedia = useUnifiedStore.subscribe((state) => state.media.items, wakeSweep);

  return () => {
    count(-1);
    stopWatchingMedia();
  };
}

export function retakePresetPictures(presetIds: readonly string[]): void {
  for (const presetId of presetIds) forcedPictureRetakes.add(presetId);
  requestPresetPictureSweep(presetIds);
}
