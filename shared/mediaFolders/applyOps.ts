/*
 * Replays folder ops in order on copies of the folders and placements, so the caller's state stays
 * as it was and an op sees the effect of those before it. Media at the top level has no placement
 * entry, and ops that name an unknown folder fall back to the top or do nothing.
 */
import { foldersById } from './folderTree';
import type { FolderState, MediaFolderOp } from './types';

/**
 * The cloud applies pushed ops by these same rules, so both sides reach the same state.
 * Nothing is refused here: names, ids and limits are checked before an op is made.
 */
export function applyFolderOps(state: FolderState, ops: readonly MediaFolderOp[]): FolderState {
  const folders = foldersById(state.folders);
  const placements = new Map(state.placements);

  const existingOrTop = (folderId: string | null) =>
    folderId !== null && folders.has(folderId) ? folderId : null;

  const place = (key: string, folderId: string | null) => {
    if (folderId === null) placements.delete(key);
    else placements.set(key, folderId);
  };

  const remove = (folderId: string) => {
    // A top-level folder gives null here and an unknown one undefined; only the latter may stop
    // the delete.
    const up = folders.get(folderId)?.parentId;
    if (up === undefined) return;

    for (const folder of folders.values()) {
      if (folder.parentId === folderId) folder.parentId = up;
    }
    // Replacing or deleting the current entry does not disturb a Map's iteration.
    for (const [key, filedIn] of placements) {
      if (filedIn === folderId) place(key, up);
    }
    folders.delete(folderId);
  };

  for (const op of ops) {
    switch (op.op) {
      case 'createFolder': {
        const folder = { folderId: op.folderId, name: op.name.trim(), parentId: existingOrTop(op.parentId) };
        // A repeated create must not undo a later rename or move.
        if (!folders.has(op.folderId)) folders.set(op.folderId, folder);
        break;
      }
      case 'renameFolder': {
        const folder = folders.get(op.folderId);
        if (folder) folder.name = op.name.trim();
        break;
      }
      case 'deleteFolder':
        remove(op.folderId);
        break;
      case 'placeMedia':
        for (const key of op.mediaIds) place(key, existingOrTop(op.folderId));
        break;
    }
  }

  return { folders: [...folders.values()], placements };
}
