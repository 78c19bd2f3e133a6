/*
 * Bakes adjust values into a new copy of a library photo or video and returns the changes that
 * make a node show it, leaving the node itself to the caller. A photo takes one save. A video
 * first gets its poster baked, and the copy is then saved with that poster.
 */
import type { AdjustValues } from '@shared/media/adjust/adjustValues';
import type { PresetNode } from '@shared/presets/node';
import { bakeImageAdjust } from '@/services/adjust/bakeImageAdjust';
import { saveEditedPhoto, saveEditedVideo } from '@/services/adjust/editedCopies';
import { libraryItemOf } from '@/stores/playback/renditions';
import { blobToDataUrl } from '@/utils/blobToDataUrl';
import type { NodeChanges } from '@/utils/editor/document/links';
import { createRendererLogger } from '@/utils/logger';
import { mediaUrlOf } from '@/utils/playback/mediaPaths';
import { fetchOriginalBlob } from './originalMedia';

const log = createRendererLogger('AdjustMedia');

/** The video that goes on playing until the new copy is rendered: the one shown now, while the library has it. */
function adjustPlaceholderMediaId(node: PresetNode, sourceMediaId: string): string {
  const shown = libraryItemOf(node.videoSrc);
  return shown && !shown.broken ? shown.id : sourceMediaId;
}

/**
 * A failed bake is only logged: the undefined answer lets the video be saved all the same, and the
 * node then keeps the poster it had.
 */
async function bakePoster(poster: string | undefined, values: AdjustValues): Promise<string | undefined> {
  if (!poster) return undefined;

  try {
    const { blob } = await bakeImageAdjust(await fetchOriginalBlob(poster), values, { format: 'webp' });
    return await blobToDataUrl(blob);
  } catch (error) {
    log.warn('Adjust poster bake failed', error);
    return undefined;
  }
}

/** Stores an edited copy in the library, and answers the changes that point the node at it. */
export async function saveAdjustedMedia(
  node: PresetNode,
  originalSrc: string,
  values: AdjustValues,
  onProgress: (fraction: number) => void,
): Promise<NodeChanges> {
  const original = libraryItemOf(originalSrc);
  if (!original) throw new Error('The original is not a library file');

  if (node.type !== 'video') {
    const copy = await saveEditedPhoto(original, values, { onProgress });
    return { src: mediaUrlOf(copy.relPath), adjust: { src: originalSrc, ...values } };
  }

  // After an earlier adjustment `node.poster` may already hold baked values, so the untouched
  // poster comes from `adjust`; otherwise the values would be applied twice.
  const originalPoster = node.adjust ? node.adjust.poster : node.poster;
  const poster = await bakePoster(originalPoster, values);
  // The poster counts as half; `saveEditedVideo` is given no callback, so nothing later is
  // reported from here.
  onProgress(1 / 2);

  const placeholderMediaId = adjustPlaceholderMediaId(node, original.id);
  const copy = await saveEditedVideo(original, values, { poster, placeholderMediaId });

  return {
    videoSrc: copy.relPath,
    poster: poster ?? node.poster,
    adjust: { src: originalSrc, poster: originalPoster, ...values },
  };
}
