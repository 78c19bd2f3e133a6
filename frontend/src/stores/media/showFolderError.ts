/*
 * Turns a failed folder action into an error toast: the text that errorMessage returns is looked
 * up as a code, and a known code picks the sentence the operator reads.
 */
import { MEDIA_FOLDER_ERROR, MEDIA_FOLDER_LIMITS } from '@shared/mediaFolders/types';
import { errorMessage } from '@shared/utils/errorName';
import { notifyError } from '@/stores/notifications/notify';

const { maxNameLength, maxFolders, maxPlacements } = MEDIA_FOLDER_LIMITS;

const TEXTS = new Map<string, string>([
  [MEDIA_FOLDER_ERROR.nameEmpty, 'Give the folder a name.'],
  [MEDIA_FOLDER_ERROR.nameTooLong, `Folder names can be up to ${maxNameLength} characters.`],
  [MEDIA_FOLDER_ERROR.folderLimit, `A church can have up to ${maxFolders} folders.`],
  [
    MEDIA_FOLDER_ERROR.placementLimit,
    `Up to ${maxPlacements.toLocaleString('en-US')} photos and videos can be in folders.`,
  ],
  [MEDIA_FOLDER_ERROR.unavailable, 'Folders are not available right now. Try again in a moment.'],
]);

export function showFolderError(error: unknown): void {
  const code = errorMessage(error);

  // Text outside the table gets the general sentence and one fixed code, so the raw text goes into
  // neither the toast nor the code log.
  notifyError(TEXTS.get(code) ?? 'That did not work. Try again.', {
    code: TEXTS.has(code) ? code : 'MEDIA_FOLDER_ACTION_FAILED',
    source: 'mediaFoldersStore',
  });
}
