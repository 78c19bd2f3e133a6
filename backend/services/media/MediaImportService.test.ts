/*
 * Runs the import service against a test library and checks both the answers and what is left on
 * disk. The cases follow an item's life: first import, refusal, failure midway, and relinking
 * after its master was lost. Renaming and hashing are spied on, so they do their real work until a
 * test queues a failure for one call. Two rules recur: a failed first import leaves no folder, and
 * the same bytes lead back to the same item.
 */
import { createHash } from 'node:crypto';
import { cpSync, mkdirSync, readdirSync, readFileSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { renameWithRetry } from '@backend/utils/files/renameWithRetry';
import {
  PICTURE_DECODE_FAILED_MESSAGE,
  SOURCE_GONE_MESSAGE,
  SOURCE_UNREADABLE_MESSAGE,
  UNPLAYABLE_VIDEO_MESSAGE,
  UNSUPPORTED_MEDIA_TYPE_MESSAGE,
} from '@shared/media/importMessages';
import sharp from 'sharp';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { notifyMediaImported } from '../sync/mediaSyncHooks';
import { hashFileMediaId } from './item/hashFileSha256';
import { readManifest, setDisplay, setName } from './item/mediaPackage';
import { MediaImportService } from './MediaImportService';
import { phonePhoto, picture } from './testing/pictures';
import { testLibrary } from './testing/testLibrary';

vi.mock('../sync/mediaSyncHooks');
vi.mock('@backend/utils/files/renameWithRetry', { spy: true });
vi.mock('./item/hashFileSha256', { spy: true });

// Also drops one-time behaviours that a test queued but did not use, which would otherwise fail a
// rename in the next test.
beforeEach(() => {
  vi.resetAllMocks();
});

function setUp() {
  const library = testLibrary();
  return { ...library, importer: new MediaImportService(library) };
}

/** The manifest's rename goes through; the master's, which follows it, does not. */
async function failTheMasterRename() {
  const { rename } = await import('node:fs/promises');
  // The queue depends on the order of the renames: the first call is the manifest's, the second
  // the master's. If the service swapped them, the tests would fail at another step than they mean
  // to.
  vi.mocked(renameWithRetry)
    .mockImplementationOnce((from, to) => rename(from, to))
    .mockRejectedValueOnce(new Error('disk full'));
}

it('names a photo by the bytes that were chosen, and keeps one item however often they arrive', async () => {
  const { importer, sourceFile, root, index } = setUp();
  const bytes = await phonePhoto(6);
  const id = createHash('sha256').update(bytes).digest('hex').slice(0, 16);
  const path = sourceFile('IMG_1.JPEG', bytes);

  // Both imports start before either has finished, so this covers a race as well as a repeat.
  const [item, twin] = await Promise.all([importer.importFromPath(path), importer.importFromPath(path)]);
  // An .avi is refused when its bytes are new, but known bytes give back the stored item under its
  // first name.
  const underAnotherName = await importer.importFromPath(sourceFile('renamed.avi', bytes));

  expect(item).toMatchObject({
    id,
    type: 'photo',
    name: 'IMG_1.jpg',
    relPath: `media-library/${id}/original.jpg`,
    thumbRelPath: `media-library/${id}/thumb4.webp`,
  });
  expect([twin.id, underAnotherName.name]).toEqual([id, 'IMG_1.jpg']);
  expect(readdirSync(join(root, id))).toEqual(['item.json', 'original.jpg', 'thumb4.webp']);
  expect(index.getAll()).toHaveLength(1);
  expect(notifyMediaImported).toHaveBeenCalledExactlyOnceWith(id);
});

// 1920 by 1080 is divided by 6 and 2000 by 500 by 6.25, both to a width of 320. A picture of 2 by
// 2 is not enlarged.
it.each([
  [1920, 1080, 320, 180],
  [2000, 500, 320, 80],
  [2, 2, 2, 2],
])('gives a %i by %i photo a thumbnail of %i by %i', async (width, height, ...expected) => {
  const { importer, sourceFile, userData } = setUp();
  const item = await importer.importFromPath(
    sourceFile('a.png', await picture(width, height).png().toBuffer()),
  );
  const { info } = await sharp(readFileSync(join(userData, item.thumbRelPath ?? '')))
    .raw()
    .toBuffer({ resolveWithObject: true });

  expect([info.width, info.height]).toEqual(expected);
});

it('copies a video as it is, without an index too', async () => {
  const { sourceFile, root, userData } = setUp();
  const item = await new MediaImportService({ root, index: null }).importFromPath(
    sourceFile('Loop.MOV', 'frames'),
  );

  // The name keeps the spelling of the chosen file, while `ext` is in lower case.
  expect(item).toMatchObject({ type: 'video', name: 'Loop.MOV', ext: 'mov', normalizeState: 'pending' });
  expect(readFileSync(join(userData, item.relPath), 'utf8')).toBe('frames');
});

it.each([
  ['old.avi', UNPLAYABLE_VIDEO_MESSAGE],
  ['pack.ovv', UNSUPPORTED_MEDIA_TYPE_MESSAGE],
  ['README', UNSUPPORTED_MEDIA_TYPE_MESSAGE],
  ['text.png', PICTURE_DECODE_FAILED_MESSAGE],
  ['folder.mp4/inner', 'Invalid file path'],
])('refuses %s and leaves no folder', async (name, message) => {
  const { importer, sourceFile, root } = setUp();

  // For the last case the pattern cuts off "/inner", with either path separator, so the import
  // gets a folder whose name ends like a video's.
  await expect(importer.importFromPath(sourceFile(name, 'bytes').replace(/.inner$/, ''))).rejects.toThrow(
    message,
  );
  expect(readdirSync(root)).toEqual([]);
});

it('says plainly that the stick was pulled out, before the copy or in the middle of it', async () => {
  const { importer, sourceFile } = setUp();
  const path = sourceFile('testimony.mp4', 'frames');
  // The first import loses its source during a rename, and the error itself speaks only of input
  // and output. The message must therefore come from the source being gone. The second import
  // starts without the file.
  vi.mocked(renameWithRetry).mockImplementationOnce(async () => {
    rmSync(path);
    throw new Error('EIO: i/o error, copyfile');
  });

  await expect(importer.importFromPath(path)).rejects.toThrow(SOURCE_GONE_MESSAGE);
  await expect(importer.importFromPath(path)).rejects.toThrow(SOURCE_GONE_MESSAGE);
});

it('tells what to do about a file that is locked, or that a cloud drive has not brought here', async () => {
  const { importer, sourceFile } = setUp();
  const locked = Object.assign(new Error("EBUSY: resource busy or locked, open 'C:\\a.mp4'"), {
    code: 'EBUSY',
  });
  vi.mocked(hashFileMediaId).mockRejectedValueOnce(locked);

  await expect(importer.importFromPath(sourceFile('a.mp4', 'frames'))).rejects.toThrow(
    SOURCE_UNREADABLE_MESSAGE,
  );
});

// The manifest is already in place when the master fails, so the clean-up has to remove that too.
it('leaves no folder when the master cannot be put in place', async () => {
  const { importer, sourceFile, root } = setUp();
  await failTheMasterRename();

  await expect(importer.importFromPath(sourceFile('a.mp4', 'frames'))).rejects.toThrow('disk full');
  expect(readdirSync(root)).toEqual([]);
});

describe('relinking an item whose master is gone', () => {
  async function brokenItem() {
    const library = setUp();
    const path = library.sourceFile('a.mp4', 'frames');
    const item = await library.importer.importFromPath(path, 'sample');
    const itemDir = join(library.root, item.id);

    // Name and rotation are changed after the import, so a relink that wrote a new manifest from
    // the file would lose them and be noticed.
    await setName(itemDir, 'Clouds');
    const manifest = await setDisplay(itemDir, { rotation: 90 });
    rmSync(join(itemDir, 'original.mp4'));

    // Passes no origin, so "sample" can only come from the stored manifest.
    return { item, itemDir, manifest, relink: () => library.importer.importFromPath(path) };
  }

  it('keeps its name, rotation, origin and date', async () => {
    const { item, relink } = await brokenItem();

    expect(await relink()).toEqual({ ...item, name: 'Clouds', rotation: 90, origin: 'sample' });
  });

  // "." stands for the item's folder itself, so in that case the manifest and thumbnail are lost
  // along with the master.
  it.each(['original.jpg', '.'])(
    'takes it back from a copy of the library, when "%s" was lost',
    async (lost) => {
      const { importer, sourceFile, root, index } = setUp();
      const item = await importer.importFromPath(sourceFile('Dawn.jpg', await phonePhoto(6)));
      cpSync(root, `${root} copy`, { recursive: true });
      rmSync(join(root, item.id, lost), { recursive: true });

      // The chosen file is called original.jpg here, yet the id and the name "Dawn.jpg" must come
      // back, with no second item in the index.
      expect(await importer.importFromPath(join(`${root} copy`, item.id, 'original.jpg'))).toEqual(item);
      expect([...index.getIds()]).toEqual([item.id]);
    },
  );

  it('keeps its manifest when the copy or the rename fails', async () => {
    const { itemDir, manifest, relink } = await brokenItem();

    await failTheMasterRename();
    await expect(relink()).rejects.toThrow('disk full');
    // A folder under the temporary file's name makes the copy fail. Creating it would throw if the
    // failed rename before had left that file behind.
    mkdirSync(join(itemDir, '.original.mp4.tmp'));
    await expect(relink()).rejects.toThrow();

    expect(await readManifest(itemDir)).toEqual(manifest);
  });
});

it('changes a stored origin only from store to sample', async () => {
  const { importer, sourceFile, index } = setUp();
  const path = sourceFile('a.mp4', 'frames');
  const origins = [];

  // The same bytes arrive four times: no origin leaves "store" alone, "sample" replaces it, and a
  // later "store" does not change it back.
  for (const origin of ['store', undefined, 'sample', 'store'] as const)
    origins.push((await importer.importFromPath(path, origin)).origin);

  expect(origins).toEqual(['store', 'store', 'sample', 'sample']);
  expect(index.countUserItems()).toBe(0);
});
