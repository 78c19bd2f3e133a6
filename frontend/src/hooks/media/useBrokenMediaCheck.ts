import type { MediaItem } from '@shared/media/mediaItem';
import { useEffect } from 'react';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { createRendererLogger } from '@/utils/logger';

/** A card that only scrolls past asks nothing. */
const CHECK_DELAY_MS = 300;

const log = createRendererLogger('MediaBrowser');

async function checkFile(id: string, relPath: string): Promise<void> {
  const exists = await window.mediaAPI.checkFileExists(relPath);
  const { media } = useUnifiedStore.getState();
  // A video's master is replaced once it has been prepared, which may have happened meanwhile.
  if (typeof exists !== 'boolean' || media.getMediaById(id)?.relPath !== relPath) return;

  if (!exists) log.warn('Broken media detected', { id });
  media.setBroken(id, !exists);
}

/** Flags an item whose master is gone. A card asks as it appears, so a large library costs nothing to open. */
export function useBrokenMediaCheck({ id, relPath }: MediaItem, checkedIds: Set<string>): void {
  useEffect(() => {
    if (checkedIds.has(id)) return;

    const timer = setTimeout(() => {
      checkedIds.add(id);
      checkFile(id, relPath).catch((error: unknown) =>
        log.error('Broken-media check failed for', error, { id }),
      );
    }, CHECK_DELAY_MS);
    return () => clearTimeout(timer);
  }, [id, relPath, checkedIds]);
}
