/*
 * Exercises single-file access and the missing-file check against a library on disk in which item
 * `a` holds a six-byte photo master reading "master". The first three tests go through the
 * service, which answers null or false for a path it refuses but throws when existence cannot be
 * told. The presence tests call the missing-file check directly. Its cloud reader counts how often
 * it is asked, so a case that looks at the first check needs a reader of its own.
 */
import { symlinkSync } from 'node:fs';
import { join } from 'node:path';
import { writeFiles } from '@backend/testing/writeFiles';
import { describe, expect, it, vi } from 'vitest';
import { MediaListingService } from '../MediaListingService';
import { testLibrary } from '../testing/testLibrary';
import { createCloudSupplyReader, type MediaLocalSupply } from './cloudSupply';
import { MediaFileAccessService } from './MediaFileAccessService';
import { findMissingRelPaths } from './mediaFilePresence';

const MASTER = 'media-library/a/original.jpg';

function setUp() {
  const library = testLibrary();
  library.putItem('a');

  return { ...library, files: new MediaFileAccessService(library.userData, { showItemInFolder: vi.fn() }) };
}

it('hands out media, and no other file of the data folder', async () => {
  const { files, userData, root } = setUp();
  // The link sits in a served item folder and has a picture's name, so only following it shows
  // that it ends at the database.
  symlinkSync(join(userData, 'library.db'), join(root, 'a/link.jpg'));

  expect(await files.getBlobData(MASTER)).toEqual(new TextEncoder().encode('master'));
  expect(await files.getThumbUrl(MASTER)).toBe(`data:image/webp;base64,${btoa('master')}`);

  // In order: a file beside the library folder, a climb out of it, the link, an absolute path to a
  // master that is served under its relative path, and an empty path.
  for (const relPath of [
    'library.db',
    'media-library/../library.db',
    'media-library/a/link.jpg',
    join(userData, MASTER),
    '',
  ]) {
    expect([
      await files.getBlobData(relPath),
      await files.getThumbUrl(relPath),
      await files.preloadChunk(relPath),
    ]).toEqual([null, null, false]);
  }
});

it('counts a preloaded file once, by the bytes it really has', async () => {
  const { files } = setUp();

  // Both calls overlap, and the second asks for far more than the file holds. One item of 6 bytes
  // shows that neither the second call nor the requested size was counted.
  expect(await Promise.all([files.preloadChunk(MASTER), files.preloadChunk(MASTER, 2 ** 40)])).toEqual([
    true,
    true,
  ]);
  expect(files.firstChunks.getStats()).toMatchObject({ itemCount: 1, currentSize: 6, maxSizeMB: '100.00' });
});

it('says missing only when it knows, and finds an item in a library folder that was renamed', async () => {
  const { files, userData } = setUp();
  // Only the first folder's name looks like a library, so `b` can be found again while `c` stays
  // lost although its file exists.
  writeFiles(userData, { 'media-library copy/b/original.mp4': '', 'other/c/original.mp4': '' });

  expect([
    await files.checkFileExists(MASTER),
    await files.checkFileExists('media-library/b/original.mp4'),
  ]).toEqual([true, false]);
  // The refusal is not an ENOENT error, so it is passed on instead of being answered as false.
  await expect(files.checkFileExists('/etc/hostname')).rejects.toThrow();

  // The backslashes are normalised first. The search then tries the old place and the sibling
  // folders, and answers with an absolute path.
  expect(await files.searchForFile('media-library\\b\\original.mp4')).toBe(
    join(userData, 'media-library copy/b/original.mp4'),
  );
  expect(await files.searchForFile('media-library/c/original.mp4')).toBeNull();
  // Sanitising refuses the climb before any search, so the existing `b` is not offered.
  expect(await files.searchForFile('../b/original.mp4')).toBeNull();
});

describe('presence', () => {
  const missing = async (
    ...[paths, ...rest]: [string[], string, Parameters<typeof findMissingRelPaths>[2]?]
  ) => [...(await findMissingRelPaths(new Set(paths), ...rest))];

  it('recovers a video by its id as playback does, but not a photo', async () => {
    const library = setUp();
    const { userData, index, putItem } = library;
    const stale = 'media-library/v/original.mov';
    const sources = { index, cloud: createCloudSupplyReader(() => null) };
    putItem('v', 'original.mp4');

    // Without an index, the id in the stale path is enough to reach `original.mp4` in folder `v`.
    // The last path fails for a reason other than absence and is therefore left out.
    expect(
      await missing(
        [MASTER, stale, 'media-library/a/original.png', 'elsewhere.png', '/untestable'],
        userData,
      ),
    ).toEqual(['media-library/a/original.png', 'elsewhere.png']);
    // An index without a row for `v` overrules the folder on disk. Listing the library then adds
    // the row, and the same path counts as recoverable.
    expect(await missing([stale], userData, sources)).toEqual([stale]);

    await new MediaListingService(library, () => {}).list();
    expect(await missing([stale], userData, sources)).toEqual([]);
  });

  // Only `x` is incoming. Offline, both files are missing from the start; with sync stopped or its
  // list incomplete, the first check reports none, and later ones report two or one.
  it.each<[Partial<MediaLocalSupply>, number, number]>([
    [{ online: false }, 2, 2],
    [{ running: false }, 0, 2],
    [{ listComplete: false }, 0, 1],
    [{}, 1, 1],
  ])(
    'with sync at %j, misses %i of two files at the first check and %i later',
    async (state, first, later) => {
      const { userData } = setUp();
      const supply = {
        running: true,
        online: true,
        listComplete: true,
        incomingLocalIds: ['x'],
        checkingIds: [],
        ...state,
      };
      const sources = { index: null, cloud: createCloudSupplyReader(() => supply) };
      const check = () =>
        missing(['media-library/x/original.jpg', 'media-library/y/original.jpg'], userData, sources);

      // The first check has to finish before the second starts, since the reader treats only its
      // first call leniently.
      expect([(await check()).length, (await check()).length]).toEqual([first, later]);
    },
  );
});
