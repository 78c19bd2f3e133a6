/*
 * Puts together the Media tab: search, label filter, sorting, the folder path, the grid and a
 * footer for the selection. The grid hook turns library items, cloud-only items and folders into
 * one list of rows, and renderRow and heightOf choose by each row's kind. Selection and moving
 * work on ids, and both the footer and each card's menu get their move targets from
 * moveEntriesFor. A card with a missing file hands its item up to be relinked in a dialog.
 */
import type { MediaItem } from '@shared/media/mediaItem';
import { ArrowDownUp, FolderInput, FolderOpen, Group, Images, Import, SearchX } from 'lucide-react';
import { useCallback, useState } from 'react';
import { ActionsMenuButton } from '@/components/library/frame/ActionsMenuButton';
import { BrowserFooter } from '@/components/library/frame/BrowserFooter';
import { BrowserTab, PlaceholderCards } from '@/components/library/frame/BrowserTab';
import { DimmingList } from '@/components/library/frame/DimmingList';
import { LibraryLabelFilter, NoLabelMatches } from '@/components/library/frame/LibraryLabelFilter';
import { EmptyState, IconButton, Menu } from '@/components/ui';
import { useCanEditLibrary } from '@/hooks/account/useCanEditLibrary';
import { useBrowserSelection } from '@/hooks/library/useBrowserSelection';
import { useLabelFilter } from '@/hooks/library/useLabelFilter';
import { useSearchReport } from '@/hooks/library/useSearchReport';
import { useCloudOnlyMedia } from '@/hooks/media/useCloudOnlyMedia';
import { useMediaGridRows } from '@/hooks/media/useMediaGridRows';
import { addSelectionAsMediaGroup } from '@/services/media/addMediaGroup';
import { openAndImportMedia } from '@/services/media/importFiles';
import { folderCaption, type MediaGridRow } from '@/services/media/mediaGridRows';
import { useMediaFoldersStore } from '@/stores/media/mediaFoldersStore';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { BrokenMediaModal } from './BrokenMediaModal';
import { CloudMediaCard } from './CloudMediaCard';
import { FolderPathBar } from './FolderPathBar';
import { FOLDER_TILE_HEIGHT, FolderTile } from './FolderTile';
import { folderTargetEntries } from './folderTargets';
import { MediaCardCell } from './MediaCardCell';

/**
 * In pixels, added below a card while search results name their folders. A card 120 high then
 * takes a row of 140.
 */
const CAPTION_HEIGHT = 20;

const SORT_CHOICES = [
  { value: 'date', label: 'Date added' },
  { value: 'name', label: 'Name' },
  { value: 'type', label: 'Type' },
] as const;

export function MediaBrowser() {
  const media = useUnifiedStore((state) => state.media);
  const labels = useLabelFilter('media');
  const cloud = useCloudOnlyMedia();
  // rows is what the grid draws, with folders and spacers among them. scopedItems is the list of
  // media items that the selection, the group action and the search report work with.
  const { rows, scopedItems, searchQuery, searching, view } = useMediaGridRows(cloud.items, labels.apply);
  const selection = useBrowserSelection('media', scopedItems);
  // One Set that lives as long as the browser is mounted and is passed to each media card. It sits
  // in state without a setter because changes to it must not cause a render.
  const [checkedIds] = useState(() => new Set<string>());
  // The item whose file is being looked for. The dialog is mounted only while this is set, so it
  // starts from its idle state each time.
  const [relinking, setRelinking] = useState<MediaItem | null>(null);
  useSearchReport('media', searchQuery, scopedItems.length);

  const canEdit = useCanEditLibrary();
  // Without a folder there is nowhere to move to, so both the footer button and the entry in the
  // card menus are left out.
  const canMove = view.ready && canEdit && view.folders.length > 0;
  // Results come from all folders, so each card then needs a line that says where it lives. Inside
  // a folder that line would say the same on each card.
  const hasCaptions = searching && view.ready;

  function addAsGroup(): void {
    // Filtering the shown items, rather than looking up the selected ids one by one, puts the
    // group in the order of the grid and not in the order of clicking. The selection is kept when
    // nothing was added.
    if (addSelectionAsMediaGroup(scopedItems.filter(({ id }) => selection.selectedIds.includes(id))))
      selection.clear();
  }

  // While searching, the items may come from several folders, so no folder is named as the source
  // and none is left out of the targets. Otherwise the open folder is left out.
  const moveEntriesFor = (ids: readonly string[]) =>
    folderTargetEntries(ids.length, searching ? undefined : view.currentFolderId, async (folderId) => {
      // Reads the store at the moment of the pick. Fading out fits only a folder view, where a
      // moved item leaves the list; results from all folders can still contain it.
      const hasMoved = await useMediaFoldersStore
        .getState()
        .moveItems(ids, folderId, { fadeOut: !searching });
      // Compares the array itself, not its contents. A move that began with some other list of ids
      // leaves the selection as it is, and passing a copy of selectedIds here would stop it from
      // being cleared.
      if (hasMoved && ids === selection.selectedIds) selection.clear();
    });

  // Must agree with what renderRow draws. Folder tiles never carry a caption, so they keep their
  // fixed height in search too. The function stays the same between renders until hasCaptions
  // changes.
  const heightOf = useCallback(
    (row: MediaGridRow, cardHeight: number) =>
      row.gridKind === 'folder' ? FOLDER_TILE_HEIGHT : cardHeight + (hasCaptions ? CAPTION_HEIGHT : 0),
    [hasCaptions],
  );

  function renderRow(row: MediaGridRow) {
    // A spacer draws nothing but remains a row, so it still takes up its place and height in the
    // list.
    if (row.gridKind === 'spacer') return null;
    if (row.gridKind === 'folder')
      return <FolderTile folder={row.folder} count={row.count} canEdit={canEdit} />;

    return (
      <>
        {row.gridKind === 'cloud' ? (
          <CloudMediaCard item={row.item} onRequestDownload={cloud.requestDownload} />
        ) : (
          <MediaCardCell
            item={row.item}
            {...{ selection, checkedIds }}
            moveEntriesFor={canMove ? moveEntriesFor : undefined}
            onAddAsGroup={addAsGroup}
            onRelink={setRelinking}
          />
        )}
        {hasCaptions && (
          <p className="truncate px-0.5 pt-1 text-caption text-secondary">
            {folderCaption(view.folders, row.folderId)}
          </p>
        )}
      </>
    );
  }

  // Opening another folder, or starting or ending a search, changes the list's key and mounts a
  // new list. Changing the words of a running search or the sort order changes only resetKey, so
  // the same list stays mounted. With no rows, an active label filter is named as the reason
  // before the general messages get their turn. The footer counts the rows that carry an item, so
  // cloud cards count and folders don't.
  return (
    <BrowserTab
      title="Media"
      search={{
        value: media.searchQuery,
        onChange: media.setSearchQuery,
        placeholder: 'Search media (e.g., filename, clip)',
        'aria-label': 'Search media',
        'data-tour': 'mediabrowser.search-media',
      }}
      actions={
        <>
          <LibraryLabelFilter filter={labels} dataTour="mediabrowser.media-labels" />
          <Menu
            ariaLabel="Sort order"
            items={SORT_CHOICES.map(({ value, label }) => ({
              label,
              checked: value === media.sortBy,
              onSelect: () => media.setSortBy(value),
            }))}
            trigger={(trigger) => <IconButton {...trigger} icon={ArrowDownUp} size="sm" label="Sort order" />}
          />
          <ActionsMenuButton
            icon={Import}
            label="Import"
            ariaLabel="Import media files"
            dataTour="mediabrowser.media-import"
            actions={openAndImportMedia}
          />
        </>
      }
    >
      {view.ready && (
        <FolderPathBar {...{ searching, canEdit }} onClearSearch={() => media.setSearchQuery('')} />
      )}

      {rows.length > 0 ? (
        <DimmingList
          key={`${view.currentFolderId}|${searching}`}
          ariaLabel="Photos and videos"
          items={rows}
          resetKey={`${searchQuery}|${media.sortBy}`}
          heightOf={heightOf}
          renderItem={renderRow}
        />
      ) : labels.isActive ? (
        <NoLabelMatches filter={labels} none="photos or videos" all="photos and videos" />
      ) : (
        <NoMedia searching={searching} isInFolder={view.currentFolderId !== null} />
      )}

      <BrowserFooter kind="media" count={rows.filter((row) => 'item' in row).length} selection={selection}>
        {selection.selectedIds.length > 1 && (
          <IconButton
            icon={Group}
            size="sm"
            label="Add as a group"
            data-tour="mediabrowser.media-select-add-group"
            onClick={addAsGroup}
          />
        )}
        {canMove && (
          <Menu
            ariaLabel="Move to folder"
            items={moveEntriesFor(selection.selectedIds)}
            trigger={(trigger) => (
              <IconButton
                {...trigger}
                icon={FolderInput}
                size="sm"
                label="Move to folder"
                data-tour="mediabrowser.move-to-folder"
              />
            )}
          />
        )}
      </BrowserFooter>

      {relinking && <BrokenMediaModal item={relinking} onClose={() => setRelinking(null)} />}
    </BrowserTab>
  );
}

function NoMedia({ searching, isInFolder }: { searching: boolean; isInFolder: boolean }) {
  // Either sign is enough to end the wait: the items have loaded, or the start-up has finished.
  const isOpening = useUnifiedStore(({ media, init }) => !media.itemsLoaded && init.status !== 'ready');

  // Comes before the other cases so that a library still loading isn't shown as empty or as a
  // search without results.
  if (isOpening) return <PlaceholderCards />;
  if (searching)
    return <EmptyState icon={SearchX} title="Nothing matches" description="Try a different word." />;

  return isInFolder ? (
    <EmptyState
      icon={FolderOpen}
      title="This folder is empty"
      description="Select media in another folder, then choose Move to folder."
    />
  ) : (
    <EmptyState
      icon={Images}
      title="No photos or videos yet"
      description="Drop files here, or choose Import."
    />
  );
}
