import { mediaIdFromLibraryRelPath } from '@shared/media/mediaIdFromLibraryRelPath';
import { unifiedMediaCache } from '@/services/playback/cache/unifiedMediaCache';
import { surfaceOfKey } from '@/utils/playback/videoSurface';
import { measureArrivedVideos } from './measureArrivedVideos';
import { startNormalizeQueue } from './normalizeQueue';
import { startVideoPosters } from './posters/videoPosters';

/** The previews load the new file. An output keeps the one it is playing. */
function dropPreviewCopies(mediaId: string): void {
  unifiedMediaCache.clearByPredicate(
    (key) => mediaIdFromLibraryRelPath(key) === mediaId && surfaceOfKey(key).kind === 'preview',
  );
}

/** A copy that was loaded ahead would read on in the new file with the index of the old one. */
function dropAllCopies(mediaId: string): void {
  unifiedMediaCache.clearByPredicate((key) => mediaIdFromLibraryRelPath(key) === mediaId, true);
}

/** The background work on the library's videos, for the life of the page. */
export function startVideoProcessing(): void {
  measureArrivedVideos();
  window.mediaAPI.onProxyReady(({ mediaId }) => dropPreviewCopies(mediaId));
  window.mediaAPI.onNormalized(({ mediaId, masterReplaced }) => masterReplaced && dropAllCopies(mediaId));

  startVideoPosters();
  startNormalizeQueue();
}
