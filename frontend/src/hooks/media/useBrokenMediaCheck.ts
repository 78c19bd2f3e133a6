import type { MediaItem } from '@shared/media/mediaItem';
import { useEffect } from 'react';
import { checkMediaFile } from '@/services/media/checkMediaFile';
import { createRendererLogger } from '@/utils/logger';

/** A card that only scrolls past asks nothing. */
const CHECK_DELAY_MS = 300;
/** The cards of a service appear with the program, whose start has more urgent questions. */
const SERVICE_CHECK_DELAY_MS = 5000;

const log = createRendererLogger('MediaBrowser');

/**
 * Flags an item whose master is gone. A card asks as it appears, so a large library costs nothing to open. With
 * `checkedIds`, the cards of the library ask once for each item.
 */
export function useBrokenMediaCheck(item: MediaItem | undefined, checkedIds?: Set<string>): void {
  const { id, relPath } = item ?? {};
  const delayMs = checkedIds ? CHECK_DELAY_MS : SERVICE_CHECK_DELAY_MS;

  useEffect(() => {
    if (!id || !relPath || checkedIds?.has(id)) return;

    const timer = setTimeout(() => {
      checkedIds?.add(id);
      checkMediaFile({ id, relPath }).catch((error: unknown) =>
        log.error('Broken-media check failed for', error, { id }),
      );
    }, delayMs);
    return () => clearTimeout(timer);
  }, [id, relPath, checkedIds, delayMs]);
}
