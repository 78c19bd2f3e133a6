/*
 * Plays whole imports through the dialog and checks what they leave in the song store, on the
 * library's cards and on the screens. Each journey writes its sources into the temporary home and
 * only then launches, which is why the tests ask for `app` and not for `page`, a fixture that
 * launches before a test's body runs. Folder pickers are answered through `app.desktop`. Two
 * journeys import a source again after a correction by hand, to tell what follows the source from
 * what stays as edited.
 */
import { join } from 'node:path';
import {
  pptxFile,
  probundle,
  proPresenter6File,
  proPresenter7File,
  rtfOf,
  type Slides,
  songSelectFile,
} from '@backend/services/smartImport/testing/sampleFiles';
import {
  writeEasyWorshipProfile,
  writeOpenLpLibrary,
} from '@backend/services/smartImport/testing/sampleLibraries';
import { writeFiles } from '@backend/testing/writeFiles';
import type { Page } from '@playwright/test';
import { PROJECTOR } from './harness/displays';
import { expect, test } from './harness/test';
import { chooseOnCard, libraryCard, openTab, pressOnCard, storedSongs } from './support/browser';
import { button } from './support/button';
import { previewOf, shownLayer } from './support/live';
import { skipSampleService } from './support/liveService';
import { connectScreen } from './support/screens';
import { chooseSettings, expectSoundScreen } from './support/settings';
import { importReviewed, openImportDialog, openLpFolder } from './support/smartImport';
import { slideEditor, typeOverOnSlide } from './support/songs';
import { chooseFromMenu, itemHeader, slideCard } from './support/timeline';

test.beforeEach(({ app }) => skipSampleService(app));

/**
 * The order names the chorus twice, so three stored texts fill four places when the song is
 * presented.
 */
const ASSURANCE = {
  title: 'Blessed Assurance',
  verses: {
    v1: 'Blessed assurance, Jesus is mine',
    v2: 'Perfect submission, perfect delight',
    c1: 'This is my story, this is my song',
  },
  order: 'v1 c1 v2 c1',
};
/**
 * Carries no `order` of its own. The second journey adds one later, as a change that comes from
 * the source alone.
 */
const KOREAN = {
  title: '나 같은 죄인 살리신',
  verses: { v1: '나 같은 죄인 살리신 주 은혜 놀라워', v2: '큰 죄악에서 건지신 주 은혜 고마워' },
};

/**
 * Each slide is a label followed by its words. The labels come back from the store as the sections
 * `verse` and `chorus`.
 */
const HYMN: Slides = [
  ['Verse 1', 'Sublime gracia del Señor'],
  ['Chorus', 'Que a un infeliz salvó'],
];

/**
 * Reads the store afresh at each call, so a result taken earlier can be compared with a later one.
 * Undefined when no song has the title.
 */
async function songNamed(page: Page, title: string) {
  return (await storedSongs(page)).find((song) => song.title === title);
}

test('an OpenLP library is found, imported and presented in its verse order', async ({ app }) => {
  writeOpenLpLibrary(openLpFolder(app), [ASSURANCE, KOREAN]);
  const page = await app.launch();

  const dialog = await openImportDialog(page);
  await expect(dialog.getByRole('listitem', { name: 'OpenLP' })).toContainText('2 songs found');
  await expectSoundScreen(page, 'import-sources');
  await app.screenshot('import-sources');
  await dialog.getByRole('button', { name: 'Continue' }).click();
  await expect(await importReviewed(dialog)).toHaveText('2 songs added to your Songs library.');
  await page.keyboard.press('Tab');
  await expect(dialog.getByRole('button', { name: 'Import more' })).toBeFocused();
  await app.screenshot('import-result');
  await dialog.getByRole('button', { name: 'Show my songs' }).click();

  await expect(libraryCard(page, KOREAN.title)).toBeVisible();
  await pressOnCard(page, ASSURANCE.title, 'Add');
  // A click on a plain heading leaves the card's button, so that the arrow keys below step through
  // the service.
  await page.getByRole('heading', { name: 'Preview' }).click();

  const { v1, v2, c1 } = ASSURANCE.verses;
  // Five presses: the title comes first, then `v1 c1 v2 c1` from the library's order, with the
  // chorus after each verse.
  for (const words of [ASSURANCE.title, v1, c1, v2, c1]) {
    await page.keyboard.press('ArrowRight');
    await expect(shownLayer(previewOf(page, 'MAIN'))).toContainText(words);
  }
});

test('importing again adds nothing, follows the source, and spares an edit made here', async ({ app }) => {
  writeOpenLpLibrary(openLpFolder(app), [ASSURANCE, KOREAN]);
  const page = await app.launch();

  // Checks the count that the dialog promises before the import and the one it reports afterwards.
  // Closing the dialog at the end lets the next call open it anew.
  async function importAll(preview: string, summary: string) {
    const dialog = await openImportDialog(page);
    await dialog.getByRole('button', { name: 'Continue' }).click();
    await expect(dialog).toContainText(preview);
    await expect(await importReviewed(dialog)).toContainText(summary);
    await dialog.getByRole('button', { name: 'Close' }).click();
  }
  await importAll('Songs: 2 new.', '2 songs added');
  await importAll('Songs: 2 you already have.', 'Nothing new to add.');
  // Taken after two imports, so that the id compared at the end is the one the song had before its
  // source changed.
  const before = await songNamed(page, KOREAN.title);

  await chooseOnCard(page, ASSURANCE.title, 'Edit');
  // The save button tells the editor apart from any other dialog on the page.
  const save = page.locator('[data-tour="lyriceditor.save"]');
  const editor = page.getByRole('dialog').filter({ has: save });
  await editor.getByText(ASSURANCE.verses.v1).first().click();
  await page.keyboard.press('End');
  await page.keyboard.type(' forever');
  await save.click();
  // The edit has to be finished before the source changes, or the third import could meet the song
  // as it was.
  await expect(editor).toBeHidden();

  // Both songs change in the same way at the source, in their order alone. The one edited here is
  // counted as already present, and the untouched one is updated.
  writeOpenLpLibrary(openLpFolder(app), [
    { ...ASSURANCE, order: 'c1 v1 v2' },
    { ...KOREAN, order: 'v2 v1' },
  ]);
  await importAll('Songs: 1 you already have, 1 will be updated.', '1 existing item updated');

  // The same id shows an update in place, not a second copy, and the section numbers 2 and 1 show
  // the new order `v2 v1`.
  expect(await songNamed(page, KOREAN.title)).toMatchObject({
    id: before?.id,
    slides: [{ sectionNumber: 2 }, { sectionNumber: 1 }],
  });
  // The edited verse is still the first slide. Had the new order `c1 v1 v2` been taken over, the
  // chorus would stand here, without the added word.
  expect((await songNamed(page, ASSURANCE.title))?.slides[0]?.lines.join(' ')).toContain('forever');
});

test('a mixed folder brings its labels and numbers, and names what was skipped', async ({ app }) => {
  const folder = join(app.home.path, 'Backup');
  // Three of these files hold numbered songs, one of them inside a bundle. The slide without a
  // label goes to the Slides library, the cut-off XML is the song that can't be read, and the
  // empty `.pro5` can be known by its name alone.
  writeFiles(folder, {
    'Seven.pro': proPresenter7File(HYMN, { ccli: 701 }),
    'Set.probundle': probundle({ '/Users/av/Bundled.pro': proPresenter7File(HYMN, { ccli: 702 }) }),
    'Six.pro6': proPresenter6File(HYMN, 'CCLISongNumber="703"'),
    'John 3_16.pro': proPresenter7File([['', 'For God so loved the world']]),
    'Broken.pro6': '<RVPresentationDocument',
    'Ancient.pro5': '',
  });
  // The fourth song lies in a subfolder of the one that is picked. A blank line parts its slides,
  // and each label is the first line of its paragraph.
  writeEasyWorshipProfile(join(folder, 'Default'), [
    { title: 'Easy', words: rtfOf(HYMN.map((slide) => slide.join('\n')).join('\n\n')), reference: '704' },
  ]);
  const page = await app.launch();
  await chooseSettings(page, 'Dark');

  const dialog = await openImportDialog(page);
  const picker = dialog.getByRole('button', { name: 'Choose a different folder' });
  // A cancelled picker is no empty folder: the button must work again, and no message may say that
  // nothing was found.
  await picker.click();
  await app.desktop.answer('Cancel');
  // Waits until the cancelled answer has been dealt with. Checked sooner, the missing message
  // would prove nothing.
  await expect(picker).toBeEnabled();
  await expect(dialog).not.toContainText('No songs found');

  await picker.click();
  await app.desktop.pick(folder);
  await expect(dialog).toContainText("1 song couldn't be read and was skipped.");
  await expect(dialog).toContainText('These are files from ProPresenter 5 or older.');
  await dialog.getByRole('button', { name: /^Songs/ }).click();
  await expect(dialog).toContainText('Songs: 4 new.');
  await expectSoundScreen(page, 'import-review');
  await app.screenshot('import-review');
  await expect(await importReviewed(dialog)).toContainText('1 slide added to your Slides library.');

  // One line for each song, such as `701 Seven verse,chorus`; an array in a template is joined by
  // commas. Sorting leaves the order of the store out of the comparison.
  const songs = (await storedSongs(page)).map(
    ({ ccli, title, slides }) => `${ccli} ${title} ${slides.map(({ section }) => section)}`,
  );
  expect(songs.sort()).toEqual(
    ['701 Seven', '702 Bundled', '703 Six', '704 Easy'].map((song) => `${song} verse,chorus`),
  );
});

test('a reordered PowerPoint keeps its order, and SongSelect texts import beside other files', async ({
  app,
}) => {
  const folder = join(app.home.path, 'Downloads');
  // The deck's first slide holds the title alone, and the line with the CCLI number is taken out
  // of the second, so four slides become a song of three. The rota is a text file that is no song,
  // and is counted as skipped.
  writeFiles(folder, {
    'Abide.pptx': pptxFile([
      'Abide',
      'Fast falls the eventide\n~CCLI Song # 43190',
      'The darkness deepens',
      'Lord, with me abide',
    ]),
    'gracia.txt': songSelectFile('Sublime Gracia', HYMN, 22025),
    'rota.txt': 'Coffee: Ann',
  });
  const page = await app.launch();
  const dialog = await openImportDialog(page);

  // Both rows are given the same folder, and each must count its own kind of file. Waiting for the
  // count ends one search before the next picker opens.
  for (const name of ['PowerPoint files', 'CCLI SongSelect files']) {
    const row = dialog.getByRole('listitem', { name });
    await row.getByRole('button', { name: 'Choose folder' }).click();
    await app.desktop.pick(folder);
    await expect(row).toContainText('1 song found');
  }
  await expect(dialog).toContainText('1 other text file skipped.');
  await dialog.getByRole('button', { name: 'Continue' }).click();
  await importReviewed(dialog);

  const deck = await songNamed(page, 'Abide');
  expect(deck?.ccli).toBe('43190');
  expect(deck?.slides.flatMap(({ lines }) => lines)).toEqual([
    'Fast falls the eventide',
    'The darkness deepens',
    'Lord, with me abide',
  ]);
  expect(await songNamed(page, 'Sublime Gracia')).toMatchObject({
    ccli: '22025',
    slides: [{ section: 'verse' }, { section: 'chorus' }],
  });
});

test('an imported deck is corrected in the library and in the service, and keeps both', async ({ app }) => {
  const folder = join(app.home.path, 'Downloads');
  // The spelling mistakes are deliberate: they are what the journey corrects, and they stay in the
  // file for the import after the relaunch.
  writeFiles(folder, { 'Announcements.pptx': pptxFile(['Coffee at tenn', 'Youth on Fridey']) });

  // Takes the page as a parameter because the journey calls it again after the relaunch, with the
  // new `app.page`.
  async function importNotices(page: Page, summary: string) {
    const dialog = await openImportDialog(page);
    const row = dialog.getByRole('listitem', { name: 'PowerPoint files' });
    await row.getByRole('button', { name: 'Choose folder' }).click();
    await app.desktop.pick(folder);
    await dialog.getByRole('button', { name: 'Continue' }).click();
    await expect(await importReviewed(dialog)).toContainText(summary);
    await dialog.getByRole('button', { name: 'Close' }).click();
  }
  const page = await app.launch();
  await importNotices(page, '1 slide added');

  const projector = await connectScreen(app, PROJECTOR);
  await openTab(page, 'Slides');
  await pressOnCard(page, 'Announcements', 'Add');
  await itemHeader(page, 'Announcements').click();
  await slideCard(page, 'Coffee at tenn').click();
  await expect(shownLayer(projector)).toContainText('Coffee at tenn');

  await chooseFromMenu(libraryCard(page, 'Announcements'), 'Edit');
  await slideEditor(page).locator('[data-deck-card]').first().click();
  await typeOverOnSlide(page, 'Coffee at tenn', 'Coffee at ten');
  await button(page, 'Close slide editor').click();
  // The slide on the projector changes without being shown again. The whole text is compared,
  // because the misspelt "tenn" also contains "ten".
  await expect(shownLayer(projector)).toHaveText('Coffee at ten');

  // The second mistake is corrected from the service's card, where the first was corrected from
  // the library's.
  await chooseFromMenu(slideCard(page, 'Youth on Fridey'), 'Edit');
  await typeOverOnSlide(page, 'Youth on Fridey', 'Youth on Friday');
  await button(page, 'Close slide editor').click();
  await page.keyboard.press('ArrowRight');
  await expect(shownLayer(projector)).toHaveText('Youth on Friday');
  await app.screenshot('import-deck-corrected');

  // From here on the old `page` belongs to a program that has ended, and what is found must have
  // been stored.
  await app.relaunch();
  await importNotices(app.page, 'Nothing new to add.');
  await openTab(app.page, 'Slides');
  await chooseFromMenu(libraryCard(app.page, 'Announcements'), 'Edit');
  // The second correction was made in the service, so finding it on the library's deck shows that
  // it went there too, and that the import in between did not undo it.
  await expect(slideEditor(app.page).locator('[data-deck-card]')).toContainText([
    'Coffee at ten',
    'Youth on Friday',
  ]);
  await button(app.page, 'Close slide editor').click();
  for (const words of ['Coffee at ten', 'Youth on Friday'])
    await expect(slideCard(app.page, words)).toBeVisible();
});
