/*
 * Offers the repairs for a library item whose file is missing: search for it, let the user pick
 * it, or delete the item along with the slides that use it. Searching and picking both end in
 * restoreFrom, which gets the found path and the item's relPath, and they report success only if
 * it answers truthy. Caught errors go through failed, which logs, notifies and supplies the false
 * that the action returns.
 */
import { isFailure } from '@shared/bridge/contract';
import type { MediaItem } from '@shared/media/mediaItem';
import { slidesUsingMediaPath } from '@shared/timeline/queries';
import { countOf } from '@shared/utils/countOf';
import { chooseFile, restoreFrom } from '@/services/playback/errors/relink';
import { notifyError, notifyInfo, notifySuccess } from '@/stores/notifications/notify';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { createRendererLogger } from '@/utils/logger';

const SOURCE = 'BrokenMediaModal';

const log = createRendererLogger(SOURCE);

// The three ways out for an item whose file is gone. Each answers whether it was one, and never rejects.
function failed(message: string, description: string, code: string, error?: unknown): false {
  if (error) log.error(`${message}:`, error);
  notifyError(message, { description, code, source: SOURCE });
  return false;
}

export async function searchNearby({ name, relPath }: MediaItem): Promise<boolean> {
  try {
    const path = await window.mediaAPI.searchForFile(relPath);
    // A failure arrives as a value, not as a rejection, so it is thrown here to reach the catch
    // below. An empty answer is different: the search ran and found nothing, which earns only a
    // mild notice.
    if (isFailure(path)) throw new Error(path.error);
    if (!path) {
      notifyInfo('Could not find it automatically', {
        description: 'Try browsing to the file manually.',
      });
      return false;
    }
    if (!(await restoreFrom(path, relPath))) return false;

    notifySuccess('File found', `Located "${name}" and re-linked it.`);
    return true;
  } catch (error) {
    return failed('Search failed', 'An error occurred while searching.', 'MEDIA_SEARCH_FAILED', error);
  }
}

export async function browseForFile({ name, relPath }: MediaItem): Promise<boolean> {
  try {
    const path = await chooseFile();
    if (!path || !(await restoreFrom(path, relPath))) return false;

    notifySuccess('File re-linked', `"${name}" has been updated.`);
    return true;
  } catch (error) {
    return failed('Re-link failed', 'Could not re-link the file.', 'MEDIA_RELINK_FAILED', error);
  }
}

/** For good, and with the service's slides that show it. */
export async function removeBrokenItem({ id, name, relPath }: MediaItem): Promise<boolean> {
  try {
    // Only a strict true counts as deleted. With any other answer, a truthy failure object
    // included, the slides and the library entry stay as they are.
    if ((await window.mediaAPI.deleteMedia(id)) !== true) {
      return failed('Removal failed', 'Could not delete the file from disk.', 'MEDIA_DELETE_FAILED');
    }

    const { timeline, media } = useUnifiedStore.getState();
    // Slides are matched by relPath, the library entry by id. The ids are collected before the
    // first removal, and their number picks the notice below.
    const slideIds = slidesUsingMediaPath(relPath, timeline.slides);
    for (const slideId of slideIds) timeline.removeSlide(slideId);
    media.removeMedia(id);

    if (slideIds.length === 0) notifyInfo('Removed from library', `"${name}" has been removed.`);
    else notifyInfo(`Removed "${name}"`, `Also removed ${countOf(slideIds.length, 'slide')} that used it.`);
    return true;
  } catch (error) {
    return failed('Removal failed', 'Could not remove the item.', 'MEDIA_REMOVE_FAILED', error);
  }
}
