/*
 * Combines what was read from an item's folder with two facts from the disk: the size and time of
 * the master, and whether the thumbnail is valid. Paths are stored relative to the library. A
 * master that has vanished makes the whole call fail, so no entry is made for it.
 */
import { stat } from 'node:fs/promises';
import { toDerivedMediaRef } from '@shared/media/derivedMedia';
import { CURRENT_THUMB_FILENAME, libraryRelPath } from '@shared/media/libraryLayout';
import { readVideoAlpha } from '@shared/media/videoAlphaFlag';
import type { MediaIndexEntry } from '../mediaIndex/indexRecords';
import { isValidThumbFile } from '../thumbnails/thumbFiles';
import type { MediaItemInfo } from './mediaItemInfo';

/**
 * Keys are left out, not set to undefined, when there is no video record or no proxy. `audioCodec`
 * has three states: a codec name, an empty string when the video codec is known but no audio codec
 * is, and null while the video codec itself is unknown.
 */
function videoFieldsOf({ id, video, manifest }: MediaItemInfo): Partial<MediaIndexEntry> {
  const proxy = manifest?.parts.proxy720;

  return {
    ...(video && {
      videoWidth: video.width,
      videoHeight: video.height,
      videoFps: video.fps,
      videoCodec: video.codec,
      audioCodec: video.codec ? (video.audioCodec ?? '') : null,
      durationMs: video.durationMs,
      normalizeState: video.normalize.state,
      alpha: readVideoAlpha(video),
    }),
    ...(proxy && { proxyRelPath: libraryRelPath(id, proxy.file) }),
  };
}

/**
 * An item of the library as the index stores it; `mediaIndexRowToItem` makes the page's record of that.
 * Without a known `addedAt`, the master's modification time stands in.
 */
export async function indexEntryOf(info: MediaItemInfo, addedAt?: number): Promise<MediaIndexEntry> {
  const master = await stat(info.originalPath);
  const hasThumb = isValidThumbFile(info.thumbPath);

  return {
    id: info.id,
    type: info.type,
    name: info.name,
    ext: info.ext,
    relPath: libraryRelPath(info.id, info.originalFile),
    thumbRelPath: hasThumb ? libraryRelPath(info.id, CURRENT_THUMB_FILENAME) : null,
    bytes: master.size,
    addedAt: addedAt ?? Math.round(master.mtimeMs),
    rotation: info.rotation ?? null,
    aspectBehavior: info.aspectBehavior ?? null,
    broken: false,
    origin: info.origin,
    derivedFrom: info.derivedFrom && toDerivedMediaRef(info.derivedFrom),
    ...videoFieldsOf(info),
  };
}
