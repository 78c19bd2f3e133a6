import { globSync } from 'node:fs';
import { join } from 'node:path';
import { REMOTE_CONFIG_PATH } from '@cloud/remoteConfig';
import { LICENSED_BIBLE, LICENSED_MARKER } from '@devcloud/onlineBibles/licensedBible';
import type { Page } from '@playwright/test';
import { DAY_MS } from '@shared/utils/durations';
import Database from 'better-sqlite3';
import type { App } from '../harness/App';
import { LAPTOP, PROJECTOR } from '../harness/displays';
import { expect, test } from '../harness/test';
import { signInQuickly } from '../support/account';
import { libraryPanel, notice, openTab, pressOnNotice, searchTab } from '../support/browser';
import { letShowEnd, openOutputs, outputOf, shownLayer } from '../support/live';
import { skipSampleService } from '../support/liveService';
import { closeSettings, expectSoundScreen, openSettings } from '../support/settings';
import { slideCard } from '../support/timeline';
import { addVerse } from '../support/workspace';
import { filesWithLicensedText } from './licensedText';

test.use({ setup: { displays: [LAPTOP, PROJECTOR] } });

async function chooseTranslation(page: Page, code: string): Promise<void> {
  await (await openTab(page, 'Bible')).getByRole('combobox', { name: 'Translation' }).click();
  await page.getByRole('option', { name: code }).click();
}

/** The words of each verse of the saved service, in the database and in every backup of it. */
function storedWords({ dataFolder }: App): (string | null)[][] {
  // The pattern takes `timeline.db` and names such as `timeline.bak1`, but not a side file such as
  // `timeline.db-wal`. The result has one inner list for each file found.
  return globSync('timeline.{db,bak*}', { cwd: dataFolder }).map((name) => {
    const db = new Database(join(dataFolder, name), { readonly: true });
    try {
      // `pluck` gives the bare column value instead of a row object, so a verse without words
      // comes out as null.
      return db.prepare<[], string | null>('SELECT content FROM timeline_items').pluck().all();
    } finally {
      // Callers may repeat this in a retry, so the handle is released even when the query throws.
      db.close();
    }
  });
}

/**
 * Reads from the running page, one entry for each slide in map order, with undefined where a slide
 * has no date.
 */
const fetchDates = (page: Page) =>
  page.evaluate(() =>
    [...__unifiedStore().timeline.slides.values()].map(({ metadata }) => metadata?.scriptureFetchedAt),
  );

test('licensed text is credited and reported wherever it is shown, and never lies readable on the disk', async ({
  cloud,
  app,
}) => {
  skipSampleService(app);
  const page = await signInQuickly(app, cloud);
  const { showings } = cloud.services.onlineBibles;
  const [projector] = await openOutputs(app, ['MAIN']);

  const settings = await openSettings(page, 'Bibles');
  await settings.getByRole('button', { name: `Pin ${LICENSED_BIBLE.code}` }).click();
  await expectSoundScreen(page, 'the Bible settings');
  await app.screenshot('online-bible-settings');
  await closeSettings(page);

  await chooseTranslation(page, LICENSED_BIBLE.code);
  // `add` hands back a function that lifts this fault, which lets the same search fail first and
  // succeed on "Try again".
  const giveIn = cloud.faults.add('POST /bible/verse', { instead: { status: 429 } });
  await searchTab(page, 'Bible', 'John 3:16');
  await expect(libraryPanel(page)).toContainText(`${LICENSED_BIBLE.code} can't be reached right now.`);
  giveIn();
  await libraryPanel(page).getByRole('button', { name: 'Try again' }).click();
  await expect(libraryPanel(page)).toContainText(LICENSED_MARKER);

  await addVerse(page, 'John 3:16');
  await addVerse(page, 'John 3:17');
  // Searching and adding put the words before the operator alone, which must not count as a
  // showing.
  expect(showings).toEqual([]);

  await slideCard(page, 'John 3:16').click();
  await expect(shownLayer(projector)).toContainText(LICENSED_MARKER);
  await expect(shownLayer(projector)).toContainText(LICENSED_BIBLE.copyright);
  await expect.poll(() => showings).toHaveLength(1);

  await app.goOffline();
  await searchTab(page, 'Bible', 'Romans 8:28');
  await expect(libraryPanel(page)).toContainText('Check your internet connection');

  await slideCard(page, 'John 3:17').click();
  await expect(shownLayer(projector)).toContainText('John 3:17');
  // The files are examined after the quit, when the app has finished writing. The count is still
  // 1, as the second verse went on screen without a connection.
  await app.quit();
  expect(await filesWithLicensedText(app)).toEqual([]);
  expect(showings).toHaveLength(1);

  await app.comeOnline();
  await app.launch();
  // The offline showing has to outlast the quit: it is reported after the next launch, which takes
  // the count from 1 to 2.
  await expect.poll(() => showings).toHaveLength(2);
});

test('old text is fetched again, and text whose licence has ended goes once nothing is shown', async ({
  cloud,
  app,
}) => {
  skipSampleService(app);
  const page = await signInQuickly(app, cloud);
  await openOutputs(app, ['MAIN']);
  await chooseTranslation(page, LICENSED_BIBLE.code);
  await addVerse(page, 'John 3:16');

  const longAgo = new Date(Date.now() - 23 * DAY_MS).toISOString();
  // The date goes in as an argument because the function runs in the page and can't see variables
  // of the test.
  await page.evaluate((scriptureFetchedAt) => {
    const { slides, updateSlide } = __unifiedStore().timeline;
    for (const id of slides.keys()) updateSlide(id, { metadata: { scriptureFetchedAt } });
  }, longAgo);

  // The publisher's word comes while the verse is on the screen.
  const show = Promise.withResolvers<void>();
  // The answer is held until `show.resolve()`, so the relaunched app learns of the removal after
  // the verse is live and not during its start.
  cloud.faults.add(`GET ${REMOTE_CONFIG_PATH}`, { until: show.promise });
  cloud.services.remoteConfig.publish({
    licensedTextRemoval: { all: false, translations: [LICENSED_BIBLE.code] },
  });
  const again = await app.relaunch();
  await expect.poll(() => fetchDates(again)).not.toEqual([longAgo]);
  // The refetch changes the slide without leaving the operator a step to undo.
  await expect(again.getByRole('button', { name: 'Undo' })).toBeDisabled();

  await slideCard(again, 'John 3:16').click();
  const projector = await outputOf(app, 'MAIN');
  await expect(shownLayer(projector)).toContainText(LICENSED_MARKER);
  show.resolve();
  await expect
    .poll(() => again.evaluate(() => window.appAPI.bible.getLicensedTextRemovalPolicy()))
    .toMatchObject({ translations: [LICENSED_BIBLE.code] });
  // The policy is known by now. The pause gives a premature removal time to show itself before the
  // words are checked again.
  await again.waitForTimeout(1000);
  await expect(shownLayer(projector)).toContainText(LICENSED_MARKER);

  await app.unplug(PROJECTOR);
  await letShowEnd(again);
  await pressOnNotice(again, 'Audience screen was disconnected', 'Dismiss notification');
  await expect(notice(again, 'The words of 1 Bible verse were removed')).toBeVisible();
  // A backup can be moved on just as it is opened.
  await expect(() => {
    const stored = storedWords(app);
    // With one verse in two files the lists are `[[null], [null]]`, which flatten to the set
    // `{null}`. One leftover text adds a second member, and files without rows give an empty set,
    // so both fail.
    expect(new Set(stored.flat())).toEqual(new Set([null]));
    // More than one file means that at least one backup was read beside the database.
    expect(stored.length).toBeGreaterThan(1);
  }).toPass({ timeout: 30_000 });
  await app.screenshot('licensed-text-removed');
});
