import type { MediaItem } from '@shared/media/mediaItem';
import { useEffect } from 'react';
import { checkMediaFile } from '@/services/media/checkMediaFile';
import { createRendererLogger } from '@/utils/logger';

/** A card that only scrolls past asks nothing. */
const CHECK_DELAY_MS = 300;

const log = createRendererLogger('MediaBrowser');

/**
 * Flags an item whose master is gone. A card asks as it appears, so a large library costs nothing to open. With
 * `checkedIds`, the cards of one list ask once for each item.
 */
export function useBrokenMediaCheck(item: MediaItem | undefined, checkedIds?: Set<string>): void {
  const { id, relPath } = item ?? {};

  useEffect(() => {
    if (!id || !relPath || checkedIds?.has(id)) return;

    const timer = setTimeout(() => {
      checkedIds?.add(id);
      checkMediaFile({ id, relPath }).catch((error: unknown) =>
        log.error('Broken-media check failed for', error, { id }),
      );
    }, CHECK_DELAY_MS);
    return () => clearTimeout(timer);
  }, [id, relPath, checkedIds]);
}
