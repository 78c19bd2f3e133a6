import { isFailure } from '@shared/bridge/contract';
import { isPackagePath } from '@shared/media/extensions';
import type { MediaItem } from '@shared/media/mediaItem';
import { mediaNormalizeQueue } from '@/services/video/normalizeQueue';
import { probeVideoPlayability } from '@/services/video/probe/probeVideoPlayability';
import { notifyWarning } from '@/stores/notifications/notify';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { createRendererLogger } from '@/utils/logger';
import { importMediaPackage } from './mediaPackages';
import { recordVideoProbe } from './recordVideoProbe';

const log = createRendererLogger('MediaImport');

const media = () => useUnifiedStore.getState().media;

interface ImportOptions {
  /** Takes the place of the warning about a refused file. */
  onRefused?(message: string): void;
  /** The library has had this very file all along. */
  onKnown?(item: MediaItem): void;
}

/** Answers the new item, or the one that the library already had for these bytes; nothing when it is refused. */
export async function importSingleMedia(
  path: string,
  { onRefused = notifyWarning, onKnown }: ImportOptions = {},
): Promise<MediaItem | undefined> {
  if (!media().itemsLoaded) await media().loadFromDisk();
  if (isPackagePath(path)) return importMediaPackage(path, onRefused);

  return mediaNormalizeQueue.holdDuring(() => importMediaFile(path, onRefused, onKnown));
}

async function importMediaFile(
  path: string,
  onRefused: (message: string) => void,
  onKnown?: (item: MediaItem) => void,
): Promise<MediaItem | undefined> {
  const startedAt = Date.now();
  const item = await window.mediaAPI.importMedia(path);
  if (isFailure(item)) {
    onRefused(item.error || "This file couldn't be imported.");
    return undefined;
  }

  const known = media().getMediaById(item.id);
  if (known && !known.broken) {
    onKnown?.(known);
    return known;
  }

  if (!known && (await isUnplayable(item))) {
    // Only what this very import brought may go for good.
    if (item.addedAt >= startedAt) await window.mediaAPI.deleteMedia(item.id);
    notifyWarning('This video format cannot play in Orvane');
    return undefined;
  }

  media().addMedia(item);
  if (item.type === 'video') await recordVideoProbe(item);

  log.info('Media imported', { id: item.id, type: item.type });
  return item;
}

/** A refusal deletes the file, so a probe that fails refuses nothing. */
async function isUnplayable({ id, relPath }: MediaItem): Promise<boolean> {
  try {
    return (await probeVideoPlayability(relPath)).refused;
  } catch {
    log.warn('Video playability probe threw; keeping the item', { id });
    return false;
  }
}
