import type { LibraryManifestItem } from '@cloud/sync/library';
import { mediaManifestItem } from '@cloud/sync/media';
import { type MediaDisplaySettings, validDisplaySettings } from '@shared/media/displaySettings';
import { extForMediaMime, extOf, MEDIA_EXTENSIONS } from '@shared/media/extensions';

/** A photo or video of the church's cloud, as this computer reads it. */
export interface CloudMedia {
  itemId: string;
  /** The id of its folder in every computer's library. */
  localId: string;
  title: string;
  sha256: string;
  byteSize: number;
  /** Without a dot. */
  ext: string;
  isVideo: boolean;
  /** Null while the cloud has none. */
  thumbSha256: string | null;
  proxySha256: string | null;
  /** What the church has set; the rest is left to each computer. */
  display: MediaDisplaySettings;
  derivedFrom: { mediaId: string; recipe: string } | null;
  isDeleted: boolean;
  /** By support, after a copyright complaint. */
  isTakenDown: boolean;
}

/** Null for a row that is no media, or that cannot be understood. Nothing in it can name a path. */
export function toMediaManifestItem(row: LibraryManifestItem): CloudMedia | null {
  const { success, data } = mediaManifestItem.safeParse(row);
  if (!success) return null;

  const { itemId, title, contentHash: sha256, byteSize, deletedAt, removedReason, media } = data;
  const { derivedFrom = null } = media;
  return {
    itemId,
    localId: media.localId ?? derivedFrom?.recipe ?? sha256.slice(0, 16),
    title,
    sha256,
    byteSize,
    ext: extensionOf(media.mime, title),
    isVideo: media.kind === 'video',
    thumbSha256: media.thumbSha256 ?? null,
    proxySha256: media.proxySha256 ?? null,
    display: validDisplaySettings({
      rotation: media.rotation,
      aspectBehavior: media.aspectBehavior,
    }),
    derivedFrom,
    isDeleted: deletedAt !== null,
    isTakenDown: removedReason === 'copyright',
  };
}

function extensionOf(mime: string, title: string): string {
  const known = extForMediaMime(mime) ?? extOf(title);
  return MEDIA_EXTENSIONS.includes(known) ? known : 'bin';
}
