/*
 * Draws the media grid as one line of text and compares it, using a small fixed library on disk
 * and in the cloud and a folder tree set through the store's applySnapshot. beforeEach returns to
 * the top level and restores the same four folders, so a test may open folders or replace the
 * tree.
 */
import type { MediaItem } from '@shared/media/mediaItem';
import { beforeEach, expect, it } from 'vitest';
import { useMediaFoldersStore } from '@/stores/media/mediaFoldersStore';
import { folderCaption, mediaGridRows } from './mediaGridRows';

const store = useMediaFoldersStore.getState;
const folder = (folderId: string, parentId: string | null = null) => ({ folderId, name: folderId, parentId });
const photo = (id: string): MediaItem => ({
  id,
  type: 'photo',
  name: id,
  ext: 'jpg',
  relPath: id,
  addedAt: 0,
});

/**
 * lily is in both lists and must show once, as the disk item. tomb is only in the cloud. lost is
 * broken on disk but present in the cloud, so its cloud card is the one expected.
 */
const all = {
  disk: [...['loose', 'lily', 'orphan'].map(photo), { ...photo('lost'), broken: true as const }],
  cloud: ['lily', 'tomb', 'lost'].map((localId) => ({
    id: `cloud-${localId}`,
    localId,
    byteSize: 1,
    title: '',
    isComing: false,
  })),
};

function sketch({ searching = false, columns = 2 } = {}): string {
  return mediaGridRows({ view: store(), all, filtered: all, searching, columns })
    .map((row) =>
      row.gridKind === 'folder'
        ? `${row.folder.name}(${row.count})`
        : row.gridKind === 'spacer'
          ? '_'
          : row.id,
    )
    .join(' ');
}

beforeEach(() => {
  store().openFolder(null);
  store().applySnapshot({
    folders: [folder('Lent'), folder('Easter'), folder('Advent'), folder('Stills', 'Easter')],
    placements: [
      { localId: 'lily', mediaId: 'cloud-lily', folderId: 'Easter' },
      { localId: null, mediaId: 'cloud-tomb', folderId: 'Easter' },
      { localId: 'orphan', mediaId: null, folderId: 'Unlisted' },
    ],
  });
});

it('lists sub-folders with their counts, then the media from a new line', () => {
  // Easter counts lily, tomb and its sub-folder Stills. orphan appears at the top level, as its
  // folder is not in the snapshot. Three tiles in two columns leave one cell for a spacer; a
  // single column leaves none.
  expect(sketch()).toBe('Advent(0) Easter(3) Lent(0) _ loose orphan cloud-lost');
  expect(sketch({ columns: 1 })).toBe('Advent(0) Easter(3) Lent(0) loose orphan cloud-lost');

  store().openFolder('Easter');
  expect(sketch()).toBe('Stills(0) _ lily cloud-tomb');
  expect(sketch({ searching: true })).toBe('loose lily orphan cloud-tomb cloud-lost');
});

it('moves up to the nearest folder that is left when the open one goes', () => {
  store().openFolder('Stills');
  store().startRename('Stills');
  // Stills is both open and being renamed when it vanishes, so its parent opens and the rename
  // ends.
  store().applySnapshot({ folders: [folder('Easter')], placements: [] });

  expect(store()).toMatchObject({ currentFolderId: 'Easter', renamingFolderId: null });
});

it('names the path to a folder, and ends on a loop of parents', () => {
  expect(folderCaption(store().folders, 'Stills')).toBe('In Media › Easter › Stills');
  // a and b are each other's parent, and each is named just once.
  expect(folderCaption([folder('a', 'b'), folder('b', 'a')], 'a')).toBe('In Media › b › a');
});
