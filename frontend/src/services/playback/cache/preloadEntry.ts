/*
 * Turns a frame layer or slide into the description that the preloaders hand to the cache, or into
 * null when there is nothing to preload. The path is settled first, because both the kind of media
 * and the address are derived from it.
 */
import { extOf, PHOTO_EXTENSIONS, VIDEO_EXTENSIONS } from '@shared/media/extensions';
import { mediaIdFromLibraryRelPath } from '@shared/media/mediaIdFromLibraryRelPath';
import { mediaUrlOf, normalizeMediaPath } from '@/utils/playback/mediaPaths';
import { type MediaKind, TIMELINE_GROUP } from './cacheEntry';

export interface PreloadEntry {
  relPath: string;
  type: MediaKind;
  priority: number;
  groupId: string | null;
  isBackground: boolean;
  url: string;
  muted: boolean;
}

/** A frame layer, or a slide of the same shape. */
export interface PreloadItem {
  type?: string;
  relPath?: string;
  src?: string;
  mediaType?: string;
}

/**
 * A Windows path such as C:\a.png does not match, so a layer with only that as its source has no
 * path.
 */
const LOADABLE_SOURCE = /^(?:(?:file|https?|media):\/\/|\/|media\/)/;

const KIND_BY_NAME = new Map<string | undefined, MediaKind>([
  ['video', 'video'],
  ['image', 'image'],
  ['photo', 'image'],
  ['media', 'image'],
]);

export function mediaKindOfPath(path: string): MediaKind | undefined {
  const extension = extOf(path);

  if (VIDEO_EXTENSIONS.includes(extension) || extension === 'avi') return 'video';
  return PHOTO_EXTENSIONS.includes(extension) || extension === 'svg' ? 'image' : undefined;
}

function pathOf({ relPath, src = '' }: PreloadItem): string {
  return relPath || (LOADABLE_SOURCE.test(src) || mediaIdFromLibraryRelPath(src) ? src : '');
}

/** What to load for a layer, or null when it has no media to preload. */
export function toPreloadEntry(
  item: PreloadItem,
  groupId: string | null | undefined,
  priority: number,
): PreloadEntry | null {
  const path = pathOf(item);
  const layerType = item.type?.toLowerCase();
  const kindOfFile = mediaKindOfPath(path);
  // The extension goes before the layer type, so a MEDIA layer with an mp4 is a video, while
  // media/photo, which has no extension, falls back to image.
  const type = KIND_BY_NAME.get(item.mediaType) ?? kindOfFile ?? KIND_BY_NAME.get(layerType);

  // An image layer that holds a video loads it by itself.
  if (!path || !type || (layerType === 'image' && kindOfFile === 'video')) return null;

  // The timeline's group does not count, so its videos keep their sound.
  const isBackground = Boolean(groupId) && groupId !== TIMELINE_GROUP;
  return {
    relPath: normalizeMediaPath(path),
    type,
    priority,
    groupId: groupId ?? null,
    isBackground,
    url: mediaUrlOf(path),
    muted: isBackground,
  };
}
