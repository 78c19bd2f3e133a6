import { z } from 'zod';
import type { MediaDisplaySettings } from '../media/displaySettings';
import { MEDIA_URL_PREFIX } from '../media/libraryLayout';
import type { MediaItem } from '../media/mediaItem';
import { type Failure, invoke, push, recordOf } from './contract';
import { derivedMediaChannels } from './derivedMedia';
import { bindMediaFolderChannels } from './mediaFolders';
import { mediaNormalizeChannels } from './mediaNormalize';
import { mediaPackageChannels } from './mediaPackages';
import { bindChannels, type Messaging } from './wiring/bindChannels';

export interface DisplaySettingsUpdate extends MediaDisplaySettings {
  /** A promotion of settings kept by an older version only fills what the cloud has not set. */
  source?: 'user' | 'legacy-promotion';
}

export interface MediaCacheStats {
  itemCount: number;
  currentSize: number;
  maxSize: number;
  currentSizeMB: string;
  maxSizeMB: string;
}

export interface MediaThumbReady {
  mediaId: string;
  thumbRelPath: string;
}

export interface MediaMetaChange extends MediaDisplaySettings {
  mediaId: string;
  name?: string;
}

/** From the data folder, such as `media-library/<id>/original.mp4`. */
const relPath = z.string();
const mediaId = z.string();
const absolutePath = z.string();

export const mediaLibraryChannels = {
  listMedia: invoke('media:list').returns<MediaItem[] | Failure>(),
  /** The choice may hold packages, which must not go to `importMedia`. */
  openFileDialog: invoke('media:open').returns<{ canceled: boolean; filePaths: string[] } | Failure>(),
  importMedia: invoke('media:import', absolutePath).returns<MediaItem | Failure>(),
  revealInFolder: invoke('media:reveal', relPath).returns(),
  /** Answers the file's bytes, from which the page makes the address. */
  createBlobUrl: invoke('media:getBlobData', relPath).returns<Uint8Array<ArrayBuffer> | null | Failure>(),
  preloadChunk: invoke('media:preloadChunk', relPath, z.int().positive().optional()).returns<
    boolean | Failure
  >(),
  getCacheStats: invoke('media:getCacheStats').returns<MediaCacheStats | Failure>(),
  /** The file as a WebP data URL. */
  getThumbUrl: invoke('media:getThumbUrl', relPath).returns<string | null | Failure>(),
  checkFileExists: invoke('media:checkFileExists', relPath).returns<boolean | Failure>(),
  /** True for the first caller after a launch that carried the library to a new layout. */
  consumeLibraryResetNotice: invoke('media:consumeLibraryResetNotice').returns<boolean | Failure>(),
  /** The absolute path at which a moved file was found. */
  searchForFile: invoke('media:searchForFile', relPath).returns<string | null | Failure>(),
  /** For good, without Recently Deleted: only for an item whose file is gone or cannot play. */
  deleteMedia: invoke('media:deleteMedia', mediaId).returns<boolean | Failure>(),
  updateMediaDisplaySettings: invoke(
    'media:updateDisplaySettings',
    mediaId,
    recordOf<DisplaySettingsUpdate>(),
  ).returns<boolean | Failure>(),
  /** Takes a WebP data URL and answers the thumbnail's path. */
  saveVideoThumb: invoke('media:saveVideoThumb', mediaId, z.string()).returns<string | null | Failure>(),
  /** A photo or video of the church's has come from the cloud. */
  onMediaArrived: push<MediaItem>('media:arrived'),
  onThumbnailReady: push<MediaThumbReady>('media:thumb-ready'),
  /** A change made on another computer has reached this one. */
  onMetaChanged: push<MediaMetaChange>('media:meta-changed'),
};

export interface SamplePhoto {
  file: string;
  mediaId: string;
  relPath: string;
  mediaType: 'photo';
  thumbRelPath?: string;
}

export interface SampleIngestReply {
  success: boolean;
  items: SamplePhoto[];
  error?: string;
}

export const sampleServiceChannels = {
  ingest: invoke('sample-service:ingest').returns<SampleIngestReply>(),
};

export function createMediaApi(messaging: Messaging) {
  const library = bindChannels(messaging, mediaLibraryChannels);

  return {
    ...library,
    ...bindMediaFolderChannels(messaging),
    ...bindChannels(messaging, mediaNormalizeChannels),
    ...bindChannels(messaging, derivedMediaChannels),
    ...bindChannels(messaging, mediaPackageChannels),
    importVideoFile: library.importMedia,
    getStreamUrl: (path: string | null | undefined) => (path ? `${MEDIA_URL_PREFIX}${path}` : null),
    resolveAppUrl: (path: string) => `app://media/${path}`,
  };
}
