import { orThrow } from '@shared/bridge/contract';
import { adjustRecipeId } from '@shared/media/adjust/adjustRecipe';
import { type AdjustValues, normalizeAdjustValues } from '@shared/media/adjust/adjustValues';
import { WEBP_DATA_URL_PREFIX } from '@shared/media/libraryLayout';
import type { MediaItem } from '@shared/media/mediaItem';
import { mediaNormalizeQueue } from '@/services/video/normalizeQueue';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { createRendererLogger } from '@/utils/logger';
import { loadableMediaUrl } from '@/utils/playback/mediaPaths';
import { bakeImageAdjust } from './bakeImageAdjust';

const log = createRendererLogger('AdjustMedia');

interface CopyOptions {
  /** The copy only fills a gap on this computer, and is never uploaded. */
  localOnly?: boolean;
}

interface PhotoCopyOptions extends CopyOptions {
  /** Told the share of the steps that are done: reading, baking and storing. */
  onProgress?(fraction: number): void;
}

interface VideoCopyOptions extends CopyOptions {
  /** The video that is shown now, and goes on playing until the edit is rendered. The original by default. */
  placeholderMediaId?: string;
  /** A WebP data address of a frame with the edit applied, for the copy's thumbnail. */
  poster?: string | null;
}

async function editOf(source: MediaItem, values: AdjustValues, localOnly: boolean | undefined) {
  const adjust = normalizeAdjustValues(values);

  return { sourceMediaId: source.id, recipe: await adjustRecipeId(source.id, adjust), adjust, localOnly };
}

/** Bakes the edit of a library photo and keeps it as a hidden item. The same edit again answers the same item. */
export async function saveEditedPhoto(
  source: MediaItem,
  values: AdjustValues,
  { localOnly, onProgress }: PhotoCopyOptions = {},
): Promise<MediaItem> {
  const edit = await editOf(source, values, localOnly);

  const original = await fetch(loadableMediaUrl(source.relPath));
  if (!original.ok) throw new Error('Could not read the original');
  onProgress?.(1 / 3);

  const { blob } = await bakeImageAdjust(await original.blob(), edit.adjust);
  onProgress?.(2 / 3);

  const copy = await orThrow(window.mediaAPI.createDerivedPhoto({ ...edit, bytes: await blob.bytes() }));

  useUnifiedStore.getState().media.addMedia(copy);
  return copy;
}

/** Starts the hidden copy of a library video. The normalise queue renders the edit into it. */
export async function saveEditedVideo(
  source: MediaItem,
  values: AdjustValues,
  { localOnly, poster, placeholderMediaId = source.id }: VideoCopyOptions = {},
): Promise<MediaItem> {
  const edit = await editOf(source, values, localOnly);
  const copy = await orThrow(window.mediaAPI.createDerivedVideo({ ...edit, placeholderMediaId }));

  if (poster?.startsWith(WEBP_DATA_URL_PREFIX)) {
    const thumbRelPath = await window.mediaAPI
      .saveVideoThumb(copy.id, poster)
      .catch((error) => log.warn('Edited video poster could not be saved; keeping the edit', error));
    if (typeof thumbRelPath === 'string') copy.thumbRelPath = thumbRelPath;
  }

  useUnifiedStore.getState().media.addMedia(copy);
  mediaNormalizeQueue.kick();
  return copy;
}
