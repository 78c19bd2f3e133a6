import { existsSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { writeFiles } from '@backend/testing/writeFiles';
import { adjustRecipeId } from '@shared/media/adjust/adjustRecipe';
import type { AdjustValues } from '@shared/media/adjust/adjustValues';
import { describe, expect, test } from 'vitest';
import { setPart } from '../item/mediaPackage';
import { indexedLibrary, videoBlock } from '../testing/indexedItems';
import { picture } from '../testing/pictures';
import { listOwedDerivedCopies } from './derivedMaintenance';
import { type CopyUsers, EditedCopyUpkeep } from './EditedCopyUpkeep';
import { EditedCopyWriter } from './EditedCopyWriter';

const PHOTO = 'aaaaaaaaaaaaaaaa';
const VIDEO = 'bbbbbbbbbbbbbbbb';
/**
 * A real encoded picture, because the writer judges the bytes and not a name.
 */
const PNG = new Uint8Array(await picture().png().toBuffer());

/**
 * The recipe is computed with the same function the writer checks it by, so replacing `adjust`
 * afterwards makes the request invalid.
 */
async function editOf(sourceMediaId: string, adjust: AdjustValues = { tint: 5 }) {
  return { sourceMediaId, adjust, recipe: await adjustRecipeId(sourceMediaId, adjust) };
}

const nodeShowing = (id: string) => ({
  type: 'image',
  src: `media-library/${id}/original.png`,
  adjust: { tint: 5 },
});

function setUp() {
  const library = indexedLibrary();
  library.putItem(PHOTO, 'original.jpg', { name: 'Cross.jpg', display: { rotation: 90 }, origin: 'sample' });

  return { library, writer: new EditedCopyWriter(library) };
}

describe('an edited photo', () => {
  test('is written once, however often and at whatever moment it is asked for', async () => {
    const { library, writer } = setUp();
    const request = { ...(await editOf(PHOTO)), bytes: PNG };

    // The twin requests overlap and share one write. The later one finds the finished copy on
    // disk, so its `localOnly` changes nothing and the same item comes back.
    const [copy, twin] = await Promise.all([
      writer.createDerivedPhoto(request),
      writer.createDerivedPhoto(request),
    ]);
    const later = await writer.createDerivedPhoto({ ...request, localOnly: true });

    expect(copy).toMatchObject({
      id: request.recipe,
      name: 'Cross.png',
      rotation: 90,
      thumbRelPath: expect.any(String),
    });
    // The rotation was carried over, but the source's "sample" origin was not, since only a store
    // origin is kept.
    expect([copy.origin, copy.derivedFrom]).toEqual([undefined, { mediaId: PHOTO, recipe: request.recipe }]);
    expect([twin, later]).toEqual([copy, copy]);
    expect(library.read(copy.id, 'original.png').equals(PNG)).toBe(true);
  });

  // Each row spoils one field of a valid request. The second keeps the recipe for a tint of 5
  // while asking for 6, and the third has bytes that start with neither 0xff nor 0x89.
  test.each([
    [{ adjust: { tint: 0 } }, 'Nothing to adjust'],
    [{ adjust: { tint: 6 } }, 'The recipe does not match this edit'],
    [{ bytes: new TextEncoder().encode('RIFF....WEBP') }, 'The edited photo is not a JPEG or PNG'],
  ])('is refused (%#)', async (changes, message) => {
    const { library, writer } = setUp();
    const edit = await editOf(PHOTO);

    await expect(writer.createDerivedPhoto({ ...edit, bytes: PNG, ...changes })).rejects.toThrow(message);
    // The refusals come before anything is written, so no folder may exist.
    expect(existsSync(join(library.root, edit.recipe))).toBe(false);
  });

  test("clears a crash's leftovers from its folder, and never another item", async () => {
    const { library, writer } = setUp();
    const [crashed, taken] = [await editOf(PHOTO), await editOf(PHOTO, { tint: 6 })];
    // Neither folder has a manifest, so the file names decide. A folder holding only dot files
    // counts as a leftover and is cleared, while a visible file makes it another item's.
    writeFiles(library.root, {
      [`${crashed.recipe}/.original.jpg.tmp`]: 'half',
      [`${taken.recipe}/original.jpg`]: 'precious',
    });

    await writer.createDerivedPhoto({ ...crashed, bytes: PNG });
    await expect(writer.createDerivedPhoto({ ...taken, bytes: PNG })).rejects.toThrow(
      'A different library item already uses this id',
    );

    expect(library.filesOf(crashed.recipe)).toEqual(['item.json', 'original.png', 'thumb4.webp']);
    expect(library.filesOf(taken.recipe)).toEqual(['original.jpg']);
  });
});

test('an edited video starts as what is on the screen: the original, or the small copy of an unfinished edit', async () => {
  const { library, writer } = setUp();
  await library.addVideo(VIDEO, 'original.mov', { video: videoBlock('compliant') });

  // The video on screen is the original itself, so the copy's master begins with the content of
  // `original.mov` and waits as pending.
  const first = await writer.createDerivedVideo({ ...(await editOf(VIDEO)), placeholderMediaId: VIDEO });
  expect([first.normalizeState, String(library.read(first.id, 'original.mov'))]).toEqual([
    'pending',
    'master',
  ]);

  writeFileSync(join(library.root, first.id, 'proxy720.mp4'), 'first edit');
  // The proxy has to be recorded in the manifest as well as written, because the writer looks for
  // it among the manifest's parts. The 10 bytes are the length of "first edit".
  await setPart(join(library.root, first.id), 'proxy720', { file: 'proxy720.mp4', bytes: 10, sha256: null });

  const second = await writer.createDerivedVideo({
    ...(await editOf(VIDEO, { tint: 6 })),
    placeholderMediaId: first.id,
  });
  // The second edit starts from the proxy of the first, which also gives it the `.mp4` extension
  // although its source is a `.mov`.
  expect(String(library.read(second.id, 'original.mp4'))).toBe('first edit');

  // The recipe is valid for the photo, so the request passes that check and fails on the type of
  // its source.
  await expect(
    writer.createDerivedVideo({ ...(await editOf(PHOTO)), placeholderMediaId: VIDEO }),
  ).rejects.toThrow('The original video is not in the library');
});

test('the clean-up takes only old, finished media of designs that nothing shows, and none while one is unreadable', async () => {
  const library = indexedLibrary();
  const derivedFrom = { mediaId: VIDEO, recipe: 'r', adjust: {} };

  await library.addVideo('ordinary', 'original.mp4', { video: videoBlock('done') });
  await library.addVideo('ofDeletedDesign', 'original.mp4', { video: videoBlock('done'), origin: 'store' });
  // No design names this original directly. It must survive because copies that are still used
  // derive from it.
  await library.addVideo(VIDEO, 'original.mp4', { video: videoBlock('done'), origin: 'store' });
  await library.addVideo('baking', 'original.mp4', { video: videoBlock('pending'), derivedFrom });
  for (const id of ['unused', 'inDesign', 'onSlide', 'reused', 'young']) {
    await library.addVideo(id, 'original.mp4', { video: videoBlock('done'), derivedFrom });
  }

  let complete = false;
  const users: CopyUsers = {
    getPresetDocuments: () => [],
    getEveryPresetDocument: () => ({ documents: [{ nodes: [nodeShowing('inDesign')] }], complete }),
    getTimelineSlides: () => [{ mergedData: { nodes: [nodeShowing('onSlide')] } }],
  };
  // The last argument stands for the start of the run. Only media added strictly before it may go,
  // so "young", added at exactly that moment, stays.
  const upkeep = new EditedCopyUpkeep(
    library,
    users,
    new Set(['reused']),
    library.index.get('young')?.addedAt,
  );

  // While a design cannot be read, its media might still be needed, so nothing is deleted. The
  // same object then answers differently, because `complete` is read afresh on each call.
  expect(await upkeep.removeUnused()).toEqual([]);
  complete = true;
  // "reused" is shown nowhere and is saved only by the set of recipes used in this run, and
  // "baking" by its pending state.
  expect((await upkeep.removeUnused()).sort()).toEqual(['ofDeletedDesign', 'unused']);
  expect([library.index.get('unused'), existsSync(join(library.root, 'unused'))]).toEqual([null, false]);
});

test('a copy is owed once, and only when it is neither here nor in the cloud', () => {
  const answer = listOwedDerivedCopies({
    presets: [
      { nodes: ['here', 'present', 'unknown', 'absent'].map(nodeShowing) },
      { nodes: [nodeShowing('absent')] },
    ],
    hasLocalItem: (id) => id === 'here',
    // "present" is not owed because the cloud will bring it, and "unknown" only sets the waiting
    // flag. "absent" appears in two designs but is judged once.
    cloudState: (id) => (id === 'present' || id === 'unknown' ? id : 'absent'),
  });

  expect(answer).toEqual({
    owed: [{ recipe: 'absent', kind: 'image', adjust: { tint: 5 }, poster: null }],
    waitingForCloudList: true,
  });
});
