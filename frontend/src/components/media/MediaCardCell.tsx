/*
 * Draws one media card with its badges and its right-click menu. The menu entries are built only
 * while the menu has a position, from the item, the selection and the store as they are at that
 * render. Some entries act on all the targets the selection gives for this card, others on this
 * card alone. A broken item also gets a way to look for its file.
 */
import type { AspectBehavior } from '@shared/media/displaySettings';
import { playsEverywhere } from '@shared/media/manifest';
import type { MediaItem } from '@shared/media/mediaItem';
import { hasUnplayableSound } from '@shared/media/soundFormats';
import { FolderInput, FolderSearch, Group, Package, RotateCw, Scaling, Trash2 } from 'lucide-react';
import { useMemo } from 'react';
import { CardWarningBadge } from '@/components/library/cards/CardWarningBadge';
import { DraggableBrowserCard } from '@/components/library/cards/DraggableBrowserCard';
import { ContextMenu, cn, type MenuEntry, useContextMenu } from '@/components/ui';
import { NormalizeProgressBadge } from '@/components/video/NormalizeProgressBadge';
import type { BrowserSelection } from '@/hooks/library/useBrowserSelection';
import { useBrokenMediaCheck } from '@/hooks/media/useBrokenMediaCheck';
import { mediaCardItem } from '@/services/library/cardItems';
import { deleteFromLibrary } from '@/services/library/libraryDeleteService';
import { exportMediaPackage } from '@/services/media/mediaPackages';
import { useMediaFoldersStore } from '@/stores/media/mediaFoldersStore';
import { DEFAULT_ASPECT_BEHAVIOR } from '@/stores/media/mediaItems';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { createRendererLogger } from '@/utils/logger';

const log = createRendererLogger('MediaBrowser');

/**
 * The value is what gets stored for the item, while label and title are only what the menu shows.
 */
const SCALING_OPTIONS: Array<{ value: AspectBehavior; label: string; title: string }> = [
  { value: 'contain', label: 'Fit', title: 'Show the whole picture' },
  { value: 'cover', label: 'Fill', title: 'Fill the screen and crop the edges' },
  { value: 'fill', label: 'Stretch', title: 'Fill the screen and change the shape' },
];

interface MediaCardCellProps {
  item: MediaItem;
  selection: BrowserSelection;
  /** The items whose files this visit to the tab has already looked for. */
  checkedIds: Set<string>;
  /** Left out where nothing can be moved. */
  moveEntriesFor?(ids: readonly string[]): MenuEntry[];
  /**
   * Takes no ids: the browser works out the group from its own selection.
   */
  onAddAsGroup(): void;
  onRelink(item: MediaItem): void;
}

/**
 * A plain function and not a component, so it reads the store with getState and can't use hooks.
 */
function menuEntries({ item, selection, moveEntriesFor, onAddAsGroup }: MediaCardCellProps): MenuEntry[] {
  const { id, relPath, aspectBehavior = DEFAULT_ASPECT_BEHAVIOR } = item;
  const { rotateMedia, setMediaAspectBehavior } = useUnifiedStore.getState().media;
  // Grouping, moving and deleting follow this list. Rotating, scaling, revealing and exporting use
  // only the clicked item, even when several are selected.
  const ids = selection.targetsOf(id);
  const isSeveral = ids.length > 1;
  // Only a video can be held back here. Other types can be exported at once, and a video waits
  // until its normalizeState counts as playable everywhere.
  const isPreparing = item.type === 'video' && !playsEverywhere(item.normalizeState);

  // Takes value out of each option and passes the rest on as menu fields. An item without a
  // scaling of its own gets the tick on the default one.
  const scalings = SCALING_OPTIONS.map(({ value, ...option }) => ({
    ...option,
    checked: value === aspectBehavior,
    onSelect: () => void setMediaAspectBehavior(id, value),
  }));
  // Catches the failure here so that it ends up in the log and not as an unhandled rejection.
  const reveal = () =>
    window.mediaAPI
      .revealInFolder(relPath)
      .catch((error: unknown) => log.error('Failed to reveal in folder:', error));

  // An entry whose condition doesn't hold leaves false or undefined in the list, which the
  // MenuEntry type accepts. With one target and no folder to move to, the group and move entries
  // are gone and the rest keep their order.
  return [
    { type: 'header', label: 'Media Actions' },
    isSeveral && {
      label: `Add ${ids.length} as a group`,
      icon: Group,
      dataTour: 'mediabrowser.add-as-group',
      onSelect: onAddAsGroup,
    },
    { label: 'Rotate', icon: RotateCw, keepsOpen: true, onSelect: () => void rotateMedia(id, 'cw') },
    { label: 'Scaling', icon: Scaling, items: [{ type: 'header', label: 'Display Mode' }, ...scalings] },
    moveEntriesFor && {
      label: 'Move to folder',
      icon: FolderInput,
      dataTour: 'mediabrowser.menu-move-to-folder',
      items: moveEntriesFor(ids),
    },
    { type: 'separator' },
    { label: 'Reveal in Library Folder', icon: FolderSearch, onSelect: reveal },
    {
      label: 'Export as package…',
      icon: Package,
      dataTour: 'mediabrowser.export-package',
      disabled: isPreparing,
      title: isPreparing ? 'Still preparing this video' : undefined,
      onSelect: () => void exportMediaPackage(id),
    },
    { type: 'separator' },
    {
      label: isSeveral ? `Delete ${ids.length}` : 'Delete',
      icon: Trash2,
      danger: true,
      // Several targets go through the selection's own delete. A single one is deleted by id, so
      // the clicked card goes and not whatever else is selected.
      onSelect: () => void (isSeveral ? selection.deleteSelected() : deleteFromLibrary('media', [id])),
    },
  ];
}

export function MediaCardCell(props: MediaCardCellProps) {
  const { item, selection, onRelink } = props;
  // Built again only when the item object changes, so a new selection or an opened menu doesn't
  // produce a new card object.
  const card = useMemo(() => mediaCardItem(item), [item]);
  // Set while a move fades its items out. The cell only turns transparent and stays in the layout
  // until its row is gone from the list.
  const isLeaving = useMediaFoldersStore((state) => state.leavingIds.has(item.id));
  const { menuProps, onContextMenu } = useContextMenu();
  // The Set is shared by all the cells, so what was noted for an item outlives its cell when the
  // list unmounts it.
  useBrokenMediaCheck(item, props.checkedIds);

  // Falsy for an item that isn't broken, which also hides the error badge. For a broken one, a
  // double click and the badge do the same thing.
  const relink = item.broken && (() => onRelink(item));

  return (
    <div className={cn('transition-opacity', isLeaving && 'opacity-0')}>
      <DraggableBrowserCard
        item={card}
        onContextMenu={onContextMenu}
        onDoubleClick={relink}
        {...selection.cardProps(item.id)}
      >
        {item.type === 'video' && !item.broken && <NormalizeProgressBadge mediaId={item.id} />}
        {hasUnplayableSound(item) && !item.broken && (
          <CardWarningBadge
            position="top-left"
            title="Plays without sound: its sound format isn't supported"
          />
        )}
        {relink && (
          <CardWarningBadge position="top-right" tone="error" title="File not found" onClick={relink} />
        )}
      </DraggableBrowserCard>

      {menuProps.position && (
        <ContextMenu {...menuProps} items={menuEntries(props)} ariaLabel="Media browser context menu" />
      )}
    </div>
  );
}
