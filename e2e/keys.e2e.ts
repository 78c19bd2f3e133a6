/*
 * Presses real keys against a running service and checks which part of the window they reach: the
 * slides, the library, a field, a menu or a panel. Most journeys begin with `openShow`, which puts
 * six one-word slides in the service and opens the main output, so the word on that output tells
 * how many steps were taken. `slidesLeft` reads the store instead, to show what was removed or
 * copied. The steps within a journey build on each other, since each expected word depends on the
 * slide shown before it.
 */
import type { Page } from '@playwright/test';
import { pairedClient } from './control/linkPage';
import type { App } from './harness/App';
import { LAPTOP, PROJECTOR, STAGE_MONITOR } from './harness/displays';
import { expect, test } from './harness/test';
import {
  libraryCard,
  libraryPanel,
  openTab,
  pressOnCard,
  searchTab,
  selectCards,
  songOf,
  storeInLibrary,
} from './support/browser';
import { openOutputs, previewOf, shownLayer } from './support/live';
import { lyricSlide, saveSongPreset, setService, skipSampleService } from './support/liveService';
import { newScreenPrompt } from './support/screens';
import { openSettings } from './support/settings';
import { expectLive, itemHeader, letGo, pickUp, slideCard, timelinePanel } from './support/timeline';

test.use({ setup: { displays: [LAPTOP, PROJECTOR] } });
// Asks for `app` alone, so it runs before the `page` fixture launches the program.
test.beforeEach(({ app }) => skipSampleService(app));

/**
 * Single words, so that a service can be compared as one string, such as `One Two Four`.
 */
const LINES = ['One', 'Two', 'Three', 'Four', 'Five', 'Six'];

const next = { kind: 'navigate', direction: 'next' };

/** A song of six slides on the projector. */
async function openShow(app: App): Promise<Page> {
  await storeInLibrary(app.page, [songOf('Old hymn', 'La'), songOf('New hymn', 'Lo')]);
  await saveSongPreset(app.page, 'plain', { fill: '#14213D' });
  const [screen] = await openOutputs(app, ['MAIN']);
  await setService(
    app.page,
    LINES.map((line) => lyricSlide(line, 'plain')),
  );
  return screen;
}

/**
 * Gives the service's slides in order as one string. An id that belongs to a group is replaced by
 * the ids of its children, and any other id is taken as a slide's own. The function runs inside
 * the page, where the store is.
 */
function slidesLeft(page: Page): Promise<string> {
  return page.evaluate(() => {
    const { timelineOrder, groups, slides } = __unifiedStore().timeline;
    const ids = timelineOrder.flatMap((id) => groups.get(id)?.childIds ?? id);
    return ids.map((id) => slides.get(id)?.content).join(' ');
  });
}

test('the editing keys act where the hand was last, and showing a slide marks it for none of them', async ({
  app,
  page,
}) => {
  const screen = await openShow(app);
  await openTab(page, 'Songs');
  await slideCard(page, 'Two').click();
  await expect(shownLayer(screen)).toHaveText('Two');

  // The click gives the keys to the library. The count of 2 shows that Delete took neither song
  // and that "select all" marked the songs, not the six slides.
  await libraryCard(page, 'Old hymn').click();
  for (const key of ['Delete', 'End', 'ControlOrMeta+a']) await page.keyboard.press(key);
  await expect(libraryPanel(page).getByText('2 selected')).toBeVisible();
  await page.keyboard.press('Escape');
  // Leaves a song marked in the library, so that the Delete pressed in the service below would be
  // seen if it went to the wrong place.
  await selectCards(page, 'Old hymn');

  await slideCard(page, 'Two').click({ modifiers: ['ControlOrMeta'] });
  await slideCard(page, 'Three').click({ modifiers: ['ControlOrMeta'] });
  for (const theme of ['light', 'dark'] as const) {
    await page.evaluate((mode) => __unifiedStore().theme.setTheme(mode), theme);
    await app.screenshot(`keys-marked-live-${theme}`);
  }
  // A second click with the modifier unmarks Two, which is also the live slide, so Delete takes
  // Three alone.
  await slideCard(page, 'Two').click({ modifiers: ['ControlOrMeta'] });
  await page.keyboard.press('Delete');
  expect(await slidesLeft(page)).toBe('One Two Four Five Six');
  await expect(libraryCard(page, 'Old hymn')).toBeVisible();

  // Two is live and Three is gone, so one step lands on Four.
  await page.keyboard.press('Space');
  await expect(shownLayer(screen)).toHaveText('Four');
  // No slide is marked now, and the live one can't be removed by the key: a message says so, and
  // Four stays.
  await page.keyboard.press('Backspace');
  await expect(page.getByText('The slide on the screens stays in the service')).toBeVisible();
  // Marks Six alone. Five, which lies between it and the live Four, is still there after Delete.
  await slideCard(page, 'Six').click({ modifiers: ['Shift'] });
  await page.keyboard.press('Delete');
  expect(await slidesLeft(page)).toBe('One Two Four Five');

  await libraryPanel(page).getByRole('searchbox').click();
  await page.keyboard.press('Delete');
  await expect(libraryCard(page, 'Old hymn')).toBeVisible();

  await page.keyboard.type('old');
  // Space would type into the search field while that has the focus. After the two Escapes it
  // steps the service, from Four to Five.
  for (const key of ['Escape', 'Escape', 'Space']) await page.keyboard.press(key);
  await expect(shownLayer(screen)).toHaveText('Five');
});

test('Enter held on an entry of a menu leaves the screens alone once the menu has closed', async ({
  app,
  page,
}) => {
  const screen = await openShow(app);
  const slides = ['One', 'Two', 'Three'].map((line) => lyricSlide(line, 'plain'));
  await setService(page, [], slides);
  await slideCard(page, 'One').click();
  await expect(shownLayer(screen)).toHaveText('One');

  await slideCard(page, 'Three').focus();
  await page.keyboard.press('Shift+F10');
  await page.getByRole('menuitem', { name: 'Duplicate' }).focus();
  await page.keyboard.down('Enter');
  await expect(slideCard(page, 'Three')).toBeFocused();
  // A second `down` without an `up` is sent as a key repeat, as from a held key. By now the menu
  // has closed and the focus is on Three, which the repeat must not show.
  await page.keyboard.down('Enter');
  await page.keyboard.up('Enter');
  // One step from One gives Two, so the held key had not moved the service. A single extra Three
  // below shows that it did not duplicate twice either.
  await page.keyboard.press('PageDown');
  await expect(shownLayer(screen)).toHaveText('Two');
  expect(await slidesLeft(page)).toBe('One Two Three Three');
});

test('Tab goes through an open panel and not to the slides behind it', async ({ app, page }) => {
  await openShow(app);
  const trigger = timelinePanel(page).getByRole('button', { name: 'Transitions' });
  const panel = page.locator('[data-floating-panel]');
  await trigger.focus();
  await page.keyboard.press('Enter');
  await panel.waitFor();

  await page.keyboard.press('Tab');
  await expect(panel.locator(':focus')).toHaveCount(1);
  await page.keyboard.press('Shift+Tab');
  await expect(trigger).toBeFocused();
  // Going back from the button enters the panel again, so the two form a loop that leaves out the
  // slides behind.
  await page.keyboard.press('Shift+Tab');
  await expect(panel.locator(':focus')).toHaveCount(1);
  await page.keyboard.press('Escape');
  await expect(trigger).toBeFocused();
});

test('when what has the focus goes, the service has the keys and Tab goes on from its place', async ({
  app,
  page,
}) => {
  const screen = await openShow(app);
  // Works by keyboard from the card itself, so that the element with the focus is the one that
  // disappears.
  const removeThree = async () => {
    await slideCard(page, 'Three').focus();
    await page.keyboard.press('Shift+F10');
    await page.getByRole('menuitem', { name: 'Remove' }).focus();
    await page.keyboard.press('Enter');
    await expect(slideCard(page, 'Three')).toHaveCount(0);
  };
  await page.keyboard.press('Space');
  await removeThree();
  // The focus went with the card. One is live, so ending on Two shows that only Space stepped; had
  // Enter stepped as well, Four would be showing.
  await page.keyboard.press('Enter');
  await page.keyboard.press('Space');
  await expect(shownLayer(screen)).toHaveText('Two');

  await page.keyboard.press('ControlOrMeta+z');
  await expect(slideCard(page, 'Three')).toBeVisible();
  // Undo brings the card back, and Tab finds it at the place that was kept. Once it is removed
  // again, the same place leads to Four.
  await page.keyboard.press('Tab');
  await expect(slideCard(page, 'Three')).toBeFocused();
  await removeThree();
  await page.keyboard.press('Tab');
  await expect(slideCard(page, 'Four')).toBeFocused();

  await openTab(page, 'Bible');
  // Choosing a book puts its chapters where the focused button was. Tab must go on inside the
  // library and not start again elsewhere.
  await page.getByRole('button', { name: 'Genesis', exact: true }).focus();
  await page.keyboard.press('Enter');
  await page.getByRole('button', { name: 'Chapter 1', exact: true }).waitFor();
  await page.keyboard.press('Tab');
  await expect(libraryPanel(page).locator(':focus')).toHaveCount(1);

  // The same rule in a prompt that a newly connected screen opens: the pressed button gives way to
  // a list, which is next in line.
  await app.plugIn(STAGE_MONITOR);
  await newScreenPrompt(page).getByRole('button', { name: 'Use it for something else' }).focus();
  await page.keyboard.press('Enter');
  await page.keyboard.press('Tab');
  await expect(newScreenPrompt(page).getByRole('combobox')).toBeFocused();
});

test('a clicker steps the service from a field, an open menu and during a drag, and F1 works everywhere', async ({
  app,
  page,
}) => {
  const screen = await openShow(app);
  const words = shownLayer(screen);
  // PageDown stands for the clicker. Each press below must move on by exactly one slide, whatever
  // has the focus.
  await page.keyboard.press('PageDown');
  await expect(words).toHaveText('One');

  await (await openTab(page, 'Songs')).getByRole('searchbox').click();
  await page.keyboard.press('PageDown');
  await expect(words).toHaveText('Two');

  await slideCard(page, 'Five').click({ button: 'right' });
  await page.keyboard.press('PageDown');
  await expect(words).toHaveText('Three');
  await page.keyboard.press('Escape');

  await pickUp(slideCard(page, 'Five'));
  await page.keyboard.press('PageDown');
  await expect(words).toHaveText('Four');
  // Escape ends the drag before the mouse button is let go, so that no drop moves Five from its
  // place.
  await page.keyboard.press('Escape');
  await letGo(page);

  await previewOf(page, 'MAIN').getByRole('button', { name: 'Audience' }).click();
  // Matches the entry only while it is unchecked. It is looked up anew at each use, so it can be
  // defined before the click that clears the text.
  const clearedText = page.getByRole('menuitemcheckbox', { name: 'Text', checked: false });
  await page.getByRole('menuitemcheckbox', { name: 'Text' }).click();
  await expect(clearedText).toBeVisible();
  // In an open menu Space could also tick the entry again. The service steps to Five and the text
  // stays cleared.
  await page.keyboard.press('Space');
  await expect(words).toHaveText('Five');
  await expect(clearedText).toBeVisible();
  await page.keyboard.press('Escape');
  await expect(page.getByRole('menu')).toHaveCount(0);

  await openSettings(page);
  await page.keyboard.press('F1');
  await expect(timelinePanel(page).getByText('Cleared')).toBeVisible();
});

test('"next" and "previous" go on where the service was, from the keyboard and from a Stream Deck', async ({
  app,
  page,
}) => {
  const words = shownLayer(await openShow(app));
  const { client } = await pairedClient(page);
  // Shows a verse straight from the library. It is not part of the service, whose own place must
  // outlast it.
  const showVerse = async () => {
    await searchTab(page, 'Bible', 'John 11:35');
    await pressOnCard(page, 'John 11:35', 'Show');
    await expect(words).toContainText('Jesus wept');
  };

  await slideCard(page, 'Two').click();
  await showVerse();
  await client.run(next);
  await expect(words).toHaveText('Three');
  // The service stands at Three when the verse covers it, so "previous" returns to Three itself
  // and not to Two.
  await showVerse();
  await page.keyboard.press('ArrowLeft');
  await expect(words).toHaveText('Three');

  await openTab(page, 'Songs');
  await pressOnCard(page, 'Old hymn', 'Add');
  await client.run({ kind: 'goToItem', number: 2 });
  await showVerse();
  await page.keyboard.press('Space');
  await expect(words).toHaveText('Old hymn');

  // Replaces the whole service, so the slide that marked its place no longer exists and "next"
  // begins at the first. The order and the map are built from the same slides, which keeps their
  // ids in step.
  await page.evaluate(
    (slides) =>
      __unifiedStore().timeline.replaceTimeline({
        timelineOrder: slides.map(({ id }) => id),
        slides: new Map(slides.map((slide) => [slide.id, slide])),
        groups: new Map(),
      }),
    ['Another first', 'Another second'].map((line) => lyricSlide(line, 'plain')),
  );
  await client.run(next);
  await expect(words).toHaveText('Another first');
});

test('a loop that was paused an hour ago gives way to the group that is selected', async ({ page }) => {
  await page.evaluate(async () => {
    const { createSermonGroup } = __unifiedStore().timeline;
    for (const title of ['Notices', 'Sending'])
      await createSermonGroup({ title, children: [{ id: title, kind: 'slide', presetId: '', title }] }, 9);
  });
  // The exact name keeps out buttons whose label merely contains the word. The locator is resolved
  // at each click, so it serves both groups.
  const loop = timelinePanel(page).getByRole('button', { name: 'Loop', exact: true });

  await itemHeader(page, 'Notices').click();
  await loop.click();
  await timelinePanel(page).getByRole('button', { name: 'Pause' }).click();
  // Notices is paused, not ended. With Sending selected, the same button must start that group and
  // not resume the paused one.
  await itemHeader(page, 'Sending').click();
  await loop.click();
  await expectLive(page, 'Sending');
});
