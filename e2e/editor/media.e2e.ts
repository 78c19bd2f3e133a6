/*
 * Takes a photo and a video through the editor's media tools and measures the result on the
 * projector. Each test opens a scripture design, edits it through the panels and flyouts, and lets
 * saveReopenAndPresent prove that the change survives a save before it goes live. Colours are then
 * sampled with expectHue, so the verse is moved to the top of the slide, clear of the sampled
 * points. The stored nodes are read as well, for what a picture cannot tell.
 */
import type { PresetNode } from '@shared/presets/node';
import { expect, test } from '../harness/test';
import { button } from '../support/button';
import { boxOf, canvasNode, canvasOf, editLook, openPresetManager, saveAndClose } from '../support/editor';
import { ALL_DISPLAYS } from '../support/live';
import { importMedia, skipSampleService } from '../support/liveService';
import {
  BACKDROP,
  editDesign,
  expectHue,
  flyout,
  LOOK,
  openPanel,
  saveReopenAndPresent,
  storedNodes,
  typeInto,
  WORDS,
} from './scriptureDesign';

test.use({ setup: { displays: ALL_DISPLAYS } });
test.beforeEach(({ app }) => skipSampleService(app));

test('a photo is uploaded, sized, replaced, brightened and reset', async ({ app, page, media }) => {
  // The second picture is dark on purpose. Its green of 0x50 is 80, below the 100 that expectHue
  // counts as strong, so it reads as "green" only once it has been brightened.
  const files = [
    await media.picture('first.jpg', { color: 'red', width: 800, height: 400 }),
    await media.picture('second.jpg', { color: '0x005000' }),
  ];
  const { projector } = await editDesign(app, [BACKDROP, { ...WORDS, y: 0.02, height: 0.1 }]);
  const photo = canvasNode(page, 'Image background');

  const backgrounds = await openPanel(page, 'Backgrounds');
  // The wait begins before the click, since a chooser that opened earlier than the wait would be
  // missed. It is awaited after the click for the same reason.
  const chooser = page.waitForEvent('filechooser');
  await button(backgrounds, 'Upload').click();
  await (await chooser).setFiles(files);
  await expect(button(backgrounds, /^Add .* to canvas/)).toHaveCount(2);
  await button(backgrounds, /^Add first/).click();

  await button(page, 'Position').click();
  await typeInto(flyout(page, 'Position'), 'Width', '1000');
  // Only the width was typed. The height follows from the picture's own 800 by 400, so 1000 wide
  // gives 500 high.
  await expect.poll(() => boxOf(photo)).toMatchObject({ width: 1000, height: 500 });

  await button(page, 'Replace image').click();
  await button(flyout(page, 'Select Media'), /^second/).dblclick();

  await button(page, 'Adjust').click();
  await page.getByRole('slider', { name: 'Exposure' }).press('End');
  await button(page, 'Done').click();
  await expect(flyout(page, 'Adjust')).toHaveCount(0);

  await saveReopenAndPresent(page, () => expect(photo).toBeVisible());
  await expectHue(projector, 0.5, 0.5).toBe('green');

  // saveReopenAndPresent leaves both the editor and the manager closed, so both are opened again
  // here.
  await openPresetManager(page);
  await editLook(page, LOOK);
  await photo.click();
  await button(page, 'Adjust').click();
  await expect(page.getByRole('slider', { name: 'Exposure' })).toHaveValue('100');
  await button(page, 'Reset all').click();
  await button(page, 'Done').click();
  await saveAndClose(page);

  // The slide is still live from before, and no second presentation takes place: saving alone has
  // to change the projector. Without the exposure, green falls back to 80 and no channel counts as
  // strong.
  await expectHue(projector, 0.5, 0.5).toBe('');
  expect(storedNodes(app).at(-1)).not.toHaveProperty('adjust');

  await editLook(page, LOOK);
  await openPanel(page, 'Backgrounds');
  await button(backgrounds, /^Add first/).hover();
  await button(backgrounds, /^Delete first/).click();
  await button(page, 'Delete').click();
  await expect(button(backgrounds, /^Add first/)).toHaveCount(0);
  await expect(button(backgrounds, /^Add second/)).toBeVisible();
  // The photo shows the second picture since the replacement, so deleting the first from the
  // library must leave it on the canvas.
  await expect(photo).toHaveCount(1);
});

test('a video is cropped from the side bar and adjusted, and the projector shows the crop', async ({
  app,
  page,
  media,
}) => {
  // Imported before the design is stored, because the clip node needs the path that the import
  // returns.
  const videoSrc = await importMedia(page, await media.video('dim.mp4', { color: 'green' }));
  const clip: PresetNode = { id: 'clip', type: 'video', x: 0.2, y: 0.2, width: 0.6, height: 0.6, videoSrc };
  const { projector } = await editDesign(app, [clip, { ...WORDS, y: 0.02, height: 0.1 }]);
  const video = canvasNode(page, 'Video background').locator('video');

  await button(page, 'Canvas settings').click();
  await button(page, /^Toolbar position/).click();
  await button(page, 'Right').click();
  await canvasNode(page, 'Video background').click();

  await button(page, 'Crop').click();
  await expect(video).toHaveJSProperty('paused', true);
  await button(page, '1:1').click();
  // The window shrinks while the crop is still open, to prove that Done stays wholly in view
  // there. It keeps this size for the rest of the test.
  await page.setViewportSize({ width: 1024, height: 640 });
  await expect(button(page, 'Done')).toBeInViewport({ ratio: 1 });
  await button(page, 'Done').click();
  await expect(video).toHaveJSProperty('paused', false);

  await button(page, 'Adjust').click();
  await page.getByRole('slider', { name: 'Exposure' }).press('End');
  await expect(page.locator('[data-adjust-preview="ready"]')).toBeVisible();
  await expect(canvasOf(page).getByRole('status')).toHaveText('Video paused while you adjust');
  // The mouse is pressed and released in separate steps, since a click would let go before the
  // "Original" label could be checked.
  await button(page, 'Hold to see original').hover();
  await page.mouse.down();
  await expect(canvasOf(page).getByRole('status')).toHaveText('Original');
  await page.mouse.up();
  await button(page, 'Done').click();
  await expect(flyout(page, 'Adjust')).toHaveCount(0);

  // After saving, the canvas plays a different file from the imported one. The node still
  // remembers the import under adjust.src, which the next check reads.
  await saveReopenAndPresent(page, () => expect(video).not.toHaveAttribute('src', new RegExp(videoSrc)));
  expect(storedNodes(app)[0]).toMatchObject({ adjust: { src: videoSrc, exposure: 100 } });
  await expectHue(projector, 0.5, 0.5).toBe('green');
  // At 0.25 the point lies inside the uncropped box, which starts at 0.2. A centred square as tall
  // as that box is 648 of 1920 wide and starts at about 0.33, so the black canvas shows here.
  await expectHue(projector, 0.25, 0.5).toBe('');
});
