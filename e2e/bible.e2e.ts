import { writeFiles } from '@backend/testing/writeFiles';
import type { Page } from '@playwright/test';
import { LAPTOP, PROJECTOR } from './harness/displays';
import { expect, test } from './harness/test';
import { libraryCard, libraryCards, openTab, pressOnCard, searchTab } from './support/browser';
import { openOutputs, shownLayer } from './support/live';
import { skipSampleService } from './support/liveService';
import { expectSoundScreen } from './support/settings';
import { dragTo, expectLive, itemHeader } from './support/timeline';
import { serviceTitles } from './support/workspace';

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
    await app.desktop.context.setOffline(true);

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
  expect(await groupedReferences(page)).toEqual([
    [1, 2, 3, 4, 5, 6].map((verse) => `Psalm 23:${verse}`),
    ['Romans 8:38', 'Romans 8:39', 'Romans 9:1', 'Romans 9:2'],
  ]);

  await searchTab(page, 'Bible', 'my shepherd');
  await dragTo(libraryCard(page, 'Psalm 23:1'), itemHeader(page, 'Psalm 23'), 'before');
  await expect.poll(() => serviceTitles(page)).toEqual(['Psalm 23:1', 'Psalm 23', 'Romans 8:38-9:2']);

  const tab = await searchTab(page, 'Bible', 'Psalm 23:1-3, 6');
  await tab.getByRole('button', { name: 'Psalm 23:6', exact: true }).click();
  await expect(libraryCards(page).first()).toHaveAccessibleName(/Psalm 23:6/);

  await searchTab(page, 'Bible', '');
  for (const name of ['1 John', 'Chapter 4', 'Verse'])
    await tab.getByRole('button', { name, exact: true }).click();
  for (const name of ['Verse 7', 'Verse 9'])
    await page.getByRole('button', { name, exact: true }).click({ modifiers: ['Shift'] });
  await expect(libraryCards(page).first()).toHaveAccessibleName('Passage 1 John 4:7-9');
  await expectSoundScreen(page, 'Bible tab');
});

test('a junk file beside the Bible costs nothing, and bad input gets a plain answer', async ({ app }) => {
  skipSampleService(app);
  writeFiles(app.dataFolder, { 'data/bibles/AAA.sqlite': 'This is no database, whatever its name says.' });
  const page = await app.launch();

  await (await openTab(page, 'Bible')).getByRole('combobox', { name: 'Translation' }).click();
  await expect(page.getByRole('option')).toHaveText([/^KJV/]);
  await page.keyboard.press('Escape');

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

  await (await searchTab(page, 'Bible', 'Corinthians 13:4'))
    .getByRole('button', { name: '1 Corinthians 13:4' })
    .click();
  await expect(libraryCard(page, '1 Corinthians 13:4')).toContainText('Charity suffereth long');
});
