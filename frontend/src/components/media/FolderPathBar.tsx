/*
 * Shows where the media browser stands: the path to the open folder, or a single fixed crumb while
 * a search runs. The folders and the open folder come from the folders store, and a click on a
 * crumb opens that folder through the same store.
 */
import { FolderPlus } from 'lucide-react';
import { PathBar } from '@/components/library/frame/PathBar';
import { Button, IconButton } from '@/components/ui';
import { isBrowserPanelNarrow, useMediaPanelStore } from '@/stores/library/mediaPanelStore';
import { useMediaFoldersStore } from '@/stores/media/mediaFoldersStore';
import { folderPathOf, MEDIA_ROOT_LABEL } from '@/utils/media/folderTree';

const PATH = { label: 'Folder path', dataTour: 'mediabrowser.folder-path' };

interface FolderPathBarProps {
  searching: boolean;
  canEdit: boolean;
  onClearSearch(): void;
}

export function FolderPathBar({ searching, canEdit, onClearSearch }: FolderPathBarProps) {
  const { folders, currentFolderId, openFolder, createFolder } = useMediaFoldersStore();
  const isNarrow = useMediaPanelStore(isBrowserPanelNarrow);

  if (searching) {
    return (
      <PathBar {...PATH} crumbs={[{ key: 'results', name: 'Results in all folders' }]}>
        <Button size="sm" variant="text" onClick={onClearSearch} className="h-6 px-1.5 text-caption">
          Clear search
        </Button>
      </PathBar>
    );
  }

  // The root is not a folder in the store, so it is put in front by hand with a null id. Keys must
  // be strings, hence the fallback for null, while openFolder still gets the null itself.
  const crumbs = [{ folderId: null, name: MEDIA_ROOT_LABEL }, ...folderPathOf(folders, currentFolderId)].map(
    ({ folderId, name }) => ({ key: folderId ?? '', name, open: () => openFolder(folderId) }),
  );
  // Shared by the icon button for a narrow panel and the full button for a wide one, so both do
  // the same thing. The const assertion keeps 'sm' a literal type, which the size props need.
  const newFolder = {
    size: 'sm',
    icon: FolderPlus,
    'data-tour': 'mediabrowser.new-folder',
    onClick: createFolder,
  } as const;

  return (
    <PathBar {...PATH} crumbs={crumbs}>
      {canEdit && isNarrow && <IconButton {...newFolder} label="New folder" />}
      {canEdit && !isNarrow && (
        <Button {...newFolder} variant="ghost" className="text-caption text-secondary">
          New folder
        </Button>
      )}
    </PathBar>
  );
}
