import { isDerivedVideoMasterPending } from '@shared/media/derivedMedia';
import { CURRENT_THUMB_FILENAME, libraryRelPath } from '@shared/media/libraryLayout';
import { mediaIdFromLibraryRelPath } from '@shared/media/mediaIdFromLibraryRelPath';
import type { MediaItem } from '@shared/media/mediaItem';
import type { MediaFit, PresetNode } from '@shared/presets/node';
import { slidesUsingMediaPath } from '@shared/timeline/queries';
import { getMediaItemAspect, getMediaItemRotation } from '@/stores/media/mediaItems';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { mediaUrlOf, normalizeMediaPath } from '@/utils/playback/mediaPaths';
import { mediaPathOfKey, type VideoSurface } from '@/utils/playback/videoSurface';

type Source = string | null | undefined;

export function libraryItemOf(source: Source): MediaItem | undefined {
  const id = mediaIdFromLibraryRelPath(source);
  return id === undefined ? undefined : useUnifiedStore.getState().media.getMediaById(id);
}

/** The path of a source in the library, or null for a source from elsewhere. */
export function libraryKeyOf(source: Source): string | null {
  return source && mediaIdFromLibraryRelPath(source) ? normalizeMediaPath(source) : null;
}

/** What all copies and renditions of one video share: the path of its master. */
export function mediaKeyOf(cacheKey: string): string {
  const path = normalizeMediaPath(mediaPathOfKey(cacheKey));
  return libraryItemOf(path)?.relPath ?? path;
}

/**
 * The file that a surface plays. Previews take the proxy unless they ask for more, and outputs the master
 * unless they ask for less. The master is looked up because converting a video renames it.
 */
export function mediaAddressForSurface(source: string, surface: VideoSurface = { kind: 'preview' }): string {
  const item = libraryItemOf(source);
  if (item?.type !== 'video') return libraryKeyOf(source) ?? source;

  const rendition = surface.rendition ?? (surface.kind === 'preview' ? 'proxy' : 'full');
  const wantsProxy = rendition === 'proxy' || isDerivedVideoMasterPending(item);
  return (wantsProxy && item.proxyRelPath) || item.relPath;
}

/** The file to load in place of one that is gone since its video was converted. Any other comes back as it is. */
export function presentFileOf(relPath: string): string {
  const item = libraryItemOf(relPath);
  const isGone = item?.type === 'video' && relPath !== item.relPath && relPath !== item.proxyRelPath;
  return isGone ? item.relPath : relPath;
}

export function mediaDisplaySettingsOf(source: Source): { rotation?: number; fit?: MediaFit } {
  const { items } = useUnifiedStore.getState().media;
  return { rotation: getMediaItemRotation(items, source), fit: getMediaItemAspect(items, source) };
}

/** A transparent video gets neither a black backing nor a poster beneath it. */
export function isTransparentVideo(source: Source): boolean {
  return libraryItemOf(source)?.alpha === true;
}

export function videoPosterUrlOf({
  poster,
  videoSrc,
}: Pick<PresetNode, 'poster' | 'videoSrc'>): string | null {
  const item = libraryItemOf(videoSrc);
  if (item?.thumbRelPath) return mediaUrlOf(item.thumbRelPath);
  if (poster) return mediaUrlOf(poster);

  // A page that has not listed the library still knows where a thumbnail would lie.
  const id = mediaIdFromLibraryRelPath(videoSrc);
  const isListed = useUnifiedStore.getState().media.itemsLoaded;
  return id && !isListed ? mediaUrlOf(libraryRelPath(id, CURRENT_THUMB_FILENAME)) : null;
}

/** What the operator calls a source. Every library file is stored under the same name, so that tells nothing. */
export function mediaNameOf(source: string): string {
  if (/^(data|blob):/.test(source)) return 'Embedded picture';
  return libraryItemOf(source)?.name ?? slideTitleOf(source) ?? source.split('/').at(-1) ?? source;
}

/** The service also names a file that has never reached this computer. */
function slideTitleOf(source: string): string | undefined {
  const { slides } = useUnifiedStore.getState().timeline;
  const [id = ''] = slidesUsingMediaPath(source, slides);
  return slides.get(id)?.title;
}
