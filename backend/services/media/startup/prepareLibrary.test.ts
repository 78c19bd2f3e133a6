/*
 * Runs the launch work on a real folder tree with an index and then looks at what is left on disk
 * and in the rows. Each test lays out files first, calls `launch` once or twice, and compares
 * contents rather than ids, because a re-imported master gets a new folder. A second launch shows
 * whether a step is done for good or is tried again.
 */
import { existsSync, readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { writeFiles } from '@backend/testing/writeFiles';
import { expect, it } from 'vitest';
import { hashFileMediaId } from '../item/hashFileSha256';
import { readManifest } from '../item/mediaPackage';
import { MediaImportService } from '../MediaImportService';
import { testLibrary } from '../testing/testLibrary';
import { prepareLibrary } from './prepareLibrary';

/**
 * `launch` builds a new import service each time, as a restart would, while the folder and the
 * index carry over. `masters` goes through the index to the files, so a row without a file makes
 * it throw, and a file without a row is missing from the list.
 */
function setUp() {
  const library = testLibrary();
  const { userData, index } = library;

  return {
    ...library,
    launch: () => prepareLibrary(library, new MediaImportService(library), join(userData, 'chosen')),
    masters: () =>
      index
        .getAll()
        .map(({ relPath }) => readFileSync(join(userData, relPath), 'utf8'))
        .sort(),
  };
}

// `staged` has its master only in the staging folder. `clash` has one on each side under the same
// name, so the live one is staged as `clash_` and neither overwrites the other. Both masters of
// `two` become items, and `master` is the content of the item that was already current.
it('carries every old master over once, including those that a killed run left on either side', async () => {
  const { root, index, putItem, launch, masters } = setUp();
  putItem('current');
  putItem('.recently-deleted/current-trash');
  writeFiles(root, {
    'plain/original.mp4': 'plain',
    'plain/meta.json': '{}',
    'two/original.mov': 'first of two',
    'two/original.mp4': 'second of two',
    'staged/meta.json': '{}',
    '.migrate-v1/staged/original.mp4': 'staged',
    'clash/original.mp4': 'live side',
    '.migrate-v1/clash/original.mp4': 'staged side',
    '.recently-deleted/old-trash/original.mp4': 'given up',
  });

  expect([await launch(), await launch()]).toEqual([{ migrated: true }, { migrated: false }]);

  expect(masters()).toEqual([
    'first of two',
    'live side',
    'master',
    'plain',
    'second of two',
    'staged',
    'staged side',
  ]);
  // The root holds only the trash and the folders of indexed items, so the old folders and
  // `.migrate-v1` are both gone.
  expect(readdirSync(root)).toEqual(['.recently-deleted', ...index.getIds()].sort());
  expect(readdirSync(join(root, '.recently-deleted'))).toEqual(['current-trash']);
});

// Masters are handled in sorted order, so `a` fails before `b` gets its turn. The first launch
// reports a migration because `b` came through; the second retries `a` alone, imports nothing and
// reports none.
it('keeps a master that is refused, and lets the later ones through', async () => {
  const { root, index, launch, masters } = setUp();
  writeFiles(root, { 'a/original.avi': 'refused', 'b/original.mp4': 'later' });

  expect([await launch(), await launch()]).toEqual([{ migrated: true }, { migrated: false }]);

  expect(masters()).toEqual(['later']);
  expect(readFileSync(join(root, '.migrate-v1/a/original.avi'), 'utf8')).toBe('refused');
  // The version is written only when nothing was refused or left unstaged, so its absence is what
  // makes the next launch try again.
  expect(index.getMeta('layoutVersion')).toBeNull();
});

// A plain file sits where the staging folder belongs, so no master can be moved there. The folder
// `a` still has its master and therefore must not be removed as emptied; it must also be reachable
// through the index afterwards.
it('does not sweep a folder whose master could not be staged', async () => {
  const { root, launch, masters } = setUp();
  writeFiles(root, { 'a/original.mp4': 'stuck', '.migrate-v1': 'a file in the way' });

  await launch();

  expect(masters()).toEqual(['stuck']);
});

it('clears away an import that a quit cut off, and nothing that may be an item', async () => {
  const { root, putItem, launch } = setUp();
  // This first launch gets the one-time steps out of the way, so the second one shows what happens
  // to an unfinished import on an ordinary start.
  await launch();
  putItem('whole');
  // `cut-off` holds nothing but a dot file and goes. `lost` has no master either, but its
  // `item.json` may belong to an item, so the folder has to stay.
  writeFiles(root, {
    'cut-off/.original.mp4.tmp': 'half a video',
    'lost/.original.mp4.tmp': '',
    'lost/item.json': '{}',
  });

  await launch();

  expect(readdirSync(root).sort()).toEqual(['lost', 'whole']);
});

it('retags the sample photos by their bytes, in the library and in the trash', async () => {
  const { root, userData, index, putItem, sourceFile, launch } = setUp();
  // The folder name is the id computed from the sample's bytes, and that is what ties an item to a
  // sample.
  const live = await hashFileMediaId(sourceFile('dawn.jpg', 'dawn'));
  const trashed = `.recently-deleted/${await hashFileMediaId(sourceFile('dusk.JPG', 'dusk'))}`;
  putItem(live, 'original.jpg', { name: 'Dawn.jpg', origin: 'store' });
  putItem(trashed, 'original.jpg', { name: 'dusk.jpg', origin: 'store' });
  // Has the name of a sample but an id that matches none, so it must keep its origin `store`.
  putItem('namesake', 'original.jpg', { name: 'dawn.jpg', origin: 'store' });

  await launch();
  const manifests = await Promise.all(
    [live, trashed, 'namesake'].map((folder) => readManifest(join(root, folder))),
  );

  expect(manifests.map(({ origin }) => origin)).toEqual(['sample', 'sample', 'store']);
  // The manifest and the index row both carry the origin, and both have to change.
  expect(index.get(live)?.origin).toBe('sample');
  // The marker is written only if no item failed, and it keeps later launches from repeating the
  // work.
  expect(existsSync(join(userData, 'migrations/media-sample-retag-v1.done'))).toBe(true);
});
