/*
 * Builds the menu entries for moving media: a header, the root, then the folders indented by
 * depth. A pick only reports the chosen id, and the caller does the move.
 */
import { countOf } from '@shared/utils/countOf';
import { Folder, FolderUp } from 'lucide-react';
import type { MenuEntry } from '@/components/ui';
import { useMediaFoldersStore } from '@/stores/media/mediaFoldersStore';
import { flattenFolders, MEDIA_ROOT_LABEL } from '@/utils/media/folderTree';

/**
 * Indexed by depth. Depth 1 gives pl-6, and anything past the end, such as depth 7, stays at
 * pl-18.
 */
const INDENTS = ['', 'pl-6', 'pl-10', 'pl-14', 'pl-18'];

/** Every place that items can move to. `fromFolderId` is left out for items from several folders. */
export function folderTargetEntries(
  count: number,
  fromFolderId: string | null | undefined,
  onPick: (folderId: string | null) => void,
): MenuEntry[] {
  // null means the items are in the root, so the root is left out. undefined equals neither null
  // nor a folder id, so nothing is left out.
  return [
    { type: 'header', label: `Move ${countOf(count, 'item')} to` },
    fromFolderId !== null && {
      label: `${MEDIA_ROOT_LABEL} (no folder)`,
      icon: FolderUp,
      onSelect: () => onPick(null),
    },
    ...flattenFolders(useMediaFoldersStore.getState().folders).map(
      ({ folderId, name, depth }) =>
        folderId !== fromFolderId && {
          label: name,
          icon: Folder,
          className: INDENTS[depth] ?? INDENTS.at(-1),
          onSelect: () => onPick(folderId),
        },
    ),
  ];
}
