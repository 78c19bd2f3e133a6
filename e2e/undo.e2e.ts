/*
 * Checks that typed or deleted work can be kept or brought back: a quit with an unsaved song, undo
 * after deletions and during a show, and the Tab key between the texts of a slide. Each test gets
 * a laptop and a projector and skips the sample service, so that only what it adds is there to be
 * undone. The results are read from the library, the service and the editor, not just from the
 * notices.
 */
import { LAPTOP, PROJECTOR } from './harness/displays';
import { expect, test } from './harness/test';
import {
  chooseOnCard,
  libraryCard,
  notice,
  openTab,
  pressOnNotice,
  songOf,
  storeInLibrary,
} from './support/browser';
import { button } from './support/button';
import { openOutputs } from './support/live';
import { skipSampleService } from './support/liveService';
import { lyricEditor, openNewSong, slideEditor } from './support/songs';
import { slideCard } from './support/timeline';
import { addVerse, serviceTitles } from './support/workspace';

test.use({ setup: { displays: [LAPTOP, PROJECTOR] } });
test.beforeEach(({ app }) => skipSampleService(app));

test('a quit asks about a song that is being typed', async ({ app, page }) => {
  await openNewSong(page);
  await page.keyboard.type('Be still, my soul');

  const question = page.getByRole('dialog', { name: /^Save changes to/ });
  // Closes twice, once to cancel and once to save. The question is a locator that is looked up
  // anew on each use, so it serves for both dialogs.
  await app.desktop.close(page);
  await app.screenshot('quit-with-open-song');
  await question.getByRole('button', { name: 'Cancel' }).click();
  await expect(lyricEditor(page)).toContainText('Be still, my soul');

  await app.desktop.close(page);
  await question.getByRole('button', { name: 'Save', exact: true }).click();
  // The next launch has to wait for the old program to end; the song it then finds must have been
  // saved before that.
  await app.ended();
  await openTab(await app.launch(), 'Songs');
  await expect(libraryCard(app.page, 'Untitled Song')).toBeVisible();
});

test('Undo names what it takes back: the newest deletion alone, and during a show the edit', async ({
  app,
  page,
}) => {
  await storeInLibrary(page, [songOf('Old hymn', 'La'), songOf('New hymn', 'Lo')]);
  await openOutputs(app, ['MAIN']);
  await openTab(page, 'Songs');
  for (const title of ['Old hymn', 'New hymn']) await chooseOnCard(page, title, 'Delete');
  // The second deletion replaces the notice of the first, so the one Undo on offer belongs to New
  // hymn and Old hymn stays deleted.
  await expect(notice(page, '"Old hymn" deleted')).toHaveCount(0);
  await pressOnNotice(page, '"New hymn" deleted', 'Undo');
  await expect(libraryCard(page, 'New hymn')).toBeVisible();
  await expect(libraryCard(page, 'Old hymn')).toHaveCount(0);

  await addVerse(page, 'John 3:16');
  // What is done within half a second undoes as one step.
  await page.waitForTimeout(600);
  await addVerse(page, 'Romans 8:28');
  await slideCard(page, 'John 3:16').click();
  // Makes sure the show has begun before the shortcut is pressed. Going live came after the verse
  // was added, yet the undo must take back Romans 8:28 and not the live slide.
  await page.waitForFunction(() => __unifiedStore().live.current);
  await page.keyboard.press('ControlOrMeta+z');
  await expect(page.getByText('Undone: added "Romans 8:28"')).toBeVisible();
  await app.screenshot('undone-during-show');
  expect(await serviceTitles(page)).toEqual(['John 3:16']);
});

test('Tab leads from a slide’s title to its next text', async ({ page }) => {
  await (await openTab(page, 'Slides')).getByRole('button', { name: 'New slides' }).first().click();
  await page.getByRole('menuitem', { name: 'Blank slide' }).click();
  await button(page, 'Slide 1').click();
  await button(page, 'Edit title').press('Enter');
  await page.keyboard.type('The Good Shepherd');
  await page.keyboard.press('Tab');
  await page.keyboard.type('John 10');
  await button(page, 'Done').click();
  // The pattern asks for both texts in this order, so it fails if Tab left the second one in the
  // title.
  await expect(slideEditor(page).locator('[data-deck-card]')).toContainText(/The Good Shepherd.*John 10/);
});
