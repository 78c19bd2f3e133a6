import type { MediaItem } from '@shared/media/mediaItem';
import { useEffect } from 'react';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { createRendererLogger } from '@/utils/logger';

const log = createRendererLogger('MediaBrowser');

/** Flags an item whose master is gone. A card asks as it appears, so a large library costs nothing to open. */
export function useBrokenMediaCheck({ id, relPath }: MediaItem, checkedIds: Set<string>): void {
  useEffect(() => {
    if (checkedIds.has(id)) return;
    checkedIds.add(id);

    window.mediaAPI.checkFileExists(relPath).then(
      (exists) => {
        const { media } = useUnifiedStore.getState();
        // A video's master is replaced once it has been prepared, which may have happened meanwhile.
        if (exists !== false || media.getMediaById(id)?.relPath !== relPath) return;

        log.warn('Broken media detected', { id });
        media.updateMedia(id, { broken: true });
      },
      (error: unknown) => log.error('Broken-media check failed for', error, { id }),
    );
  }, [id, relPath, checkedIds]);
}
