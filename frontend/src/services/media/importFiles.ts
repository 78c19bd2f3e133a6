import { isFailure } from '@shared/bridge/contract';
import {
  extOf,
  isPackagePath,
  KNOWN_UNPLAYABLE_VIDEO_EXTENSIONS,
  MEDIA_EXTENSIONS,
} from '@shared/media/extensions';
import { UNPLAYABLE_VIDEO_MESSAGE } from '@shared/media/importMessages';
import type { MediaItem } from '@shared/media/mediaItem';
import { compareLibraryNames } from '@shared/utils/compareLibraryNames';
import { countOf } from '@shared/utils/countOf';
import { hasTeamPermission } from '@/services/account/permissions';
import { useAccountStore } from '@/stores/account/accountStore';
import { useMediaFoldersStore } from '@/stores/media/mediaFoldersStore';
import { showFolderError } from '@/stores/media/showFolderError';
import { notifyInfo, notifySuccess, notifyWarning } from '@/stores/notifications/notify';
import { useCloudSyncStatusStore } from '@/stores/sync/cloudSyncStatusStore';
import { createRendererLogger } from '@/utils/logger';
import { importSingleMedia } from './importMedia';

const log = createRendererLogger('MediaImport');

/**
 * The last name goes first, since the library lists its newest first: slides that were saved as pictures then stand in
 * their order there, and go into the service so.
 */
const lastNameFirst = <File extends { name: string }>(files: readonly File[]) =>
  files.toSorted((a, b) => compareLibraryNames(b.name, a.name));

/** Documents that the import from other programs reads, or tells how to save so that it can. */
const SONG_DOCUMENTS = ['pptx', 'ppsx', 'ppt', 'pps', 'key', 'odp', 'pro', 'pro6', 'probundle'];
const TEXT_DOCUMENTS = ['txt', 'rtf', 'doc', 'docx', 'odt'];

interface ChosenFile {
  name: string;
  path: string;
}

interface Taken {
  added: MediaItem[];
  /** Those that the library had already. */
  known: MediaItem[];
  /** Of those, the ones that have left another folder for the open one. */
  moved: readonly MediaItem[];
}

/** Imports files one after another. One that fails does not hold up the rest. */
async function importInTurn(
  files: readonly ChosenFile[],
  onRefused: (message: string, name: string) => void,
): Promise<Taken> {
  const { currentFolderId } = useMediaFoldersStore.getState();
  const taken: Taken = { added: [], known: [], moved: [] };

  for (const { name, path } of files) {
    try {
      const item = await importSingleMedia(path, {
        onRefused: (message) => onRefused(message, name),
        onKnown: (known) => taken.known.push(known),
      });
      if (item && !taken.known.includes(item)) taken.added.push(item);
    } catch (error) {
      log.error('Failed to import media:', error);
      onRefused("This file couldn't be imported.", name);
    }
  }

  if (currentFolderId) taken.moved = await fileInFolder([...taken.added, ...taken.known], currentFolderId);
  return taken;
}

/**
 * The Media tab shows that folder, so it is there that the operator looks for all that this import brought. Answers what was
 * in another one.
 */
async function fileInFolder(items: readonly MediaItem[], folderId: string): Promise<readonly MediaItem[]> {
  const isSyncing = useCloudSyncStatusStore.getState().enabled;
  const mayFile = !isSyncing || hasTeamPermission(useAccountStore.getState(), 'library.edit');
  if (!mayFile || items.length === 0) return [];

  const { folderIdByLocalId } = useMediaFoldersStore.getState();
  const moved = items.filter(({ id }) => (folderIdByLocalId.get(id) ?? folderId) !== folderId);
  try {
    await window.mediaAPI.moveToFolder(
      items.map(({ id }) => id),
      folderId,
    );
    return moved;
  } catch (error) {
    showFolderError(error);
    return [];
  }
}

/** Asks for files and imports them. Never rejects. */
export async function openAndImportMedia(): Promise<void> {
  try {
    const choice = await window.mediaAPI.openFileDialog();
    if (isFailure(choice)) throw new Error(choice.error);

    const files = choice.filePaths.map((path) => ({ name: path, path }));
    const { known, moved } = await importInTurn(lastNameFirst(files), (message) => notifyWarning(message));
    for (const item of known)
      notifyInfo(
        'That media is already in your library.',
        moved.includes(item) ? `${item.name} was moved here from another folder.` : item.name,
      );
  } catch (error) {
    log.error('Failed to import media:', error);
    notifyWarning("This file couldn't be imported.");
  }
}

/** Imports files dropped on the library, and reports once. Never rejects. */
export async function importDroppedFiles(files: readonly File[]): Promise<void> {
  const importable = importableAmong(files);
  const unplayable = files.filter(({ name }) => KNOWN_UNPLAYABLE_VIDEO_EXTENSIONS.includes(extOf(name)));
  const problemOf = (message: string, name: string) => (files.length > 1 ? `${name}: ${message}` : message);
  const problems = unplayable.map(({ name }) => problemOf(UNPLAYABLE_VIDEO_MESSAGE, name));
  const { added, known, moved } = await importInTurn(importable, (message, name) =>
    problems.push(problemOf(message, name)),
  );

  reportDrop({
    imported: added.length,
    known: known.length,
    moved: moved.length,
    skipped: files.length - importable.length - unplayable.length,
    problems,
    advice: adviceFor(files.map(({ name }) => extOf(name))),
  });
}

/** Photos and videos first, then packages. */
function importableAmong(files: readonly File[]): ChosenFile[] {
  const media = files.filter(({ name }) => MEDIA_EXTENSIONS.includes(extOf(name)));
  const packages = files.filter(({ name }) => isPackagePath(name));
  const count = files.length - media.length - packages.length;
  if (count > 0) log.warn('Skipped unsupported files on drop', { count });

  return [...lastNameFirst(media), ...lastNameFirst(packages)].flatMap((file) => {
    const path = window.mediaAPI.getPathForFile(file);
    if (!path) log.warn('Could not resolve an absolute path for a dropped file', { ext: extOf(file.name) });
    return path ? { name: file.name, path } : [];
  });
}

interface DropResult {
  imported: number;
  known: number;
  moved: number;
  skipped: number;
  problems: readonly string[];
  /** For when nothing of it could be imported. */
  advice: string;
}

function reportDrop({ imported, known, moved, skipped, problems, advice }: DropResult): void {
  const summary = [
    imported > 0 && `Imported ${countOf(imported, 'file')}.`,
    known > 0 && `${countOf(known, 'file')} ${known === 1 ? 'was' : 'were'} in your library already.`,
    moved > 0 && `${countOf(moved, 'file')} moved here from another folder.`,
    skipped > 0 && `Skipped ${countOf(skipped, 'unsupported file')}.`,
    problems.length > 0 && `${countOf(problems.length, 'file')} couldn't be imported.`,
  ]
    .filter(Boolean)
    .join(' ');

  if (imported > 0) notifySuccess(summary, problems[0]);
  else if (known > 0 && problems.length === 0) notifyInfo(summary);
  else if (summary) notifyWarning(summary, problems[0] ?? advice);
}

function adviceFor(extensions: readonly string[]): string {
  // A picture that is dragged out of a web page or a message may be no file of this computer.
  if (extensions.some((ext) => MEDIA_EXTENSIONS.includes(ext)))
    return 'Save it on this computer first, and drop it from there.';
  if (extensions.some((ext) => SONG_DOCUMENTS.includes(ext)))
    return 'For PowerPoint and song files, choose "Import from other apps…" in the Songs tab.';
  if (extensions.includes('pdf'))
    return 'To show the pages of a PDF, export them as pictures and drop those. Its words can be copied and pasted.';
  if (extensions.some((ext) => TEXT_DOCUMENTS.includes(ext)))
    return 'For the words of a song, copy them from the file and paste them into a new song in the Songs tab.';
  return extensions.includes('')
    ? 'To add what is in a folder, open it and drop its files here.'
    : 'Try a photo or video file instead.';
}
