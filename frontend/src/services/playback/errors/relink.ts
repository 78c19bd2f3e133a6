/*
 * Brings a lost library item back by importing a file again, either one that a search finds or one
 * that the operator picks. Both ways go through `restoreFrom`, which compares the imported id with
 * the id in the lost item's path. `onRelinked` runs after a match and not otherwise. Failures are
 * thrown by the inner steps and become one log entry and one notification in the outermost
 * function.
 */
import { isFailure } from '@shared/bridge/contract';
import { mediaIdFromLibraryRelPath } from '@shared/media/mediaIdFromLibraryRelPath';
import { notifyError, notifyInfo, notifySuccess } from '@/stores/notifications/notify';
import { mediaNameOf } from '@/stores/playback/renditions';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { createRendererLogger } from '@/utils/logger';
import { unifiedMediaCache } from '../cache/unifiedMediaCache';
import type { SuggestedAction } from './resourceError';

const logger = createRendererLogger('Video:ErrorUtils');

/** The operator is waiting for this answer, so a presentation does not hold it back. */
function notifyRelinkFailed(description: string): void {
  notifyError('Re-link failed', {
    description,
    code: 'MEDIA_RELINK_FAILED',
    source: 'videoErrorUtils',
  });
}

/**
 * Gives undefined when the operator cancels, which callers take as a quiet end, and throws when
 * the dialog itself fails. Of several chosen files, the first counts.
 */
export async function chooseFile(): Promise<string | undefined> {
  const choice = await window.mediaAPI.openFileDialog();
  if (isFailure(choice)) throw new Error(choice.error);

  return choice.canceled ? undefined : choice.filePaths[0];
}

/** Items are stored by their content, so only the very same file brings a lost one back. */
export async function restoreFrom(fullPath: string, relPath: string): Promise<boolean> {
  const imported = await window.mediaAPI.importMedia(fullPath);
  if (isFailure(imported)) throw new Error(imported.error);

  // Whichever file was chosen has been imported by now, so its broken mark is cleared and the
  // library reloaded even if it turns out to be a different one.
  const { media } = useUnifiedStore.getState();
  media.setBroken(imported.id, false);
  await media.loadFromDisk();

  const mediaId = mediaIdFromLibraryRelPath(relPath);
  if (imported.id !== mediaId) {
    notifyRelinkFailed(`That is a different file. Choose the original of "${mediaNameOf(relPath)}".`);
    // The operator has been told already, so callers just stop on false and add no message of
    // their own.
    return false;
  }

  // Remembered failures would outlive the return of the file. Keys are compared by media id, so
  // different paths that belong to the same item are covered together.
  unifiedMediaCache.forgetFailures((key) => mediaIdFromLibraryRelPath(key) === mediaId);
  return true;
}

/** Asks the operator for the file of a lost library item. Never rejects. */
export async function relinkFromFileDialog(relPath: string, onRelinked: () => void): Promise<void> {
  try {
    const chosen = await chooseFile();
    // Ends silently after a cancelled dialog, and after a different file, which `restoreFrom` has
    // reported.
    if (!chosen || !(await restoreFrom(chosen, relPath))) return;

    notifySuccess('File re-linked', 'That file is back in the library.');
    onRelinked();
  } catch (error) {
    logger.error('Video re-link failed', error);
    notifyRelinkFailed('Could not import the file.');
  }
}

/**
 * May reject; `createFindFileAction` turns that into a notification.
 */
async function findFile(relPath: string, onRelinked: () => void): Promise<void> {
  const name = mediaNameOf(relPath);
  const found = await window.mediaAPI.searchForFile(relPath);
  // Anything but a path counts as not found, a failed search included, so the operator still gets
  // the file dialog.
  const wasFound = typeof found === 'string';
  if (!wasFound) notifyInfo('Not found automatically', 'Browse to the file manually.');

  const fullPath = wasFound ? found : await chooseFile();
  if (!fullPath || !(await restoreFrom(fullPath, relPath))) return;

  if (wasFound) notifySuccess('File found', `Located and re-linked "${name}".`);
  else notifySuccess('File re-linked', `"${name}" has been updated.`);
  onRelinked();
}

/** Looks for a moved library file, and asks the operator when it is nowhere near. */
export function createFindFileAction(relPath: string, onRelinked: () => void): SuggestedAction {
  return {
    type: 'relink',
    label: 'Find File',
    // The returned promise settles once the search, the dialog and the import are over, and
    // doesn't reject when one of them fails.
    handler: () =>
      findFile(relPath, onRelinked).catch((error) => {
        logger.error('❌ Video: Search-and-relink failed:', error);
        notifyRelinkFailed('Could not find or import the file.');
      }),
  };
}
