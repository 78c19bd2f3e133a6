import { isFailure } from '@shared/bridge/contract';
import { isPackagePath } from '@shared/media/extensions';
import type { MediaItem } from '@shared/media/mediaItem';
import { hasUnplayableSound } from '@shared/media/soundFormats';
import { mediaNormalizeQueue } from '@/services/video/normalizeQueue';
import { probeVideoPlayability } from '@/services/video/probe/probeVideoPlayability';
import { notify, notifyWarning } from '@/stores/notifications/notify';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { createRendererLogger } from '@/utils/logger';
import { importMediaPackage } from './mediaPackages';
import { recordVideoProbe } from './recordVideoProbe';

const log = createRendererLogger('MediaImport');

const LONG_COPY_MS = 1000;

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
  const item = await showCopying(path, window.mediaAPI.importMedia(path));
  if (isFailure(item)) {
    onRefused(item.error || "This file couldn't be imported.");
    return undefined;
  }

  const known = media().getMediaById(item.id);
  if (known && !known.broken) {
    // This week's slides hold some of last week's, which stand beside the others until the next start.
    media().updateMedia(known.id, { addedAt: Date.now() });
    onKnown?.(known);
    return known;
  }

  if (!known && (await isUnplayable(item))) {
    // Only what this very import brought may go for good.
    if (item.addedAt >= startedAt) await window.mediaAPI.deleteMedia(item.id);
    notifyWarning(
      'This video format cannot play in Orvane',
      `Export "${item.name}" as an MP4 with H.264, and import that. If it plays nowhere, copy or download it again.`,
    );
    return undefined;
  }

  media().addMedia(item);
  if (item.type === 'video') await recordVideoProbe(item);
  warnOfSilence(item);

  log.info('Media imported', { id: item.id, type: item.type });
  return item;
}

/** The library has a copy of its own only at the end, and until then needs the stick or disk that the file is on. */
async function showCopying<Value>(path: string, copying: Promise<Value>): Promise<Value> {
  let toastId = '';
  const timer = setTimeout(() => {
    toastId = notify.loading(`Copying "${path.split(/[\\/]/).at(-1)}"…`, {
      description: 'Leave the stick in until this is done.',
      critical: true,
    });
  }, LONG_COPY_MS);

  try {
    return await copying;
  } finally {
    clearTimeout(timer);
    if (toastId) notify.dismiss(toastId);
  }
}

function warnOfSilence({ id, name }: MediaItem): void {
  if (hasUnplayableSound(media().getMediaById(id) ?? {}))
    notifyWarning(
      `"${name}" will play without sound`,
      'Its sound format, such as AC-3 or DTS, is not supported. Save the video with AAC sound and import it again.',
    );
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
