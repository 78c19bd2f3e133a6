/*
 * Checks that an edit shown by a preset is rendered into a library item of its own, while the
 * source file stays byte for byte the same. One test saves presets through the page's API and
 * restarts the program to have copies made and removed; the other makes the edit by hand with the
 * sliders. Both get the copy's id from adjustRecipeId, fed with the source id and EDIT, so they
 * know which folder to look in before the copy exists.
 */
import { readFileSync, statSync } from 'node:fs';
import type { Page } from '@playwright/test';
import { adjustRecipeId } from '@shared/media/adjust/adjustRecipe';
import type { PresetDocument } from '@shared/presets/document';
import type { PresetNode } from '@shared/presets/node';
import { expect, test } from '../harness/test';
import { libraryCards, openTab } from '../support/browser';
import { canvasNode, openPresetManager, saveAndClose, storedPresets } from '../support/editor';
import { saveSongPreset, skipSampleService } from '../support/liveService';
import {
  addToLibrary,
  expectSettled,
  type ItemOnDisk,
  itemIds,
  itemOnDisk,
  pixelAt,
  QUEUE_WAIT,
} from './videoLibrary';

/** A mid grey that is one and a half stops brighter is 199. */
const GREY = '0x7C7C7C';
/**
 * The second test sets its sliders with the End key, so these values have to match the sliders'
 * upper ends; otherwise the id computed here would name a copy that the editor never makes.
 */
const EDIT = { exposure: 100, vignette: 100 };

async function editedNode(source: ItemOnDisk, type: 'image' | 'video', ext: string): Promise<PresetNode> {
  const id = await adjustRecipeId(source.id, EDIT);
  const [original, copy] = [source.id, id].map((folder) => `media-library/${folder}/original.${ext}`);
  const shown = type === 'image' ? { src: copy } : { videoSrc: copy };

  // What the node shows is the copy, while adjust.src names the original. The copy's path is
  // written down before anything exists there.
  return { id, type, x: 0, y: 0, width: 1, height: 1, ...shown, adjust: { src: original ?? '', ...EDIT } };
}

async function saveDesign(page: Page, nodes: PresetNode[]): Promise<void> {
  const design: PresetDocument = { id: 'edited', name: 'Edited', category: 'slide', nodes };

  expect(await page.evaluate((document) => window.appAPI.presets.save(document), design)).toMatchObject({
    success: true,
  });
}

function expectEdited(path: string): void {
  // Green stands for the whole grey, whose channels are equal. The centre may read 194 to 204; the
  // corner, which the vignette takes down to a fifth (199 * 0.2 = 39.8), may read 34 to 45.
  const [centre = 0, corner = 0] = [pixelAt(path)[1], pixelAt(path, 0, 0)[1]];

  expect(Math.abs(centre - 199)).toBeLessThan(6);
  expect(Math.abs(corner - 199 * 0.2)).toBeLessThan(6);
}

test('the edits that a design shows are made as hidden copies, and go when nothing shows them', async ({
  app,
  media,
}) => {
  test.setTimeout(240_000);
  skipSampleService(app);
  await app.launch();

  const photo = await addToLibrary(app, await media.picture('grey.jpg', { color: GREY }));
  const video = await addToLibrary(app, await media.video('grey.mp4', { color: GREY, sound: true }));
  await expectSettled(video, 'compliant');
  const originals = [photo, video].map((item) => readFileSync(item.master()));

  const photoNode = await editedNode(photo, 'image', 'jpg');
  const videoNode = await editedNode(video, 'video', 'mp4');
  await saveDesign(app.page, [photoNode, videoNode]);
  await app.relaunch();

  // Two sources and one copy of each make four folders.
  await expect.poll(() => itemIds(app), QUEUE_WAIT).toHaveLength(4);
  await app.page.waitForFunction((id) => __unifiedStore().media.getMediaById(id), videoNode.id);
  const videoCopy = itemOnDisk(app, videoNode.id);
  await expectSettled(videoCopy, 'done');

  expectEdited(itemOnDisk(app, photoNode.id).master());
  expectEdited(videoCopy.master());
  expect(videoCopy.manifest().video?.audioCodec).toMatch(/^mp4a/);
  expect([photo, video].map((item) => readFileSync(item.master()))).toEqual(originals);

  await openTab(app.page, 'Media');
  // The copies have folders on disk but must get no card of their own.
  await expect(libraryCards(app.page)).toHaveCount(2);

  // Saved again under the same id without the video node, the design no longer shows the video
  // copy. After the restart that folder has to go, while both sources and the photo's copy stay.
  await saveDesign(app.page, [photoNode]);
  await app.relaunch();
  await expect.poll(() => itemIds(app).sort(), QUEUE_WAIT).toEqual([photo.id, video.id, photoNode.id].sort());
});

test('a video adjusted in the editor is rendered once, however often that edit is made', async ({
  app,
  media,
}) => {
  skipSampleService(app);
  const page = await app.launch();
  const button = (name: string) => page.getByRole('button', { name, exact: true });

  async function adjust(sliders: string[]): Promise<void> {
    await button('Adjust').click();
    if (sliders.length === 0) await button('Reset all').click();
    for (const name of sliders) await page.getByRole('slider', { name }).press('End');

    await button('Done').click();
    await expect(button('Done')).toHaveCount(0);
  }

  const video = await addToLibrary(app, await media.video('grey.mp4', { color: GREY }));
  const videoSrc = `media-library/${video.id}/original.mp4`;
  await saveSongPreset(page, 'Loop', { videoSrc });
  await page.reload();

  await openPresetManager(page);
  await button('Edit Loop').click();
  await canvasNode(page)
    .first()
    .click({ position: { x: 20, y: 20 } });
  await adjust(['Exposure', 'Vignette']);

  const copy = itemOnDisk(app, await adjustRecipeId(video.id, EDIT));
  await expectSettled(copy, 'done');
  expectEdited(copy.master());
  const rendered = statSync(copy.master()).ino;

  await adjust([]);
  // The same two values set in the other order must lead to the same id.
  await adjust(['Vignette', 'Exposure']);
  await saveAndClose(page);

  expect(JSON.stringify(storedPresets(app))).toContain(`media-library/${copy.id}/original.mp4`);
  // The unchanged inode shows that the first rendering is still the file in place, and the count
  // of 2 that no second copy was added.
  expect([itemIds(app).length, statSync(copy.master()).ino]).toEqual([2, rendered]);
});
