/*
 * Covers what the preset manager does with whole presets: naming, copying, choosing a default,
 * selecting, dragging and deleting, plus the warning for lost media and the look of both themes.
 * Presets are first stored through helpers and then handled through their cards, as a user would.
 * Where persistence matters, the test relaunches the app or reads the stored presets instead of
 * relying on the screen.
 */
import { rmSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { expect, test } from '../harness/test';
import { button } from '../support/button';
import {
  canvasNode,
  canvasOf,
  chooseOnPreset,
  openPresetManager,
  presetCard,
  saveAndClose,
  storedPresets,
  whenEditorIsStill,
} from '../support/editor';
import {
  importMedia,
  lyricSlide,
  saveSongPreset,
  setService,
  skipSampleService,
} from '../support/liveService';
import { chooseSettings, expectSoundScreen } from '../support/settings';
import { editDesign } from './songDesign';

test.beforeEach(({ app }) => skipSampleService(app));

test('presets are renamed, duplicated, made the default and deleted', async ({ app, page }) => {
  await saveSongPreset(page, 'Ember', { fill: '#7A2410' });
  await saveSongPreset(page, 'Harbour', { fill: '#10407A' });
  await openPresetManager(page);

  await chooseOnPreset(page, 'Ember', 'Rename');
  // The text is typed at whatever has the focus, so the name field must have it first.
  await expect(page.getByLabel('Preset name')).toBeFocused();
  await page.keyboard.type('Never mind');
  await page.keyboard.press('Escape');
  // Finding the card under "Ember" shows that Escape threw the typed name away.
  await presetCard(page, 'Ember').getByRole('heading').dblclick();
  // The spaces around the name must be trimmed: the list at the end expects "Advent Copy" without
  // them.
  await page.getByLabel('Preset name').fill(' Advent ');
  await page.keyboard.press('Enter');

  // Now there are four presets. Three of them are selected below, leaving out "Advent Copy", which
  // has to survive as the default.
  for (const name of ['Advent', 'Harbour']) await chooseOnPreset(page, name, 'Duplicate');
  await chooseOnPreset(page, 'Advent Copy', 'Set as default for songs');
  await expect(presetCard(page, 'Advent Copy')).toContainText('Default for songs');

  for (const name of ['Advent', 'Harbour', 'Harbour Copy'])
    await presetCard(page, name).click({ modifiers: ['Control'] });
  await app.screenshot('preset-selection');

  // Dragging one of the selected cards carries them all.
  await presetCard(page, 'Advent').hover();
  // The drag is done in single steps so that it can be inspected halfway. "Harbour" is not under
  // the pointer, so its fading shows that the whole selection is being carried.
  await page.mouse.down();
  await presetCard(page, 'Advent Copy').hover();
  await expect(presetCard(page, 'Harbour')).toHaveCSS('opacity', '0.5');
  await page.mouse.up();
  await expect(presetCard(page, 'Harbour')).toHaveCSS('opacity', '1');

  await chooseOnPreset(page, 'Advent', 'Delete 3');
  await page
    .getByRole('dialog', { name: 'Delete 3 presets?' })
    .getByRole('button', { name: 'Delete' })
    .click();
  await expect(page.getByText('Deleted 3 presets')).toBeVisible();

  // The page from the fixture belongs to the closed app, so from here on app.page is used.
  await openPresetManager(await app.relaunch());
  await expect(presetCard(app.page, 'Advent Copy')).toContainText('Default for songs');
  expect(storedPresets(app).map(({ name }) => name)).toEqual(['Advent Copy']);
});

test('a preset whose picture is gone says so on its card, and on every slide that has it', async ({
  app,
  page,
  media,
}) => {
  const src = await importMedia(page, await media.picture('hills.png', { color: 'green' }));
  // Makes the media store read the folder again, so that it knows the new picture before the
  // design uses it.
  await page.evaluate(() => __unifiedStore().media.loadFromDisk());
  await editDesign(page, { id: 'hills', type: 'image', src, x: 0, y: 0, width: 1, height: 1 });
  await saveAndClose(page);
  await expect(presetCard(page, 'Look').getByRole('img', { name: 'Look' })).toBeVisible();
  // The card is checked without the warning first, and the slide likewise below. Otherwise a
  // warning that is always there would pass the test.
  await expect(presetCard(page, 'Look')).not.toContainText('Media missing');

  // "look" is the id under which editDesign of songDesign stores its design.
  await setService(page, [lyricSlide('Amazing grace', 'look')]);
  const mark = page.locator('[data-slide-card]').getByRole('img', { name: /of this design is missing/ });
  await expect(mark).toHaveCount(0);

  // The picture is removed behind the app's back, together with its folder; src is relative to the
  // data folder. The store learns of the loss from the reload that follows.
  rmSync(join(app.dataFolder, dirname(src)), { recursive: true });
  await page.evaluate(() => __unifiedStore().media.loadFromDisk());
  await expect(presetCard(page, 'Look')).toContainText('Media missing');
  await app.screenshot('preset-media-missing');
  await page.keyboard.press('Escape');
  await expect(mark).toBeVisible();
  await app.screenshot('slide-media-missing');
});

// Two separate tests come out of this loop, so a failure in one theme does not keep the other from
// running.
for (const theme of ['Dark', 'Light']) {
  test(`the manager and the editor are sound in the ${theme} theme`, async ({ app, page }) => {
    await saveSongPreset(page, 'Harbour', { fill: '#10407A' });
    await chooseSettings(page, theme);
    await openPresetManager(page);
    // Waits for the thumbnail, so that the screenshot does not catch a card without its picture.
    await expect(presetCard(page, 'Harbour').getByRole('img', { name: 'Harbour' })).toBeVisible();
    await button(page, 'Create').click();
    await app.screenshot(`preset-manager-${theme}`);
    await expectSoundScreen(page, 'the preset manager');

    await page.getByRole('menuitem', { name: 'Starter layouts' }).click();
    await app.screenshot(`preset-category-${theme}`);
    await page.getByRole('button', { name: 'Bible verse layout' }).click();
    // The layout has just opened. Clicking before the editor has settled could miss the verse or
    // blur the screenshot.
    await whenEditorIsStill(page);
    await canvasNode(page, 'Bible verse').click();
    await app.screenshot(`editor-${theme}`);
    await expectSoundScreen(page, 'the editor');

    await page.setViewportSize({ width: 1024, height: 640 });
    // A ratio of 1 means that the whole canvas must fit in the small window, not just a part of
    // it.
    await expect(canvasOf(page)).toBeInViewport({ ratio: 1 });
    await app.screenshot(`editor-small-${theme}`);
    await expectSoundScreen(page, 'the editor in the smallest window');
  });
}
