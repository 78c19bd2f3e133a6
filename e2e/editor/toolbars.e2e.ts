/*
 * Drives the toolbars for text, shapes, images and videos, with their flyouts and the colour
 * picker, and follows each setting to the stored nodes or the projector. Most changes are made on
 * the small card and the verse from scriptureDesign, whose known places decide which points are
 * sampled. Every test works on a single design from start to end, so a later step may depend on
 * the selection or the open picker left by an earlier one.
 */
import { expect, test } from '../harness/test';
import { button } from '../support/button';
import { boxOf, canvasNode } from '../support/editor';
import { ALL_DISPLAYS } from '../support/live';
import { importMedia, skipSampleService } from '../support/liveService';
import { expectSoundScreen } from '../support/settings';
import {
  BACKDROP,
  CARD,
  editDesign,
  expectHue,
  flyout,
  openPanel,
  saveReopenAndPresent,
  storedNodes,
  toolbar,
  typeInto,
  WORDS,
  wordsOn,
} from './scriptureDesign';

test.use({ setup: { displays: ALL_DISPLAYS } });
test.beforeEach(({ app }) => skipSampleService(app));

test('each kind of selection gets its own toolbar', async ({ app, page, media }) => {
  const src = await importMedia(page, await media.picture('red.jpg', { color: 'red' }));
  const videoSrc = await importMedia(page, await media.video('lime.mp4', { color: 'lime' }));
  const { projector } = await editDesign(app, [
    BACKDROP,
    CARD,
    WORDS,
    { ...CARD, id: 'photo', type: 'image', x: 0.35, zIndex: 1, src },
    { ...CARD, id: 'clip', type: 'video', x: 0.65, zIndex: 2, videoSrc },
  ]);

  // Each control leaves a trace that is checked at the end: the font weight on the projector,
  // scaleX, scaleY and autoLoop in the stored nodes.
  const kinds = [
    ['Bible verse', 'Text', 'Bold'],
    ['Rounded rect', 'Shape', 'Flip horizontal'],
    ['Image background', 'Image', 'Flip vertical'],
    ['Video background', 'Video', 'Disable loop'],
  ] as const;
  for (const [node, kind, control] of kinds) {
    await canvasNode(page, node).click();
    await button(toolbar(page, kind), control).click();
  }
  await expectSoundScreen(page, 'video toolbar');

  // The video is still selected from the last round of the loop, so adding the card makes two.
  await canvasNode(page, 'Rounded rect').click({ modifiers: ['Shift'] });
  await expect(toolbar(page, 'Selection')).toContainText('2 selected');
  await button(page, 'Group').click();
  await button(page, 'Ungroup').click();

  await canvasNode(page, 'Bible verse').click();
  await page.keyboard.press('ControlOrMeta+l');
  await button(toolbar(page, 'Locked element'), 'Unlock').click();

  await button(page, 'Canvas settings').click();
  await button(page, /^Toolbar position/).click();
  await button(page, 'Right').click();
  await button(page, 'Back to settings').click();
  // Going back must return the keyboard focus to the row that was opened, so that keyboard users
  // do not lose their place.
  await expect(button(page, /^Toolbar position/)).toBeFocused();
  await expect(toolbar(page, 'Text')).toHaveAttribute('aria-orientation', 'vertical');
  // In the upright toolbar the size sits behind a button, so its field is looked for in the
  // flyout.
  await button(page, 'Font size').click();
  await typeInto(flyout(page, 'Font size'), 'Font size', '90');

  await saveReopenAndPresent(page, async () => {
    await canvasNode(page, 'Video background').click();
    await expect(button(page, 'Enable loop')).toBeVisible();
  });

  expect(storedNodes(app)).toMatchObject([
    {},
    { scaleX: -1 },
    { fontSize: 90 },
    { scaleY: -1 },
    { autoLoop: false },
    {},
  ]);
  await expect(wordsOn(projector)).toHaveCSS('font-weight', '700');
  await expectHue(projector, 0.45, 0.15).toBe('red');
});

test('fills, a theme, a border, corners and text effects reach the projector', async ({ app, page }) => {
  const { projector } = await editDesign(app, [BACKDROP, CARD, WORDS]);
  // One locator serves for the fill, the border and the text bars, as each opens a dialog of the
  // same name.
  const picker = flyout(page, 'Color picker');

  await canvasNode(page, 'Rounded rect').click();
  await button(page, 'Fill').click();
  // Typed without the hash here and in the short form #ff0 for the border, so both ways of writing
  // a colour are covered.
  await typeInto(picker, 'Hex color', 'ff0000');
  await button(picker, 'Gradient').click();
  await button(picker, 'Side fade').click();
  await button(picker, 'Theme: Standard').click();
  await page.getByRole('option', { name: 'Youth Night' }).click();
  await button(picker, 'Select Neon Cyan').click();
  await expectSoundScreen(page, 'gradient picker');

  await button(page, 'Border').click();
  await page.getByRole('switch', { name: 'Border' }).click();
  await page.getByRole('slider', { name: 'Thickness' }).press('PageUp');
  await button(page, /^Border color/).click();
  await typeInto(picker, 'Hex color', '#ff0');

  await button(page, 'Rounded corners').click();
  // The corners have to be separated before one of them can get a radius of its own.
  await page.getByRole('switch', { name: 'Same for all corners' }).click();
  await typeInto(flyout(page, 'Rounded corners'), 'Top left', '120');

  await canvasNode(page, 'Bible verse').click();
  await button(page, 'Effects').click();
  await button(page, 'Hard').click();
  await page.getByRole('switch', { name: 'Text bars' }).click();
  await button(page, 'Full width').click();
  await button(page, /^Text bar color/).click();
  await button(picker, 'Select Green').click();
  await page.keyboard.press('Escape');
  // Looked up within the Text bars group, so that an opacity slider of another effect is not moved
  // instead. At full opacity the backdrop does not tint the bar.
  await page.getByRole('group', { name: 'Text bars' }).getByRole('slider', { name: 'Opacity' }).press('End');

  await saveReopenAndPresent(page, async () => {
    await canvasNode(page, 'Rounded rect').click();
    await expect(button(page, 'Rounded corners')).toHaveAccessibleDescription(/Mixed/);
    await button(page, 'Fill').click();
    await expect(button(picker, 'Theme: Youth Night')).toBeVisible();
  });

  await expect(wordsOn(projector)).toHaveCSS('text-shadow', 'rgba(0, 0, 0, 0.9) 3px 3px 0px');
  // These two points lie at 8 and 92 percent of the card's width, close to the red and the cyan
  // end of the gradient.
  await expectHue(projector, 0.07, 0.22).toBe('red');
  await expectHue(projector, 0.28, 0.22).toBe('green+blue');
  // About 6 pixels below the card's top edge at 54, within the yellow border.
  await expectHue(projector, 0.2, 0.056).toBe('red+green');
  // About 10 pixels in from the left edge and 6 from the top. A radius of 120 cuts this point off
  // and bares the backdrop; with the card's original radius of 8 it would still be covered.
  await expectHue(projector, 0.055, 0.056).toBe('blue');
  // Just inside the verse box, which starts at 0.1, and well left of the centred words. The bar
  // gets here because it was set to full width.
  await expectHue(projector, 0.12, 0.5).toBe('green+blue');
});

test('a typed rotation turns a whole photo, locked elements stay, and a full band goes back to its place', async ({
  app,
  page,
  media,
}) => {
  const src = await importMedia(page, await media.picture('red.jpg', { color: 'red' }));
  const photo = { ...CARD, id: 'photo', type: 'image', src, x: 0.3, width: 0.4 } as const;
  await editDesign(app, [BACKDROP, { ...CARD, isVisible: false }, { ...photo, zIndex: 101 }, WORDS]);
  const shown = canvasNode(page, 'Image background');

  await shown.click();
  await button(page, 'Position').click();
  // Before the turn the photo is 768 by 270 with its centre at 960, 189. Turning about that centre
  // swaps the sides, so the left edge is 960 - 135 = 825 and the top is 189 - 384 = -195.
  await typeInto(flyout(page, 'Position'), 'Rotation', '90');
  await page.keyboard.press('Escape');
  // A quarter of the canvas's height wide, and two fifths of its width high.
  expect(await boxOf(shown)).toEqual({ x: 825, y: -195, width: 270, height: 768 });

  // Once locked, the photo must withstand both Delete and cutting, although it is still selected.
  await page.keyboard.press('ControlOrMeta+l');
  for (const keys of ['Delete', 'ControlOrMeta+x']) await page.keyboard.press(keys);
  await expect(shown).toBeVisible();

  const layers = await openPanel(page, 'Layers');
  await button(layers, 'Show layer').click();
  await expect(canvasNode(page, 'Rounded rect')).toBeVisible();
  await page.keyboard.press('Escape');

  await button(page, 'Online').click();
  await button(page, 'Canvas settings').click();
  await button(page, 'Livestream background').click();
  await button(page, 'Copy main background').click();
  const height = page.getByRole('slider', { name: 'Band height' });
  // The band goes to its greatest height and back to its least. The top edge at 864 leaves 216 of
  // 1080, a fifth of the height, so nothing of the full band's position may linger.
  for (const key of ['End', 'Home']) await height.press(key);
  expect((await boxOf(canvasNode(page, 'Rectangle'))).y).toBe(864);
});
