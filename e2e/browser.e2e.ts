/*
 * Drives the library panel with its media, songs and slides as an operator would, and checks the
 * effect on the service, the output and the stored data. Files are made on the spot and come in by
 * drop or dialog, songs are filled in directly. Actions then go through the cards, their menus and
 * the notices. Outputs are recognized by their color, which is why the pictures have plain ones.
 * Several tests change files on the disk behind the program's back, to see how it deals with lost
 * media.
 */
import { copyFileSync, rmSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { CURRENT_THUMB_FILENAME } from '@shared/media/libraryLayout';
import { LAPTOP, PROJECTOR } from './harness/displays';
import { expect, test } from './harness/test';
import {
  chooseOnCard,
  dropIntoLibrary,
  fillLibrary,
  libraryCard,
  libraryCards,
  libraryPanel,
  notice,
  openTab,
  pressOnCard,
  pressOnNotice,
  restoreFromRecentlyDeleted,
  searchTab,
  selectCards,
  songOf,
  storedMedia,
  storedSongs,
} from './support/browser';
import { colorOf, openOutputs } from './support/live';
import { skipSampleService } from './support/liveService';
import { expectSoundScreen } from './support/settings';
import { slideCard } from './support/timeline';
import { savedItemCount, serviceTitles } from './support/workspace';

// Without the sample service the list of titles starts empty, so the tests can compare it in full.
test.beforeEach(({ app }) => skipSampleService(app));

test.describe('with a projector', () => {
  test.use({ setup: { displays: [LAPTOP, PROJECTOR] } });

  test('files come in by drop and by dialog, and are previewed, shown and added', async ({
    app,
    page,
    media,
  }) => {
    const [output] = await openOutputs(app, ['MAIN']);
    // A real file of a kind that the library does not take.
    const budget = join(app.home.path, 'budget.xlsx');
    writeFileSync(budget, 'Not a picture');

    await app.desktop.dropFiles(libraryPanel(page), [budget]);
    await expect(notice(page, 'Skipped 1 unsupported file.')).toContainText(
      'Try a photo or video file instead.',
    );
    await dropIntoLibrary(app, [
      await media.picture('Red.jpg', { color: 'red' }),
      await media.picture('Card.jpg'),
    ]);

    // Opens the system's file dialog, which the pick below answers.
    await page.getByRole('button', { name: 'Import media files' }).click();
    // The clip has sound, or the check that its preview is muted would prove little.
    await app.desktop.pick(await media.video('Blue.mp4', { color: 'blue', sound: true, seconds: 30 }));
    await libraryCard(page, 'Blue.mp4').hover();
    const preview = libraryPanel(page).locator('video');
    // Polled, since the video needs a moment to start; it has to be both silent and running.
    await expect
      .poll(() => preview.evaluate((video: HTMLVideoElement) => video.muted && video.currentTime > 0))
      .toBe(true);

    await pressOnCard(page, 'Blue.mp4', 'Show');
    await expect.poll(() => colorOf(output)).toBe('blue');
    await pressOnCard(page, 'Red.jpg', 'Show');
    await expect.poll(() => colorOf(output)).toBe('red');
    // The pointer has gone to another card, which must end the preview.
    await expect(preview).toHaveCount(0);
    // Both files were shown on the output, yet showing adds nothing to the service.
    expect(await serviceTitles(page)).toEqual([]);

    await pressOnCard(page, 'Card.jpg', 'Add');
    await expect.poll(() => serviceTitles(page)).toEqual(['Card.jpg']);

    await selectCards(page, 'Red.jpg', 'Card.jpg');
    await chooseOnCard(page, 'Red.jpg', 'Add 2 as a group');
    // The service goes from one title to two, as the group of two pictures counts as one item.
    await expect.poll(() => serviceTitles(page)).toHaveLength(2);

    await chooseOnCard(page, 'Red.jpg', 'Reveal in Library Folder');
    await expect.poll(() => app.home.opened().join()).toContain('media-library');
  });

  test('during a show, what is added and dropped is confirmed, and a double click adds once', async ({
    app,
    page,
    media,
  }) => {
    await fillLibrary(page, [songOf('Doxology', 'Praise God from whom')]);
    const [output] = await openOutputs(app, ['MAIN']);
    await dropIntoLibrary(app, [await media.picture('Red.jpg', { color: 'red' })]);
    await pressOnCard(page, 'Red.jpg', 'Add');
    await slideCard(page, 'Red.jpg').click();
    await expect.poll(() => colorOf(output)).toBe('red');

    await openTab(page, 'Songs');
    await libraryCard(page, 'Doxology').hover();
    await page.getByRole('button', { name: 'Add Doxology to the service' }).dblclick();
    await expect(notice(page, 'Added at the end')).toBeVisible();
    // The double click on Doxology has added it a single time, behind the picture.
    expect(await serviceTitles(page)).toEqual(['Red.jpg', 'Doxology']);
    await pressOnNotice(page, 'Added at the end', 'See it');
    // Going to the new item moves the view and must not change what the audience sees.
    await expect.poll(() => colorOf(output)).toBe('red');

    await openTab(page, 'Media');
    await dropIntoLibrary(app, [await media.picture('Blue.jpg', { color: 'blue' })]);
  });

  test('a lost master is flagged and leaves the output blank, and only its own file relinks it', async ({
    app,
    page,
    media,
  }) => {
    const original = await media.picture('Red.jpg', { color: 'red' });
    await dropIntoLibrary(app, [await media.picture('Sound.jpg'), original]);
    await pressOnCard(page, 'Red.jpg', 'Add');
    // Lets the added item reach storage before the files under it are taken away.
    await expect.poll(() => savedItemCount(app)).toBe(1);

    // The other item loses only its thumbnail, which is no lost file.
    for (const { name, relPath } of await storedMedia(page)) {
      // Red.jpg loses its master, Sound.jpg just the thumbnail in the same folder.
      const lost = name === 'Red.jpg' ? relPath : join(dirname(relPath), CURRENT_THUMB_FILENAME);
      // With force, a thumbnail that does not exist is no error.
      rmSync(join(app.dataFolder, lost), { force: true });
    }
    const [screen] = await openOutputs(app, ['MAIN']);

    await openTab(page, 'Media');
    const badge = libraryCard(page, 'Red.jpg').getByRole('button', { name: 'File not found' });
    await expect(badge).toBeVisible();
    await slideCard(page, 'Red.jpg').click();
    // An output is black before anything is shown, so the slide has to be live before the color
    // says anything.
    await page.waitForFunction(() => __unifiedStore().live.current !== null);
    expect(await colorOf(screen)).toBe('black');
    // The audience sees no error text either.
    await expect(screen.locator('body')).toHaveText('');

    await libraryCard(page, 'Red.jpg').dblclick();
    const dialog = page.getByRole('dialog', { name: 'File not found' });
    await dialog.getByRole('button', { name: 'Browse...' }).click();
    // A valid picture, but not the one that was imported. It is refused and the dialog stays open
    // for the next try.
    await app.desktop.pick(await media.picture('Blue.jpg', { color: 'blue' }));
    await expect(notice(page, 'Re-link failed')).toBeVisible();

    await dialog.getByRole('button', { name: 'Browse...' }).click();
    await app.desktop.pick(original);
    await expect(dialog).toHaveCount(0);
    // Searches the whole panel, so it also shows that Sound.jpg, without its thumbnail, is not
    // flagged.
    await expect(libraryPanel(page).getByRole('button', { name: 'File not found' })).toHaveCount(0);

    await pressOnCard(page, 'Red.jpg', 'Show');
    await expect.poll(() => colorOf(screen)).toBe('red');
  });
});

test('a lost picture is found nearby or removed with its slide, and a deleted one goes for good', async ({
  app,
  page,
  media,
}) => {
  const red = await media.picture('Red.jpg', { color: 'red' });
  await dropIntoLibrary(app, [red, await media.picture('Blue.jpg', { color: 'blue' })]);
  await pressOnCard(page, 'Blue.jpg', 'Add');
  await expect.poll(() => serviceTitles(page)).toEqual(['Blue.jpg']);

  // The paths are read while the files exist; the one of Red.jpg is needed later to put its file
  // back.
  const masters = new Map(
    (await storedMedia(page)).map(({ name, relPath }) => [name, join(app.dataFolder, relPath)]),
  );
  // Leaves the tab while the files are removed, so that opening it again shows the cards as they
  // are without them.
  await openTab(page, 'Songs');
  for (const master of masters.values()) rmSync(master);
  await openTab(page, 'Media');

  const dialog = page.getByRole('dialog', { name: 'File not found' });
  const badgeOf = (name: string) => libraryCard(page, name).getByRole('button', { name: 'File not found' });

  await badgeOf('Blue.jpg').click();
  await dialog.getByRole('button', { name: 'Search nearby' }).click();
  await expect(notice(page, 'Could not find it automatically')).toBeVisible();
  await dialog.getByRole('button', { name: 'Remove from library' }).click();
  // The exact name is needed because "Remove" is also a part of "Remove from library".
  await dialog.getByRole('button', { name: 'Remove', exact: true }).click();
  await expect(libraryCard(page, 'Blue.jpg')).toHaveCount(0);
  // The slide made from the picture has gone from the service along with it.
  expect(await serviceTitles(page)).toEqual([]);

  await badgeOf('Red.jpg').click();
  // The file returns to its old place with the dialog already open, so the search has to look at
  // the disk afresh. The fallback merely satisfies the type, as a map lookup may give undefined.
  copyFileSync(red, masters.get('Red.jpg') ?? '');
  await dialog.getByRole('button', { name: 'Search nearby' }).click();
  await expect(dialog).toHaveCount(0);
  await expect(badgeOf('Red.jpg')).toHaveCount(0);

  await chooseOnCard(page, 'Red.jpg', 'Rotate');
  await expect.poll(() => storedMedia(page)).toMatchObject([{ name: 'Red.jpg', rotation: 90 }]);
  // Rotate leaves the menu open, so Delete is pressed in the same one without opening it again.
  await page.getByRole('menuitem', { name: 'Delete' }).click();
  await pressOnNotice(page, '"Red.jpg" deleted', 'Dismiss notification');

  // The count is 1: Blue.jpg, removed through the dialog for lost files, is not kept here.
  await page.getByRole('button', { name: 'Recently Deleted (1)' }).click();
  await page.getByRole('button', { name: 'Delete Permanently' }).click();
  // The question has a button of the same name as the one that raised it, so the search is limited
  // to the alert.
  await page.getByRole('alertdialog').getByRole('button', { name: 'Delete Permanently' }).click();
  await expect(page.getByRole('dialog', { name: 'Recently Deleted' })).toContainText('Nothing here.');
});

test('a picture in use is deleted only after a question, and comes back to its folder', async ({
  app,
  page,
  media,
}) => {
  await dropIntoLibrary(app, [await media.picture('Cross.jpg')]);
  await pressOnCard(page, 'Cross.jpg', 'Add');

  await page.getByRole('button', { name: 'New folder' }).click();
  await page.getByRole('textbox', { name: 'Folder name' }).fill('Easter');
  await page.keyboard.press('Enter');
  await chooseOnCard(page, 'Cross.jpg', 'Move to folder', 'Easter');
  // The folder's button carries its count, so finding it under this name shows that the move is
  // done. The folder stays open for the rest of the test.
  await page.getByRole('button', { name: 'Easter 1 item' }).click();

  const question = page.getByRole('alertdialog');
  // Deletes through the card's menu and expects the question each time, so a repeated call also
  // checks that the picture is back and still counted as used by one slide.
  async function deleteIt(answer: string) {
    await chooseOnCard(page, 'Cross.jpg', 'Delete');
    await expect(question).toContainText(
      'This background is used by 1 slide in your service. Delete anyway?',
    );
    await question.getByRole('button', { name: answer }).click();
  }

  // Cancel must leave the card in place, as the next call needs it.
  await deleteIt('Cancel');
  await deleteIt('Delete');
  await expect(libraryPanel(page)).toContainText('This folder is empty');
  // The next deletion works on the same card in the open folder, so Undo has to bring back both
  // the card and its use in the service.
  await pressOnNotice(page, '"Cross.jpg" deleted', 'Undo');

  await deleteIt('Delete');
  // Gives up the Undo, which leaves Recently Deleted as the way back.
  await pressOnNotice(page, '"Cross.jpg" deleted', 'Dismiss notification');
  await restoreFromRecentlyDeleted(page);
  // Easter is still the open folder, so a visible card has returned there and not to the top
  // level.
  await expect(libraryCard(page, 'Cross.jpg')).toBeVisible();

  await expect(await searchTab(page, 'Media', 'cross')).toContainText('In Media › Easter');
  await expectSoundScreen(page, 'Media tab');
});

test('songs are found by their words, restyled, hidden, copied and renamed, for good', async ({
  app,
  page,
}) => {
  await fillLibrary(page, [
    songOf('Abide with Me', 'Fast falls the eventide'),
    songOf('Be Thou My Vision', 'O Lord of my heart'),
    songOf('Come Thou Fount', 'Tune my heart to sing'),
    songOf('Doxology', 'Praise God from whom'),
  ]);

  // The word occurs in the lyrics and not in a title, and is typed in capitals.
  await searchTab(page, 'Songs', 'EVENTIDE');
  await expect(libraryCards(page)).toHaveCount(1);
  await libraryCard(page, 'Abide with Me').hover();
  await expect(page.getByRole('dialog', { name: 'Abide with Me lyrics' })).toContainText(
    'Fast falls the eventide',
  );

  // Case, a comma and a doubled space differ from the stored line "O Lord of my heart", and it is
  // still found.
  await searchTab(page, 'Songs', 'O lord, of my  heart');
  await expect(libraryCards(page)).toHaveCount(1);
  await searchTab(page, 'Songs', 'heart');
  // The lyrics of Be Thou My Vision and Come Thou Fount both contain the word.
  await expect(libraryCards(page)).toHaveCount(2);

  // Clears the search, since the selection below needs songs that it would leave out.
  await searchTab(page, 'Songs', '');
  await selectCards(page, 'Abide with Me');
  // Shift extends the selection from Abide with Me to here, which takes in the song between them
  // and makes three. The menu is then opened on the middle one and acts on them together.
  await libraryCard(page, 'Come Thou Fount').click({ modifiers: ['Shift'] });
  await chooseOnCard(page, 'Be Thou My Vision', 'Change preset for 3 songs');
  await expectSoundScreen(page, 'Preset picker');
  // Picks the first preset that is not the current one, so that the choice is a real change.
  await page
    .getByRole('dialog', { name: 'Preset picker' })
    .getByRole('button', { pressed: false })
    .first()
    .click();
  await expect(notice(page, 'Preset changed for 3 songs')).toBeVisible();

  // Backspace in the search box is typing, not deleting.
  await page.getByRole('searchbox', { name: 'Search songs' }).press('Backspace');
  await chooseOnCard(page, 'Be Thou My Vision', 'Hide');
  await chooseOnCard(page, 'Abide with Me', 'Make a copy');
  await chooseOnCard(page, 'Abide with Me (copy)', 'Rename');
  // Goes to whatever Rename has put the focus on and replaces the old name; the line break is
  // typed as Enter and confirms it.
  await page.keyboard.type('Abide (slow)\n');
  // Waits for the stored title, not the one on the card, since the relaunch below reads from
  // storage.
  await expect
    .poll(async () => (await storedSongs(page)).map(({ title }) => title))
    .toContain('Abide (slow)');

  const reopened = await app.relaunch();
  const songs = (await storedSongs(reopened)).map(({ title, defaultPreset, hidden }) => [
    title,
    defaultPreset,
    hidden,
  ]);
  // Sorting arrays compares them as text, here by title. The copy has taken over the new preset,
  // Doxology was outside the selection and has none, and the hidden mark is on one song alone.
  expect(songs.sort()).toEqual([
    ['Abide (slow)', 'builtin-song', undefined],
    ['Abide with Me', 'builtin-song', undefined],
    ['Be Thou My Vision', 'builtin-song', true],
    ['Come Thou Fount', 'builtin-song', undefined],
    ['Doxology', undefined, undefined],
  ]);

  // Five songs are stored and one of them is hidden, which leaves 4.
  await expect(await openTab(reopened, 'Songs')).toContainText('4 songs');
  await reopened.getByRole('button', { name: 'Filter songs' }).click();
  await reopened.getByRole('menuitemradio', { name: 'Show hidden songs' }).click();
  await reopened.getByRole('button', { name: 'Unhide Be Thou My Vision' }).click();
  await expect(libraryPanel(reopened)).toContainText('No hidden songs.');
});

test('two fast clicks on "Blank slide" make one deck', async ({ page }) => {
  await openTab(page, 'Slides');
  await page.getByRole('button', { name: 'New slides' }).click();

  // Both land before the menu has gone, as they do when the page is busy.
  await page.getByRole('menuitem', { name: 'Blank slide' }).evaluate((entry: HTMLElement) => {
    // Two clicks in one run of page code leave no pause between them; a second click by Playwright
    // would first wait for the entry to be ready.
    entry.click();
    entry.click();
  });

  // Waits for the editor to have its deck before the decks are counted.
  await page.waitForFunction(() => __unifiedStore().modals.slideEditorTarget?.kind === 'library');
  // The arrays must also agree in length, so a second deck would fail this.
  expect(await page.evaluate(() => window.slideLibraryAPI.getAll())).toMatchObject({
    slides: [{ title: 'New slides' }],
  });
});

test('the open tab folds the library away, and any tab brings it back with its search', async ({ page }) => {
  await searchTab(page, 'Songs', 'grace');
  // Songs is already the open tab after the search, so this click folds the panel instead of
  // switching.
  await page.getByRole('tab', { name: 'Songs' }).click();
  await expect(page.locator('[data-panel="browser"]')).toHaveCSS('width', '96px');

  // The tabs keep separate searches: Slides comes up empty, while Songs still has its word after
  // the folding and the change of tabs.
  await expect((await openTab(page, 'Slides')).getByRole('searchbox')).toHaveValue('');
  await expect((await openTab(page, 'Songs')).getByRole('searchbox')).toHaveValue('grace');
});
