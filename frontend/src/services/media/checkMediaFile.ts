import type { MediaItem } from '@shared/media/mediaItem';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { createRendererLogger } from '@/utils/logger';

const log = createRendererLogger('MediaBrowser');

/** Flags an item whose master is gone, and takes the flag off one whose master is back. */
export async function checkMediaFile({ id, relPath }: Pick<MediaItem, 'id' | 'relPath'>): Promise<void> {
  const exists = await window.mediaAPI.checkFileExists(relPath);
  const { media } = useUnifiedStore.getState();
  // A video's master is replaced once it has been prepared, which may have happened meanwhile.
  if (typeof exists !== 'boolean' || media.getMediaById(id)?.relPath !== relPath) return;

  if (!exists) log.warn('Broken media detected', { id });
  media.setBroken(id, !exists);
}
