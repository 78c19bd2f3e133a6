import { isSettledNormalizeState } from '@shared/media/manifest';
import type { MediaItem } from '@shared/media/mediaItem';
import { isAppSuppliedOrigin } from '@shared/media/mediaOrigin';
import { notifyMediaImported } from '../sync/mediaSyncHooks';

/** Offers a new item to media sync, unless it is a video whose master may yet be replaced by a normalised one. */
export function maybeNotifyImported({ id, type, origin, normalizeState }: MediaItem): void {
  if (type === 'photo' || (!isAppSuppliedOrigin(origin) && isSettledNormalizeState(normalizeState))) {
    notifyMediaImported(id);
  }
}
