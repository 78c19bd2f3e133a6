/*
 * Exercises the folder store, and the service that maps its keys to item ids, against a real test
 * database. The cases cover the order and deletion of folders, the limits, who is notified of
 * what, and items known by a local key, a cloud key or both. Keys starting with `l:` are local and
 * those with `m:` belong to the cloud.
 */
import { expect, it, vi } from 'vitest';
import { testLibrary } from '../testing/testLibrary';
import { MediaFolderService } from './MediaFolderService';
import { MediaFolderStore } from './MediaFolderStore';

const newStore = () => new MediaFolderStore(testLibrary().index.database);

it('keeps folders in creation order, and moves the contents of a deleted one up', () => {
  const store = newStore();
  // The padded name and the unknown parent are deliberate: the folder should come back trimmed and
  // at the top level.
  const easter = store.createFolder(' Easter ', 'no-such-folder');
  const friday = store.createFolder('Friday', easter.folderId);
  const evening = store.createFolder('Evening', friday.folderId);
  store.moveMedia(['l:1', 'l:2'], friday.folderId);
  store.renameFolder(easter.folderId, 'Holy Week');

  expect(easter).toMatchObject({ name: 'Easter', parentId: null });
  // The three are the folder Evening and the two media.
  expect(store.deleteFolder(friday.folderId)).toEqual({ movedCount: 3, upToFolderId: easter.folderId });
  expect(store.getState()).toEqual({
    folders: [
      { ...easter, name: 'Holy Week' },
      { ...evening, parentId: easter.folderId },
    ],
    placements: new Map([
      ['l:1', easter.folderId],
      ['l:2', easter.folderId],
    ]),
  });
});

it('refuses bad names and growth past the limits, but not a move within them', () => {
  const store = newStore();
  // `replaceState` checks no limits, so it can fill the tables directly. It leaves room for
  // exactly one more folder.
  store.replaceState({
    folders: Array.from({ length: 499 }, (_, position) => ({
      folderId: `f${position}`,
      name: 'F',
      parentId: null,
    })),
    placements: new Map(Array.from({ length: 10_000 }, (_, position) => [`l:${position}`, 'f0'])),
  });

  expect(() => store.createFolder('  ', null)).toThrow('FOLDER_NAME_EMPTY');
  expect(() => store.renameFolder('f0', 'x'.repeat(61))).toThrow('FOLDER_NAME_TOO_LONG');
  // Sixty characters are still allowed, and this folder takes the last free place.
  store.createFolder('x'.repeat(60), null);
  expect(() => store.createFolder('One more', null)).toThrow('FOLDER_LIMIT');

  // One known and one new key would make 10,001 placements. The whole move is refused, so `l:0`
  // must still be in `f0` below.
  expect(() => store.moveMedia(['l:0', 'l:new'], 'f1')).toThrow('PLACEMENT_LIMIT');
  store.moveMedia(['l:1'], 'f1');
  expect([...store.getState().placements.values()].slice(0, 2)).toEqual(['f0', 'f1']);
});

it('announces real changes only, and only the operator’s as local edits', () => {
  const store = newStore();
  const [onChange, onLocalEdit] = [vi.fn(), vi.fn()];
  new MediaFolderService(store).onChanged(onChange);
  store.onLocalEdit(onLocalEdit);

  const { folderId } = store.createFolder('Easter', null);
  // Trimmed, this is the name the folder already has, so it counts as no change, like the empty
  // move and the unknown folder after it.
  store.renameFolder(folderId, 'Easter ');
  store.moveMedia([], folderId);
  store.deleteFolder('unknown');
  store.clear();

  // Creating and clearing both change rows, but only creating is a local edit.
  expect([onChange.mock.calls.length, onLocalEdit.mock.calls.length]).toEqual([2, 1]);
});

it('has an item back in its folder that was deleted in the cloud and restored', () => {
  const service = new MediaFolderService(newStore());
  const { folderId } = service.store.createFolder('Easter', null);
  service.store.moveMedia(['m:cloud', 'm:other'], folderId);

  service.keepPlaces([
    ['local', 'cloud'],
    ['unplaced', 'nowhere'],
  ]);
  expect(service.snapshot().placements).toContainEqual({ localId: 'local', mediaId: null, folderId });
  // The two cloud placements stay and one local key joins them. The second pair adds nothing, as
  // its cloud id has no placement.
  expect(service.store.getState().placements.size).toBe(3);
});

it('shows an item that holds both keys once, and moves both', () => {
  const service = new MediaFolderService(newStore());
  const before = service.store.createFolder('Before', null).folderId;
  const after = service.store.createFolder('After', null).folderId;
  service.moveLocal(['local'], before);

  service.setLedger({ mediaIdForLocal: () => 'cloud', localIdForMedia: () => 'local' });
  // The item now has its local key in Before and its cloud key in After, and the cloud key should
  // win.
  service.store.moveMedia(['m:cloud'], after);
  expect(service.snapshot().placements).toEqual([{ localId: 'local', mediaId: 'cloud', folderId: after }]);

  service.moveLocal(['local'], null);
  // Had only the cloud key been removed, the local one would show the item in Before again.
  expect(service.snapshot().placements).toEqual([]);
});
