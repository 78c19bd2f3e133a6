import type { MediaFolder } from '@shared/mediaFolders/types';
import { compareLibraryNames } from '@shared/utils/compareLibraryNames';

/** The name of the top level. */
export const MEDIA_ROOT_LABEL = 'Media';

type Folders = readonly MediaFolder[];

export function childFoldersOf(folders: Folders, parentId: string | null): MediaFolder[] {
  return folders
    .filter((folder) => folder.parentId === parentId)
    .sort((a, b) => compareLibraryNames(a.name, b.name));
}

/** From the top-level ancestor down to the folder itself. */
export function folderPathOf(folders: Folders, folderId: string | null | undefined): MediaFolder[] {
  const named = (id: string | null | undefined) => folders.find((folder) => folder.folderId === id);
  const path: MediaFolder[] = [];

  for (let folder = named(folderId); folder && !path.includes(folder); folder = named(folder.parentId)) {
    path.unshift(folder);
  }
  return path;
}

/** Depth first. Folders in a loop of parents hang from no top-level folder, so the walk never meets them. */
export function flattenFolders(
  folders: Folders,
  parentId: string | null = null,
  depth = 0,
): Array<MediaFolder & { depth: number }> {
  return childFoldersOf(folders, parentId).flatMap((folder) => [
    { ...folder, depth },
    ...flattenFolders(folders, folder.folderId, depth + 1),
  ]);
}
