/*
 * Checks the listing service against real folders and a real index, and tells its two routes apart
 * by counting calls to `walkLibrary`, which is spied on but still runs. Several cases list once to
 * fill the index, change something on disk or in the rows, and list again.
 */
import { mkdirSync, rmSync, utimesSync } from 'node:fs';
import { join } from 'node:path';
import { writeFiles } from '@backend/testing/writeFiles';
import { placeholderVideoInfo } from '@shared/media/manifest';
import { expect, it, vi } from 'vitest';
import { walkLibrary } from './libraryWalk';
import { MediaImportService } from './MediaImportService';
import { MediaItemMutationService } from './MediaItemMutationService';
import { MediaListingService } from './MediaListingService';
import { testLibrary } from './testing/testLibrary';

vi.mock('./libraryWalk', { spy: true });

function setUp() {
  // The spy outlives a case, so its call count is cleared before a new library is listed.
  vi.mocked(walkLibrary).mockReset();

  const library = testLibrary();
  const queued: string[] = [];
  const listing = new MediaListingService(library, ({ id }) => queued.push(id));

  return { ...library, queued, list: () => listing.list() };
}

it('gives the same answer from a walk, from the index, and without an index', async () => {
  const { root, putItem, list } = setUp();
  const master = { file: 'original.webm', bytes: 6, sha256: null };
  putItem('photo', 'original.jpg', { display: { rotation: 0 }, origin: 'store' });
  putItem('video', master.file, {
    parts: { master, proxy720: { ...master, file: 'proxy720.mp4' } },
    video: { ...placeholderVideoInfo('done'), width: 1280, canBeTransparent: true },
    derivedFrom: { mediaId: 'a', recipe: 'video', adjust: {}, localOnly: true },
  });
  // A video row without a thumbnail still holds, so this must not force a second walk.
  rmSync(join(root, 'video/thumb4.webp'));
  writeFiles(root, { '.undo-staging/gone/original.jpg': '', 'loose.jpg': '' });

  const walked = await list();

  expect(await list()).toStrictEqual(walked);
  // One walk for two listings: the first filled the index and the second was answered from it.
  // This has to precede the listing without an index, which walks again.
  expect(walkLibrary).toHaveBeenCalledOnce();
  expect(await new MediaListingService({ root, index: null }, () => {}).list()).toStrictEqual(walked);
  expect(walked).toMatchObject([
    { id: 'photo', rotation: 0, origin: 'store', thumbRelPath: 'media-library/photo/thumb4.webp' },
    {
      id: 'video',
      videoWidth: 1280,
      alpha: true,
      normalizeState: 'done',
      proxyRelPath: 'media-library/video/proxy720.mp4',
      derivedFrom: { mediaId: 'a', localOnly: true },
    },
  ]);
});

it('notices what happened behind the index, and keeps the dates it knows', async () => {
  const { root, index, putItem, list, queued } = setUp();
  for (const id of ['broken', 'gone', 'thumbless']) putItem(id);
  const [, , before] = await list();

  rmSync(join(root, 'gone'), { recursive: true });
  rmSync(join(root, 'broken/original.jpg'));
  writeFiles(root, { 'thumbless/thumb4.webp': 'x'.repeat(99) });
  // One second past 1970, so an `addedAt` taken afresh from the file would differ from the one the
  // index holds.
  utimesSync(join(root, 'thumbless/original.jpg'), 1, 1);
  putItem('restored');
  // Folders and rows both number three here, but `restored` has no row, so only two match and the
  // index is passed over for a walk.
  const items = await list();

  expect(items.map(({ id, broken, thumbRelPath }) => [id, broken, Boolean(thumbRelPath)])).toEqual([
    ['broken', true, false],
    ['restored', undefined, true],
    ['thumbless', undefined, false],
  ]);
  expect(items[2]?.addedAt).toBe(before?.addedAt);
  expect(queued).toEqual(['thumbless']);
  expect(index.getIds()).toEqual(new Set(['broken', 'restored', 'thumbless']));
});

it('repairs a row whose path leads elsewhere, and skips a folder that was never an item', async () => {
  const { root, index, putItem, list } = setUp();
  putItem('a');
  await list();

  // The path no longer equals `media-library/a/original.jpg`, the one built from the id and the
  // file name, so the row fails its check and a walk rewrites it.
  index.database.exec("UPDATE media SET rel_path = '../elsewhere/original.jpg'");
  expect(await list()).toMatchObject([{ relPath: 'media-library/a/original.jpg' }]);

  mkdirSync(join(root, 'foreign'));
  expect(await list()).toHaveLength(1);
});

it('does not undo an import or a rotation that happens during a walk', async () => {
  const library = setUp();
  const { walkLibrary: realWalk } = await vi.importActual<typeof import('./libraryWalk')>('./libraryWalk');
  library.putItem('a');
  await library.list();
  // `b` has a folder but no row, which forces the second listing to walk; otherwise the mock below
  // would not run.
  library.putItem('b');

  // Both changes land after the folders were read and before the index is reconciled. The walk's
  // result therefore lacks `new.mp4` and holds the old rotation of `a`; rows that differ from
  // those read at the start must be spared.
  vi.mocked(walkLibrary).mockImplementationOnce(async (...args) => {
    const walked = await realWalk(...args);
    await new MediaImportService(library).importFromPath(library.sourceFile('new.mp4', 'frames'));
    await new MediaItemMutationService(library).updateDisplaySettings('a', { rotation: 90 });
    return walked;
  });
  await library.list();

  expect(
    library.index
      .getAll()
      .map(({ name }) => name)
      .sort(),
  ).toEqual(['a', 'b', 'new.mp4']);
  expect(library.index.get('a')?.rotation).toBe(90);
});

it('gives items without a name their date, numbered within a day and a type', async () => {
  const { root, list } = setUp();
  const hours = { 'a/original.jpg': 15, 'b/original.jpg': 9, 'c/original.mp4': 12 };

  for (const [relPath, hour] of Object.entries(hours)) {
    writeFiles(root, { [relPath]: '' });
    utimesSync(join(root, relPath), new Date(), new Date(2025, 11, 4, hour));
  }

  // `a` is dated 15:00 and `b` 09:00, so `a` gets the (2) although it is listed first. The video
  // is counted apart from the photos and stays without a number.
  expect((await list()).map(({ name }) => name)).toEqual([
    'Photo · Dec 4, 2025 (2)',
    'Photo · Dec 4, 2025',
    'Video · Dec 4, 2025',
  ]);
});
