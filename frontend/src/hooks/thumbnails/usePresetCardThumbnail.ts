import type { CatalogEntry } from '@shared/presets/library/presetMetadata';
import { toLoadableUrl } from '@shared/shell/loadableUrl';
import { getThumbnailProtocolUrl } from '@shared/thumbnails/addresses';
import { isPresetThumbnailStale } from '@shared/thumbnails/staleness';
import { useEffect, useState } from 'react';
import { demandPresetPicture } from '@/services/thumbnails/pictureSweep';
import { presetNeedsClip } from '@/services/thumbnails/presetForCapture';
import { useFailedPictures } from '@/services/thumbnails/presetPictures';
import { usePresetStore } from '@/stores/presets/presetStore';
import { usePresetClipUrl } from './usePresetClipUrl';

/** Keeps the last picture until the next has been decoded, so that a retake never blinks. */
function useDecodedSource(source: string | undefined): string | undefined {
  const [shown, setShown] = useState(source);
  if (shown !== source && !(shown && source)) setShown(source);

  useEffect(() => {
    if (!source || source === shown) return;

    let isWanted = true;
    const show = () => isWanted && setShown(source);
    Object.assign(new Image(), { src: source }).decode().then(show, show);

    return () => {
      isWanted = false;
    };
  }, [source, shown]);

  return shown;
}

/** The picture and the clip of a stored preset, ready for elements. A stale or lost picture is retaken. */
export function usePresetCardThumbnail(entry: CatalogEntry) {
  const { id, thumbnailUpdatedAt: timestamp } = entry;
  const [failedSource, setFailedSource] = useState<string>();

  const source =
    typeof timestamp === 'number' ? toLoadableUrl(getThumbnailProtocolUrl(id, { timestamp })) : undefined;
  const pictureSource = useDecodedSource(source === failedSource ? undefined : source);

  // The grid's batch loader brings the document.
  const preset = usePresetStore((state) => state.presetCache.get(id));
  const clipUrl = usePresetClipUrl(preset && presetNeedsClip(preset) ? id : null);

  const isStale = usePresetStore((state) => state.isInitialized) && isPresetThumbnailStale(entry);
  useEffect(() => (isStale ? demandPresetPicture(id) : undefined), [id, isStale]);

  const hasFailed =
    useFailedPictures((failed) => failed[id] === true) || (failedSource !== undefined && !isStale);

  function handlePictureError(): void {
    // Only once, or a picture that never loads would be retaken without end.
    if (!failedSource) usePresetStore.getState().updateCatalogEntry(id, { thumbnailUpdatedAt: null });
    setFailedSource(pictureSource);
  }

  return { pictureSource, hasFailed, clipSource: clipUrl && toLoadableUrl(clipUrl), handlePictureError };
}
