/*
 * Brings media packages into the library and writes library items out as packages, leaving the
 * file work to window.mediaAPI. An import, whether asked for directly or started by the operating
 * system, goes through one path: the bridge answers with a status, a new item enters the unified
 * store, and a video is then probed. Failures end as a log entry and a notification or the
 * caller's callback.
 */
import { orThrow } from '@shared/bridge/contract';
import type { MediaItem } from '@shared/media/mediaItem';
import { createKeyedQueue } from '@shared/utils/keyedQueue';
import { mediaNormalizeQueue } from '@/services/video/normalizeQueue';
import { notifyError, notifyInfo, notifySuccess, notifyWarning } from '@/stores/notifications/notify';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { createRendererLogger } from '@/utils/logger';
import { recordVideoProbe } from './recordVideoProbe';
import { whenLibraryLoaded } from './whenLibraryLoaded';

const IMPORT_FAILED = "This package couldn't be opened. It may be damaged; ask for a new copy.";
const EXPORT_FAILED = "The package couldn't be saved. Check that there is room, or choose another folder.";

const log = createRendererLogger('MediaPackages');

/** Answers the new item; nothing for a package that is refused or already in the library. Never rejects. */
export function importMediaPackage(
  path: string,
  onRefused: (message: string) => void = notifyWarning,
): Promise<MediaItem | undefined> {
  // The normalize queue is held until the probe has finished its part, so the new video's choices
  // are on record before the queue goes on.
  return mediaNormalizeQueue.holdDuring(() => addPackage(path, onRefused));
}

async function addPackage(
  path: string,
  onRefused: (message: string) => void,
): Promise<MediaItem | undefined> {
  // A failed call becomes null, so it ends at onRefused just like a rejected package.
  const reply = await orThrow(window.mediaAPI.importPackage(path)).catch((error: unknown) => {
    log.error('Package import failed in the main process', error);
    return null;
  });

  if (reply?.status === 'imported') {
    useUnifiedStore.getState().media.addMedia(reply.item);
    // The item must already be in the store, because the probe updates it there by id. The probe
    // never rejects, so the item is returned even when measuring fails.
    if (reply.item.type === 'video') await recordVideoProbe(reply.item);

    return reply.item;
  }

  if (reply?.status === 'rejected') log.warn('Package refused', { code: reply.code });

  if (reply?.status === 'duplicate') notifyInfo('That media is already in your library.');
  else onRefused(IMPORT_FAILED);

  return undefined;
}

/** Asks where to save the item as a package, and writes it there. Never rejects. */
export async function exportMediaPackage(mediaId: string): Promise<void> {
  try {
    const { canceled, filePath } = await orThrow(window.mediaAPI.showExportPackageDialog(mediaId));
    // Closing the dialog is no failure and passes without a notice.
    if (canceled || !filePath) return;

    await orThrow(window.mediaAPI.exportPackage(mediaId, filePath));
    notifySuccess('Package saved.');
  } catch (error) {
    log.error('Package export failed', error);
    notifyError(EXPORT_FAILED);
  }
}

/** Imports the packages that the operating system opens with the program, those that launched it first. */
export async function importOpenedPackages(): Promise<void> {
  await whenLibraryLoaded();

  // All paths share the one key 'packages', so they are imported one after another, each with its
  // own notice.
  const inTurn = createKeyedQueue();
  const open = (path: string) =>
    inTurn('packages', async () => {
      const item = await importMediaPackage(path);
      if (item) notifySuccess(`Added "${item.name}" to your media.`);
    });

  // Listening starts before the pending list is fetched, so a path that arrives during that wait
  // already has a taker.
  window.mediaAPI.onOpenPackageFile(open);
  await Promise.all((await orThrow(window.mediaAPI.consumePendingPackageFiles())).map(open));
}
