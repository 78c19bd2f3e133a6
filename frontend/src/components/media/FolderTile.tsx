/*
 * Draws one folder in the media grid, with its item count and a menu to open, rename or delete it.
 * The folders store holds which folder is being renamed and which one flashes, and the tile
 * compares those ids with its own. Renaming swaps the whole open button and menu for a text field
 * until the field reports its end.
 */
import { MEDIA_FOLDER_LIMITS, type MediaFolder } from '@shared/mediaFolders/types';
import { countOf } from '@shared/utils/countOf';
import { Ellipsis, Folder, FolderOpen, TextCursorInput, Trash2 } from 'lucide-react';
import { InlineNameField } from '@/components/library/frame/InlineNameField';
import { Icon, IconButton, Menu, type MenuEntry } from '@/components/ui';
import { useMediaFoldersStore } from '@/stores/media/mediaFoldersStore';

/**
 * In pixels. The browser's row heights use the same constant as the tile's own style, so changing
 * the height here keeps the list layout and the tile in step.
 */
export const FOLDER_TILE_HEIGHT = 48;

interface FolderTileProps {
  folder: MediaFolder;
  count: number;
  canEdit: boolean;
}

export function FolderTile({ folder: { folderId, name }, count, canEdit }: FolderTileProps) {
  const store = useMediaFoldersStore();
  const open = () => store.openFolder(folderId);
  // The flash overlay takes flashSeq as its key. When that number changes, React mounts a new
  // overlay and the fade runs again, even if the same folder flashes twice in a row.
  const isFlashing = store.flashFolderId === folderId;

  // Built on each render but shown only when canEdit is true, since the menu that takes it is left
  // out otherwise. Opening stays possible through the tile itself.
  const options: MenuEntry[] = [
    { label: 'Open', icon: FolderOpen, onSelect: open },
    { label: 'Rename', icon: TextCursorInput, onSelect: () => store.startRename(folderId) },
    { type: 'separator' },
    { label: 'Delete folder', icon: Trash2, danger: true, onSelect: () => void store.deleteFolder(folderId) },
  ];

  function endRenaming(newName: string | undefined): void {
    // Runs for each way the field can end, so the tile returns to its normal look whether or not
    // there is a name to save.
    store.stopRename();
    // An undefined or empty name ends the renaming and keeps the old name.
    if (newName) void store.renameFolder(folderId, newName);
  }

  return (
    <div
      data-tour="mediabrowser.folder-tile"
      style={{ height: FOLDER_TILE_HEIGHT }}
      className="relative flex items-center rounded-md border bg-surface-2 pr-1.5 transition hover:bg-surface-3"
    >
      {isFlashing && (
        <span
          key={store.flashSeq}
          className="pointer-events-none absolute inset-0 animate-fade-in rounded-md bg-accent-soft ring-2 ring-focus"
        />
      )}

      {store.renamingFolderId === folderId ? (
        <InlineNameField
          label="Folder name"
          name={name}
          maxLength={MEDIA_FOLDER_LIMITS.maxNameLength}
          onEnd={endRenaming}
          className="ml-1.5 flex-1"
        />
      ) : (
        <>
          <button
            type="button"
            onClick={open}
            className="flex h-full min-w-0 flex-1 items-center gap-2.5 rounded-md pl-3 text-left"
          >
            <Icon icon={Folder} semantic="media" className="fill-current/20" />
            <span className="min-w-0">
              <span className="block truncate text-control font-medium">{name}</span>
              <span className="block text-caption text-tertiary">
                {count === 0 ? 'Empty' : countOf(count, 'item')}
              </span>
            </span>
          </button>
          {canEdit && (
            <Menu
              items={options}
              ariaLabel="Folder options"
              align="end"
              trigger={(trigger) => (
                <IconButton {...trigger} icon={Ellipsis} size="sm" label="Folder options" />
              )}
            />
          )}
        </>
      )}
    </div>
  );
}
