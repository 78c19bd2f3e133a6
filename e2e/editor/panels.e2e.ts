import { expect, test } from '../harness/test';
import { button } from '../support/button';
import { dragOnto } from '../support/dragOnto';
import { canvasNode, saveAndClose } from '../support/editor';
import { ALL_DISPLAYS } from '../support/live';
import { skipSampleService } from '../support/liveService';
import { expectSoundScreen } from '../support/settings';
import {
  BACKDROP,
  CARD,
  editDesign,
  expectHue,
  openPanel,
  saveReopenAndPresent,
  storedNodes,
  toolbar,
  VERSE,
  WORDS,
  wordsOn,
} from './scriptureDesign';

test.use({ setup: { displays: ALL_DISPLAYS } });
test.beforeEach(({ app }) => skipSampleService(app));

test('shapes and icons are added, recoloured and restacked, and a hidden verse box is made good', async ({
  app,
  page,
}) => {
  // The verse sits between 0.02 and 0.12 of the height, which leaves the middle of the slide free
  // for the icon and the circle.
  const { projector } = await editDesign(app, [{ ...WORDS, y: 0.02, height: 0.1 }]);

  const backgrounds = await openPanel(page, 'Backgrounds');
  await backgrounds.getByRole('tab', { name: 'Color' }).click();
  await button(backgrounds, 'Deep Blue').click();

  const shapes = await openPanel(page, 'Shapes');
  await shapes.getByRole('tab', { name: 'Icons' }).click();
  await button(shapes, 'Plus').click();
  await button(page, 'Edit color 1: #FFFFFF').click();
  await button(page, 'Select Red').click();
  // The icon is two straight lines, which a gradient must paint too.
  await button(page, 'Gradient').click();
  await button(page, 'Select Pink').click();
  await shapes.getByRole('tab', { name: 'Shapes' }).click();
  await button(shapes, 'Circle').click();

  const layers = await openPanel(page, 'Layers');
  const rows = layers.getByRole('listitem');
  const row = (name: string) => rows.filter({ hasText: name });
  // The list runs from the topmost layer down. The circle was added last and is first; the
  // background colour became a rectangle beneath everything else.
  await expect(rows).toHaveText([/Circle/, /Image/, /Bible verse/, /Bible copyright/, /Rectangle/]);

  // This puts the icon above the circle. In the old order the circle would cover it, and the red
  // sampled further down would not appear.
  await dragOnto(button(layers, 'Reorder Circle'), row('Image'));
  await expect(rows).toHaveText([/Image/, /Circle/, /Bible verse/, /Bible copyright/, /Rectangle/]);

  await button(row('Circle'), 'Lock layer').click();
  await expect(toolbar(page, 'Locked element')).toBeVisible();
  // Hiding the one verse box leaves the layout without a place for verses, which is what brings up
  // the warning and its Add button.
  await button(row('Bible verse'), 'Hide layer').click();
  await expect(page.getByRole('img', { name: "Won't show on the screen" })).toBeVisible();
  await expect(layers).toContainText("Verses won't show with this layout.");
  await expectSoundScreen(page, 'layers');
  await button(layers, 'Add').click();
  await expect(layers).not.toContainText("Verses won't show");
  await button(page, 'Align').click();
  await page.getByRole('menuitem', { name: 'Align top' }).click();

  await page.keyboard.press('Escape');
  await expect(layers).toHaveCount(0);

  await saveReopenAndPresent(page, async () => {
    await openPanel(page, 'Layers');
    await expect(button(row('Circle'), 'Unlock layer')).toBeVisible();
    // One layer is still hidden: the original verse box. Add made a new one and did not bring the
    // old one back.
    await expect(button(layers, 'Show layer')).toHaveCount(1);
  });

  // The array form demands exactly one match, so the hidden box must not be drawn beside the new
  // one.
  await expect(wordsOn(projector)).toHaveText([VERSE]);
  // Just above the centre lies the upright stroke of the plus. The next point is 38 pixels right
  // of the centre and 43 below it on a slide of 1920 by 1080, between the strokes, where the white
  // circle shows through.
  await expectHue(projector, 0.5, 0.47).toBe('red');
  await expectHue(projector, 0.52, 0.54).toBe('red+green+blue');
  await expectHue(projector, 0.1, 0.8).toBe('blue');
});

test('the livestream layout repeats the background in a band', async ({ app, page }) => {
  const { stream } = await editDesign(app, [{ ...BACKDROP, fill: '#C00000' }, WORDS]);

  // Called a second time after the reopening, since the way to the band settings starts again from
  // the main layout.
  async function openBandSettings() {
    await button(page, 'Online').click();
    await button(page, 'Canvas settings').click();
    await button(page, 'Livestream background').click();
  }

  await openBandSettings();
  await button(page, 'Copy main background').click();
  await page.getByRole('slider', { name: 'Band height' }).press('PageUp');
  await expectSoundScreen(page, 'band settings');

  await saveReopenAndPresent(page, async () => {
    await openBandSettings();
    await expect(page.getByRole('slider', { name: 'Band height' })).toHaveValue('40');
  });

  await expect(wordsOn(stream)).toHaveText(VERSE);
  // A band of 40 percent at the foot of the picture begins at 0.6, so 0.63 lies inside it and 0.57
  // above it. At 0.05 across, both points are left of the words, which start at 0.1.
  await expectHue(stream, 0.05, 0.63).toBe('red');
  await expectHue(stream, 0.05, 0.57).not.toBe('red');
});

test('a half-typed size is kept, and layers are restacked by keyboard and brought over', async ({
  app,
  page,
}) => {
  await editDesign(app, [CARD, WORDS]);

  await canvasNode(page, 'Bible verse').click();
  await page.getByRole('textbox', { name: 'Font size' }).fill('90');
  // The size was filled in without Enter. Selecting another element has to commit it, which the
  // stored fontSize of 90 confirms at the end.
  await canvasNode(page, 'Rounded rect').click();

  const layers = await openPanel(page, 'Layers');
  const grip = button(layers, 'Reorder Rounded rect');
  // Lifts the card with Space, moves it up until it is over the words, and ends with the given
  // key: Escape puts it back, Space drops it.
  async function carryUp(lastKey: string) {
    await grip.press('Space');
    // The arrow is pressed again on each try, because a press that comes before the lift has taken
    // hold moves nothing. The announcement names the target by its node id, "words".
    await expect(async () => {
      await page.keyboard.press('ArrowUp');
      await expect(page.getByRole('status').filter({ hasText: 'over droppable area words' })).toHaveCount(1, {
        timeout: 500,
      });
    }).toPass();
    await page.keyboard.press(lastKey);
    // Waits for the grip to be released, so that a following carry does not press Space into a
    // drag that is still ending.
    await expect(grip).not.toHaveAttribute('aria-pressed', 'true');
  }
  await carryUp('Escape');
  await expect(layers.getByRole('listitem').last()).toContainText('Rounded rect');
  await carryUp('Space');
  await expect(layers.getByRole('listitem').first()).toContainText('Rounded rect');

  await button(page, 'Online').click();
  // In the livestream layout, choosing the card's row brings it over from the main one. The row
  // then reads "Linked", and the main node gains the linkId checked below.
  await button(layers, /^Rounded rect/).click();
  await expect(layers.getByRole('listitem').first()).toContainText('Linked');

  await button(page, 'Canvas settings').click();
  await button(page, 'Livestream background').click();
  await button(page, 'Solid color').click();
  await button(page, 'Back to settings').click();
  await button(page, 'View').click();
  await page.getByRole('switch', { name: 'Safe area' }).click();
  await page.getByRole('switch', { name: 'Show grid' }).click();
  await page.getByRole('switch', { name: 'Preview a long verse' }).click();
  await saveAndClose(page);

  expect(storedNodes(app)).toMatchObject([{ linkId: expect.any(String) }, { fontSize: 90 }, {}]);
});
