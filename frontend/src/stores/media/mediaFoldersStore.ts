/*
 * Holds the media folders for the page and sends the operator's folder commands to the main
 * process. A command does not touch the tree itself: the main process reports the result as a
 * snapshot, and `applySnapshot` swaps in the folders and both maps together. What the store
 * changes on its own is view state, such as the open folder, the rename in progress and the cards
 * that fade or flash. `wireMediaFoldersFeed` has to run for snapshots to arrive.
 */
import { foldersById, resolveUp } from '@shared/mediaFolders/folderTree';
import { type MediaFolder, type MediaFoldersSnapshot, NEW_FOLDER_NAME } from '@shared/mediaFolders/types';
import { countOf } from '@shared/utils/countOf';
import { errorMessage } from '@shared/utils/errorName';
import { sleep } from '@shared/utils/sleep';
import { create } from 'zustand';
import { notifySuccess } from '@/stores/notifications/notify';
import { createRendererLogger } from '@/utils/logger';
import { MEDIA_ROOT_LABEL } from '@/utils/media/folderTree';
import { showFolderError } from './showFolderError';

const FADE_OUT_MS = 150;
const FLASH_MS = 900;

const log = createRendererLogger('MediaFolders');

export interface FolderView {
  ready: boolean;
  folders: readonly MediaFolder[];
  /** An item that neither map names is at the top level. */
  folderIdByLocalId: ReadonlyMap<string, string>;
  folderIdByMediaId: ReadonlyMap<string, string>;
  /** Null for the top level. */
  currentFolderId: string | null;
}

interface MediaFoldersStore extends FolderView {
  renamingFolderId: string | null;
  /** Cards that fade out before they move. */
  leavingIds: ReadonlySet<string>;
  /** The tile that has just received items. */
  flashFolderId: string | null;
  flashSeq: number;
  applySnapshot(snapshot: MediaFoldersSnapshot): void;
  openFolder(folderId: string | null): void;
  startRename(folderId: string): void;
  stopRename(): void;
  createFolder(): Promise<void>;
  renameFolder(folderId: string, name: string): Promise<void>;
  deleteFolder(folderId: string): Promise<void>;
  moveItems(
    localIds: readonly string[],
    folderId: string | null,
    options?: { fadeOut?: boolean },
  ): Promise<boolean>;
}

/** The folders as the main process last reported them. Only a snapshot changes the tree. */
export const useMediaFoldersStore = create<MediaFoldersStore>((set, get) => {
  // Undefined for the top level as well as for a folder that is not in the list, and `labelOf`
  // then falls back to the root label.
  const nameOf = (id: string | null) => get().folders.find(({ folderId }) => folderId === id)?.name;
  const labelOf = (id: string | null) => nameOf(id) ?? MEDIA_ROOT_LABEL;
  let flashTimer: ReturnType<typeof setTimeout> | undefined;

  function flash(flashFolderId: string): void {
    // Without this, the timer of an earlier flash would cut the new one short.
    clearTimeout(flashTimer);
    // The number rises with each flash, so a second one on the same folder is still a visible
    // change of state.
    set({ flashFolderId, flashSeq: get().flashSeq + 1 });
    flashTimer = setTimeout(() => set({ flashFolderId: null }), FLASH_MS);
  }

  return {
    ready: false,
    folders: [],
    folderIdByLocalId: new Map(),
    folderIdByMediaId: new Map(),
    currentFolderId: null,
    renamingFolderId: null,
    leavingIds: new Set(),
    flashFolderId: null,
    flashSeq: 0,

    applySnapshot({ folders, placements }) {
      const { currentFolderId, renamingFolderId, folders: previous } = get();
      const present = foldersById(folders);
      // A placement in a folder that the snapshot does not list is dropped, which puts its item at
      // the top level.
      const placed = placements.filter(({ folderId }) => present.has(folderId));

      // Builds one map per kind of id. A placement whose id of that kind is null is left out of
      // that map.
      const folderIdsBy = (key: 'localId' | 'mediaId') =>
        new Map(placed.flatMap(({ [key]: id, folderId }) => (id === null ? [] : [[id, folderId] as const])));

      set({
        ready: true,
        folders,
        folderIdByLocalId: folderIdsBy('localId'),
        folderIdByMediaId: folderIdsBy('mediaId'),
        currentFolderId: resolveUp(currentFolderId, present, [foldersById(previous)]),
        renamingFolderId: present.has(renamingFolderId ?? '') ? renamingFolderId : null,
      });
    },

    // Also ends a rename, whose tile may not be in the folder that opens.
    openFolder: (currentFolderId) => set({ currentFolderId, renamingFolderId: null }),
    startRename: (renamingFolderId) => set({ renamingFolderId }),
    stopRename: () => set({ renamingFolderId: null }),

    createFolder: () =>
      window.mediaAPI
        .createFolder(NEW_FOLDER_NAME, get().currentFolderId)
        .then(({ folderId }) => get().startRename(folderId), showFolderError),

    async renameFolder(folderId, typed) {
      const name = typed.trim();
      const current = nameOf(folderId);
      // Nothing is sent for a folder that is gone, a blank name or one that is the same after
      // trimming.
      if (current === undefined || !name || name === current) return;

      await window.mediaAPI.renameFolder(folderId, name).catch(showFolderError);
    },

    deleteFolder: (folderId) =>
      window.mediaAPI.deleteFolder(folderId).then(({ movedCount, upToFolderId }) => {
        // The label is looked up when the answer arrives, so it follows the folders known by then.
        const moved = ` ${countOf(movedCount, 'item')} moved up to ${labelOf(upToFolderId)}.`;
        notifySuccess(`Folder deleted.${movedCount > 0 ? moved : ''}`);
      }, showFolderError),

    // Resolves to true once the main process has accepted the move. A failure is shown here and
    // gives false, so callers need no catch.
    async moveItems(localIds, folderId, { fadeOut = false } = {}) {
      if (localIds.length === 0) return false;

      try {
        if (fadeOut) {
          // The cards have to be marked before the wait, so that the fade has its 150 ms before
          // the items move.
          set({ leavingIds: new Set(localIds) });
          await sleep(FADE_OUT_MS);
        }
        await window.mediaAPI.moveToFolder([...localIds], folderId);

        notifySuccess(`Moved ${countOf(localIds.length, 'item')} to ${labelOf(folderId)}.`);
        // The top level has no folder id to flash.
        if (folderId) flash(folderId);
        return true;
      } catch (error) {
        showFolderError(error);
        return false;
      } finally {
        // Runs after a failure too, or the cards would stay faded out. A move without a fade
        // leaves the marks of another one alone.
        if (fadeOut) set({ leavingIds: new Set() });
      }
    },
  };
});

/** Feeds the store, and answers its clean-up. A push is newer than the first list, whichever arrives first. */
export function wireMediaFoldersFeed(): () => void {
  const { applySnapshot } = useMediaFoldersStore.getState();
  let wasPushed = false;

  // Subscribes before the list is asked for, so a change in between is not missed.
  const unsubscribe = window.mediaAPI.onFoldersChanged((snapshot) => {
    wasPushed = true;
    applySnapshot(snapshot);
  });
  window.mediaAPI.listFolders().then(
    (snapshot) => wasPushed || applySnapshot(snapshot),
    (error: unknown) => log.warn('Could not read the media folders', { error: errorMessage(error) }),
  );

  return unsubscribe;
}
