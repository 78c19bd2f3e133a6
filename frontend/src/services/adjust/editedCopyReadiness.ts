/*
 * Watches the media items and, when edited copies turn from not showable to showable, has the
 * pictures of the presets using them taken again. Every update is compared with the ready ids of
 * the update before, so an item counts only at the moment it changes.
 */
import { orThrow } from '@shared/bridge/contract';
import { MAX_PRESET_USAGE_IDS } from '@shared/bridge/derivedMedia';
import { isDerivedVideoMasterPending } from '@shared/media/derivedMedia';
import type { MediaItem } from '@shared/media/mediaItem';
import { chunk } from '@shared/utils/collections/chunk';
import { retakePresetPictures } from '@/services/thumbnails/pictureSweep';
import { watchMediaItems } from '@/services/video/watchMediaItems';
import { createRendererLogger } from '@/utils/logger';

const logger = createRendererLogger('EditedCopies');

function showsItsEdit(item: MediaItem): boolean {
  if (!item.derivedFrom || item.broken) return false;

  // A video whose master is still pending counts as ready once it has a proxy path.
  return !isDerivedVideoMasterPending(item) || item.proxyRelPath !== undefined;
}

async function retakePicturesShowing(mediaIds: string[]): Promise<void> {
  try {
    retakePresetPictures(await orThrow(window.mediaAPI.listPresetsUsingMedia(mediaIds)));
  } catch {
    const details = { count: mediaIds.length };
    logger.throttle(
      'derived-thumb-repair-failed',
      60_000,
      'warn',
      'Could not find the presets using an edited copy',
      details,
    );
  }
}

/** A design's picture that was taken before its edited copy was ready shows the wrong colours, so it is taken again. */
export function watchEditedCopyReadiness(): () => void {
  let known: Set<string> | undefined;

  return watchMediaItems((items) => {
    const ready = new Set(items.filter(showsItsEdit).map(({ id }) => id));
    // The first update only sets the baseline. After that, known {a} and ready {a, b} give just b.
    const becameReady = known ? [...ready.difference(known)] : [];
    known = ready;

    for (const mediaIds of chunk(becameReady, MAX_PRESET_USAGE_IDS)) void retakePicturesShowing(mediaIds);
  });
}
