/*
 * These tests follow whole designs through the editor: leaving, saving, linking, checking and
 * replacing media. Most put a design in place with editDesign, work on it through the interface,
 * then compare the canvas or the presets that storedPresets reads back. Stored presets are the
 * measure of what a save or a discard really did, so they are read only after the editor or the
 * app has closed, or as a snapshot before the edits.
 */
import { expect, test } from '../harness/test';
import { button } from '../support/button';
import {
  boxOf,
  canvasNode,
  closePresetManager,
  createLook,
  dragBy,
  openPresetManager,
  presetManager,
  saveAndClose,
  storedPresets,
} from '../support/editor';
import { importMedia, skipSampleService } from '../support/liveService';
import { editDesign, handle, nodeById } from './songDesign';

test.beforeEach(({ app }) => skipSampleService(app));

test('leaving asks only after an edit, and a design that breaks the rules is not saved', async ({
  app,
  page,
}) => {
  // A locator is looked up again at each use, so it can be made before any dialogue exists and
  // serve for both ways of leaving.
  const question = page.getByRole('dialog', { name: 'Discard your changes?' });
  await openPresetManager(page);
  await createLook(page, 'Bible verse');
  await button(page, 'Back to Preset Manager').click();
  await expect(presetManager(page).getByText('3 presets')).toBeVisible();
  await closePresetManager(page);

  await editDesign(page);
  const stored = storedPresets(app);
  // One stored preset means that the verse preset abandoned above left nothing behind. This
  // snapshot is compared again once the app has ended.
  expect(stored).toHaveLength(1);

  const showLayout = (name: RegExp) => page.getByRole('tab', { name }).click();
  await showLayout(/^Song title/);
  await canvasNode(page, 'Copyright / CCLI').click();
  // Deleting and cutting are both ways to remove the node, and both have to be refused.
  for (const keys of ['Delete', 'Control+x']) await page.keyboard.press(keys);
  await expect(page.getByText('Copyright nodes cannot be deleted')).toBeVisible();
  await expect(canvasNode(page, 'Copyright / CCLI')).toHaveCount(1);
  await showLayout(/^Lyrics/);

  await canvasNode(page, 'Song words').click({ button: 'right' });
  await app.screenshot('editor-menu');
  // The copy keeps its role, so the layout holds song-lyrics twice and the save is rejected with
  // the name of the layout.
  await page.getByRole('menuitem', { name: 'Duplicate' }).click();
  await page.keyboard.press('Control+s');
  await expect(page.getByText('Layout "lyrics" has duplicate roles: song-lyrics.')).toBeVisible();

  await button(page, 'Back to Preset Manager').click();
  await button(page, 'Keep editing').click();
  await expect(question).toHaveCount(0);
  // The duplicate is among these three nodes, so neither the refused save nor the cancelled exit
  // dropped the edit.
  await expect(canvasNode(page)).toHaveCount(3);

  // Closing the window must ask the same question as the Back button. The presets are read after
  // the app has ended, so a write made during shutdown would show up too.
  await app.desktop.close(page);
  await expect(question).toBeVisible();
  await button(page, 'Discard changes').click();
  await app.ended();
  expect(storedPresets(app)).toEqual(stored);
});

test('a box linked into the livestream twin follows a change of size', async ({ app, page }) => {
  await editDesign(page, {
    id: 'plate',
    type: 'shape',
    fill: '#0000C0',
    x: 0.4,
    y: 0.4,
    width: 0.2,
    height: 0.2,
  });
  await button(page, 'Online').click();
  await button(page, 'Layers').click();
  // Choosing the lyrics layout's rectangle from the layers adds it to the livestream twin as a
  // linked copy, which the badge confirms.
  await page.getByRole('button', { name: /Rectangle From: Lyrics$/ }).click();
  await expect(page.getByRole('img', { name: /^Linked with Lyrics/ })).toBeVisible();
  await app.screenshot('editor-online');
  await button(page, 'Layers').click();

  await button(page, 'Screen').click();
  await nodeById(page, 'plate').click();
  // No zoom is set here, so the distance in canvas pixels isn't known in advance. The box starts
  // at 0.2 * 1920 = 384 wide; more than 500 proves that it grew, and the measured width is what
  // the twin must match.
  await dragBy(handle(page, 'e'), { x: 120, y: 0 });
  const { width } = await boxOf(nodeById(page, 'plate'));
  expect(width).toBeGreaterThan(500);

  await button(page, 'Online').click();
  // The twin has rectangles of its own, for its band.
  const linkedCopy = canvasNode(page, 'Rectangle').and(page.locator('[data-node-id^="node-"]'));
  expect((await boxOf(linkedCopy)).width).toBe(width);
});

test('white words on a white photo are flagged, and a fix clears the flag', async ({ page, media }) => {
  // A plain white picture over the whole canvas leaves the white words without contrast wherever
  // they stand.
  const src = await importMedia(page, await media.picture('snow.png', { color: 'white' }));
  await editDesign(page, { id: 'snow', type: 'image', src, x: 0, y: 0, width: 1, height: 1 });

  await canvasNode(page, 'Song words').click();
  await button(page, 'Hard to read').click();
  await button(page, 'Add text bar').click();
  await expect(button(page, 'Hard to read')).toHaveCount(0);
});

test("a video's replacement is what the design saves", async ({ app, page, media }) => {
  const first = await importMedia(page, await media.video('first.mp4', { color: 'red' }));
  const second = await importMedia(page, await media.video('second.mp4', { color: 'blue' }));
  // Brings the media store up to date with the disk before the replacement dialogue has to offer
  // "second".
  await page.evaluate(() => __unifiedStore().media.loadFromDisk());
  await editDesign(page, { id: 'loop', type: 'video', videoSrc: first, x: 0, y: 0, width: 1, height: 1 });
  await expect(nodeById(page, 'loop').locator('video')).toHaveJSProperty('paused', false);

  await nodeById(page, 'loop').click({ button: 'right' });
  await page.getByRole('menuitem', { name: 'Replace media…' }).click();
  await page.getByRole('dialog').last().getByRole('button', { name: 'second' }).first().dblclick();
  // The element's address may carry more than the stored path, so it only has to contain it.
  await expect(nodeById(page, 'loop').locator('video')).toHaveAttribute('src', new RegExp(second));
  await saveAndClose(page);

  // The poster must be a data URL, so the still picture is stored within the preset itself.
  expect(storedPresets(app)[0]?.nodes[0]).toMatchObject({
    videoSrc: second,
    poster: expect.stringMatching(/^data:/),
  });
});

test('every kind of new preset can be saved as it starts', async ({ app, page }) => {
  await page.keyboard.press('ControlOrMeta+Shift+Alt+C');
  await openPresetManager(page);

  for (const entry of ['Song lyrics', 'Bible verse', 'Sermon slide', 'Confidence screen'] as const) {
    await createLook(page, entry);
    // Nothing is edited before saving, so a starting design that broke a save rule, such as the
    // one on duplicate roles, would fail here.
    await saveAndClose(page);
  }

  const categories = storedPresets(app).map(({ category }) => category);
  // Sorting takes the storage order out of the comparison, which leaves exactly one preset for
  // each category.
  expect(categories.sort()).toEqual(['confidence', 'scripture', 'slide', 'song']);
});
