/*
 * Lays out the media library as one flat list of grid rows: folder tiles, blank spacers, items on
 * disk and items shown from the cloud. itemRows merges the two media lists and looks up each
 * item's folder in the view. mediaGridRows returns that list whole for a search or while the view
 * is not ready; otherwise it narrows the list to the open folder and puts tiles and spacers in
 * front.
 */
import type { MediaItem } from '@shared/media/mediaItem';
import type { MediaFolder } from '@shared/mediaFolders/types';
import type { CloudOnlyItem } from '@shared/sync/media';
import { compareLibraryNames } from '@shared/utils/compareLibraryNames';
import type { FolderView } from '@/stores/media/mediaFoldersStore';
import { bestMatches, searchableText } from '@/utils/library/textSearch';
import { childFoldersOf, folderPathOf, MEDIA_ROOT_LABEL } from '@/utils/media/folderTree';

export type MediaGridRow = { id: string } & (
  | { gridKind: 'folder'; folder: MediaFolder; count: number }
  | { gridKind: 'spacer' }
  | { gridKind: 'disk'; item: MediaItem; folderId?: string }
  | { gridKind: 'cloud'; item: CloudOnlyItem; folderId?: string }
);

interface MediaLists {
  disk: readonly MediaItem[];
  cloud: readonly CloudOnlyItem[];
}

interface GridInput {
  view: FolderView;
  /** Everything that can be listed, which is what the folder tiles count. */
  all: MediaLists;
  /** What the search and the filters leave. */
  filtered: MediaLists;
  searching: boolean;
  columns: number;
}

export function searchCloudItems(items: readonly CloudOnlyItem[], query: string): readonly CloudOnlyItem[] {
  const sorted = items.toSorted((a, b) => compareLibraryNames(a.title ?? '', b.title ?? ''));
  return bestMatches(sorted, query, ({ title = '' }) => [searchableText(title)]);
}

function itemRows({ disk, cloud }: MediaLists, view: FolderView) {
  // A file that was lost here and is in the cloud is one card, from which it is fetched again.
  const inCloud = new Set(cloud.map(({ localId }) => localId));
  // A broken item gives way only if the cloud has it too; otherwise it keeps its disk row.
  const here = disk.filter(({ id, broken }) => !broken || !inCloud.has(id));
  // Built from what is left rather than from the full disk list: an intact file hides its cloud
  // twin, while the twin of a lost one passes the filter below.
  const hereIds = new Set(here.map(({ id }) => id));

  return [
    ...here.map((item) => ({
      gridKind: 'disk' as const,
      id: item.id,
      item,
      folderId: view.folderIdByLocalId.get(item.id),
    })),
    ...cloud
      .filter(({ localId }) => !hereIds.has(localId))
      .map((item) => ({
        gridKind: 'cloud' as const,
        id: item.id,
        item,
        folderId: view.folderIdByMediaId.get(item.id),
      })),
  ];
}

/** While browsing: the open folder's sub-folders, then its media from a new line. While searching: every match. */
export function mediaGridRows({ view, all, filtered, searching, columns }: GridInput): MediaGridRow[] {
  if (searching || !view.ready) return itemRows(filtered, view);

  // An item without a folder counts as null, which is also what currentFolderId holds at the top
  // level.
  const items = itemRows(filtered, view).filter(({ folderId = null }) => folderId === view.currentFolderId);
  // One entry for each item and sub-folder, naming the folder directly around it, so a count
  // leaves out what lies deeper. Using all instead of filtered keeps the counts steady when a
  // filter hides items.
  const homes = [
    ...itemRows(all, view).map((row) => row.folderId),
    ...view.folders.map((folder) => folder.parentId),
  ];
  const contents = Map.groupBy(homes, (folderId) => folderId);

  // The prefixes on tile and spacer ids keep them apart from the media ids in the same list.
  const tiles = childFoldersOf(view.folders, view.currentFolderId).map((folder) => ({
    gridKind: 'folder' as const,
    id: `folder:${folder.folderId}`,
    folder,
    count: contents.get(folder.folderId)?.length ?? 0,
  }));
  // Fills the last line of tiles: with 4 columns, 6 tiles leave 2 over, so 4 - 2 = 2 spacers
  // follow. With 8 tiles the outer remainder turns 4 into 0, avoiding a whole blank line. Without
  // items nothing needs a new line.
  const spacers = Array.from(
    { length: items.length > 0 ? (columns - (tiles.length % columns)) % columns : 0 },
    (_, position) => ({ gridKind: 'spacer' as const, id: `spacer:${position}` }),
  );

  return [...tiles, ...spacers, ...items];
}

/** "In Media › Easter › Stills". */
export function folderCaption(folders: readonly MediaFolder[], folderId: string | undefined): string {
  return `In ${[MEDIA_ROOT_LABEL, ...folderPathOf(folders, folderId).map(({ name }) => name)].join(' › ')}`;
}
