import { isSettledNormalizeState } from '@shared/media/manifest';
import { isAppSuppliedOrigin } from '@shared/media/mediaOrigin';
import { notifyMediaImported } from '../sync/mediaSyncHooks';
import type { MediaIndexEntry } from './mediaIndex/indexRecords';

/** Offers a video to media sync, unless its master is about to be replaced by a normalised one. */
export function maybeNotifyImported(video: Pick<MediaIndexEntry, 'id' | 'normalizeState' | 'origin'>): void {
  if (!isAppSuppliedOrigin(video.origin) && isSettledNormalizeState(video.normalizeState)) {
    notifyMediaImported(video.id);
  }
}
