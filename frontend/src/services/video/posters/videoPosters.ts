/*
 * Gives library videos without a thumbnail one that is taken in the page. `startVideoPosters`
 * watches the media items and queues a file for each video that lacks one, and `takePoster`
 * extracts the frame, has the main process save it and puts the saved path in the store.
 */
import { isDerivedVideoMasterPending } from '@shared/media/derivedMedia';
import type { MediaItem } from '@shared/media/mediaItem';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { createRendererLogger } from '@/utils/logger';
import { mediaUrlOf } from '@/utils/playback/mediaPaths';
import { watchMediaItems } from '../watchMediaItems';
import { extractVideoPoster } from './extractVideoPoster';
import { VideoPosterQueue } from './VideoPosterQueue';

const logger = createRendererLogger('VideoPosters');

/** The file to take a poster from, while the item lacks one. An edit's placeholder does not show the edit. */
function posterSourceOf(item: MediaItem | undefined): string | undefined {
  // An item that is no longer in the library arrives as undefined and fails the first test.
  if (item?.type !== 'video' || item.thumbRelPath || item.broken) return undefined;

  return isDerivedVideoMasterPending(item) ? item.proxyRelPath : item.relPath;
}

async function takePoster(id: string, relPath: string): Promise<boolean> {
  const { media } = useUnifiedStore.getState();
  // The item may have gained a thumbnail or vanished while it waited. True then ends the request
  // without a retry.
  if (!posterSourceOf(media.getMediaById(id))) return true;

  const poster = await extractVideoPoster(mediaUrlOf(relPath), {
    onOutcome: (outcome) => logger.debug('Video poster extraction', { id, outcome }),
  });
  if (!poster) {
    logger.throttle(`video-poster-none:${id}`, 60_000, 'warn', 'No usable poster frame found', { id });
    return false;
  }

  const thumbRelPath = await window.mediaAPI.saveVideoThumb(id, poster);
  // Any reply but a path counts as a failure, so the queue tries again later.
  if (typeof thumbRelPath !== 'string') {
    logger.throttle('video-poster-rejected', 60_000, 'warn', 'Backend rejected video poster', { id });
    return false;
  }

  media.applyThumbnailReady(id, thumbRelPath);
  return true;
}

/** The main process cannot decode video, so the page gives each library video its thumbnail. */
export function startVideoPosters(): void {
  const queue = new VideoPosterQueue(takePoster);

  watchMediaItems((items) => {
    for (const item of items) {
      const relPath = posterSourceOf(item);
      // Items may be reported repeatedly; the queue ignores a path it already holds for that id.
      if (relPath) queue.request(item.id, relPath);
    }
  });
}
