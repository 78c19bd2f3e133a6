import { mediaIdFromLibraryRelPath } from '@shared/media/mediaIdFromLibraryRelPath';
import { unifiedMediaCache } from '@/services/playback/cache/unifiedMediaCache';
import { surfaceOfKey } from '@/services/playback/videoSurface';
import { startNormalizeQueue } from './normalizeQueue';
import { startVideoPosters } from './posters/videoPosters';

/** The previews load the new file. An output keeps the one it is playing. */
function dropPreviewCopies(mediaId: string): void {
  unifiedMediaCache.clearByPredicate(
    (key) => mediaIdFromLibraryRelPath(key) === mediaId && surfaceOfKey(key).kind === 'preview',
  );
}

/** The background work on the library's videos, for the life of the page. */
export function startVideoProcessing(): void {
  window.mediaAPI.onProxyReady(({ mediaId }) => dropPreviewCopies(mediaId));
  window.mediaAPI.onNormalized(({ mediaId, masterReplaced }) => masterReplaced && dropPreviewCopies(mediaId));

  startVideoPosters();
  startNormalizeQueue();
}
