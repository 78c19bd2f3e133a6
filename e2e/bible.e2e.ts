/*
 * Takes Bible passages from the search field to the service and the screen. The tests cover
 * forgiving searches, passages added as groups, browsing by book and verse, and answers to bad
 * input. A small translation with gaps, written to the data folder before the launch, shows what
 * happens to verses that a Bible lacks and to slides whose Bible has been removed. Most tests skip
 * the sample service, so that they can compare the whole service with what they added.
 */
import { mkdirSync, rmSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { writeBibleFile } from '@backend/services/bible/writeBibleFile';
import { writeFiles } from '@backend/testing/writeFiles';
import type { Page } from '@playwright/test';
import type { App } from './harness/App';
import { LAPTOP, PROJECTOR } from './harness/displays';
import { expect, test } from './harness/test';
import { signInQuickly } from './support/account';
import { libraryCard, libraryCards, openTab, pressOnCard, searchTab } from './support/browser';
import { button } from './support/button';
import { openOutputs, shownLayer } from './support/live';
import { skipSampleService } from './support/liveService';
import { expectSoundScreen } from './support/settings';
import { slideEditor } from './support/songs';
import { dragTo, expectLive, itemHeader, slideCard } from './support/timeline';
import { serviceTitles } from './support/workspace';

/**
 * Reads the store inside the page and answers one list of references per group, in the order of
 * the service. This shows how a passage was split, which the titles alone do not.
 */
function groupedReferences(page: Page) {
  return page.evaluate(() => {
    const { timelineOrder, getGroupChildren } = __unifiedStore().timeline;
    return timelineOrder.map((id) => getGroupChildren(id).map((slide) => slide.ref));
  });
}

test.describe('on a first launch', () => {
  test.use({ setup: { displays: [LAPTOP, PROJECTOR] } });

  test('a mistyped reference reaches the screen without a network', async ({ app, page }) => {
    const [output] = await openOutputs(app, ['MAIN']);
    // The output is already open, so from here on search, text and display have to do without a
    // network.
    await app.desktop.context.setOffline(true);

    // Typed key by key, as a person would. The misspelt book and the missing colon must still lead
    // to John 3:16.
    await page.getByRole('searchbox', { name: 'Search the Bible' }).pressSequentially('jhon 3 16');
    await pressOnCard(page, 'John 3:16', 'Show');

    await expect(shownLayer(output)).toContainText(
      'For God so loved the world, that he gave his only begotten Son',
    );
    await expect(shownLayer(output)).toContainText('John 3:16');

    // The search field has let go of the keys, so the clicker goes back to the service.
    await page.keyboard.press('PageDown');
    await expectLive(page, 'This is a sample service');
  });
});

test('passages are added as groups, and verses are found by words or by browsing', async ({ app }) => {
  skipSampleService(app);
  const page = await app.launch();

  await searchTab(page, 'Bible', 'Psalm 23');
  await pressOnCard(page, 'Psalm 23', 'Add');
  await searchTab(page, 'Bible', 'Rom 8:38-9:2');
  await pressOnCard(page, 'Romans 8:38-9:2', 'Add');

  await expect.poll(() => serviceTitles(page)).toEqual(['Psalm 23', 'Romans 8:38-9:2']);
  // A range may cross a chapter: Romans 8:38-9:2 becomes 8:38, 8:39, 9:1 and 9:2, all in one
  // group.
  expect(await groupedReferences(page)).toEqual([
    [1, 2, 3, 4, 5, 6].map((verse) => `Psalm 23:${verse}`),
    ['Romans 8:38', 'Romans 8:39', 'Romans 9:1', 'Romans 9:2'],
  ]);

  await searchTab(page, 'Bible', 'my shepherd');
  // A verse found by its words is dropped before the existing psalm, and becomes an item of its
  // own.
  await dragTo(libraryCard(page, 'Psalm 23:1'), itemHeader(page, 'Psalm 23'), 'before');
  await expect.poll(() => serviceTitles(page)).toEqual(['Psalm 23:1', 'Psalm 23', 'Romans 8:38-9:2']);

  const tab = await searchTab(page, 'Bible', 'Psalm 23:1-3, 6');
  await tab.getByRole('button', { name: 'Psalm 23:6', exact: true }).click();
  await expect(libraryCards(page).first()).toHaveAccessibleName(/Psalm 23:6/);

  // An empty search brings back the list of books to browse.
  await searchTab(page, 'Bible', '');
  // Names match by part unless told otherwise, so Verse would also fit Verse 7.
  for (const name of ['1 John', 'Chapter 4', 'Verse'])
    await tab.getByRole('button', { name, exact: true }).click();
  // The two clicks with Shift mark the ends of the passage, and verse 8 between them comes along.
  for (const name of ['Verse 7', 'Verse 9'])
    await page.getByRole('button', { name, exact: true }).click({ modifiers: ['Shift'] });
  await expect(libraryCards(page).first()).toHaveAccessibleName('Passage 1 John 4:7-9');
  await expectSoundScreen(page, 'Bible tab');
});

test('a junk file beside the Bible costs nothing, and bad input gets a plain answer', async ({ app }) => {
  skipSampleService(app);
  // Has to be there before the launch, with the ending of a real Bible file.
  writeFiles(app.dataFolder, { 'data/bibles/AAA.sqlite': 'This is no database, whatever its name says.' });
  const page = await app.launch();

  await (await openTab(page, 'Bible')).getByRole('combobox', { name: 'Translation' }).click();
  // A list of one pattern demands exactly one option, so the junk file may not appear as a
  // translation.
  await expect(page.getByRole('option')).toHaveText([/^KJV/]);
  await page.keyboard.press('Escape');

  // Pairs of what is typed and what the tab has to say. Quotes, stars and brackets left open must
  // not break the search: the fourth still finds John 11:35 by its words, and the fifth merely
  // finds nothing.
  const answers = [
    ['John 99:1', 'John has 21 chapters.'],
    ['John 3:99', 'John 3 has 36 verses.'],
    ['Hezekiah 4:2', 'There is no book called "Hezekiah".'],
    ['"jesus wept* (', 'John 11:35'],
    ['NEAR(xyzzy OR) text:^', 'No verses found'],
    ['a'.repeat(10_000), 'That is too long to search for'],
  ] as const;
  for (const [query, answer] of answers)
    await expect(await searchTab(page, 'Bible', query)).toContainText(answer);

  // Without a number the book could be either letter, so the tab offers a choice.
  await (await searchTab(page, 'Bible', 'Corinthians 13:4'))
    .getByRole('button', { name: '1 Corinthians 13:4' })
    .click();
  await expect(libraryCard(page, '1 Corinthians 13:4')).toContainText('Charity suffereth long');
});

/** A church's own translation, which counts verse 4 of John 5 but leaves it out. */
function installParishBible({ dataFolder }: App): string {
  const path = join(dataFolder, 'data', 'bibles', 'PARISH.sqlite');
  // The text defaults to one that names the verse number, so a slide tells which verse it came
  // from. Only a missing argument gets it: the empty text passed for John 5:4 stays empty.
  const verse = (book: string, chapter: number, number: number, text = `The parish reads ${number}.`) => ({
    book,
    chapter,
    verse: number,
    text,
  });
  // The app has not been launched yet, so the folder may not exist.
  mkdirSync(dirname(path), { recursive: true });
  writeBibleFile(path, { name: 'Parish Bible', copyright: '© The Parish' }, [
    verse('Isaiah', 61, 1),
    verse('Isaiah', 61, 2),
    verse('Isaiah', 61, 8),
    verse('John', 5, 3),
    verse('John', 5, 4, ''),
    verse('John', 5, 5),
  ]);
  // The caller needs the path to remove the Bible later.
  return path;
}

/**
 * The translation is offered as PARISH, the name of its file. The app has to be launched after the
 * file was written.
 */
async function chooseParishBible(page: Page): Promise<void> {
  await (await openTab(page, 'Bible')).getByRole('combobox', { name: 'Translation' }).click();
  await page.getByRole('option', { name: 'PARISH' }).click();
}

test('a verse in the service keeps its words when its Bible and the network have gone', async ({ app }) => {
  skipSampleService(app);
  const file = installParishBible(app);
  const page = await app.launch({ displays: [LAPTOP, PROJECTOR] });
  await chooseParishBible(page);
  await expect(await searchTab(page, 'Bible', 'John 5:4')).toContainText(
    'John 5:4 is not in this translation',
  );
  await searchTab(page, 'Bible', 'John 5:3-5');
  await pressOnCard(page, 'John 5:3-5', 'Add');
  // The group keeps the title John 5:3-5 but gets two slides, as verse 4 has no text.
  await expect.poll(() => groupedReferences(page)).toEqual([['John 5:3', 'John 5:5']]);

  await app.quit();
  rmSync(file);
  const later = await app.launch();
  const [projector] = await openOutputs(app, ['MAIN']);
  await app.desktop.context.setOffline(true);
  await itemHeader(later, 'John 5:3-5').click();
  await slideCard(later, 'John 5:5').click();
  await expect(shownLayer(projector)).toContainText('The parish reads 5.');
  await expect(shownLayer(projector)).toContainText('© The Parish');
});

test('sermon notes bring every place of a reading, and no slide for a verse that the Bible leaves out', async ({
  cloud,
  app,
}) => {
  skipSampleService(app);
  installParishBible(app);
  const page = await signInQuickly(app, cloud);
  await chooseParishBible(page);
  await (await openTab(page, 'Slides')).getByRole('button', { name: 'New slides' }).first().click();
  await page.getByRole('menuitem', { name: 'Zariz Avidiz' }).click();

  const notes = page.getByRole('dialog', { name: 'Zariz Avidiz' });
  // A heading and two readings on lines of their own. The second has a gap, and has to give verses
  // 1, 2 and 8.
  await notes.getByRole('textbox', { name: 'Sermon notes' }).fill('The pool\nJohn 5:3-5\nIsaiah 61:1-2, 8');
  await button(page, 'Design slides').click();
  await expect(notes.getByRole('listitem')).toContainText([
    'John 5:3',
    'John 5:5',
    'Isaiah 61:1',
    'Isaiah 61:2',
    'Isaiah 61:8',
  ]);
  await button(page, 'Use these').click();
  // The heading comes first, then verses 3 and 5 of John and 1, 2 and 8 of Isaiah, in the order of
  // the notes.
  await expect(slideEditor(page).locator('[data-deck-card]')).toContainText([
    'The pool',
    ...[3, 5, 1, 2, 8].map((number) => `The parish reads ${number}.`),
  ]);
});
