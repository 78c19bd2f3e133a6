/*
 * Damages, ages and deletes stored data to check what the app saves, restores or removes at its
 * next start. The tests work on the real data folder as well as through the window. Files are
 * changed only while the app is not running, and the following launch has to find the result. What
 * is left is then compared on the disk or through the page's own APIs, besides the notices shown.
 */
import { mkdirSync, readdirSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { writeFiles } from '@backend/testing/writeFiles';
import type { Page } from '@playwright/test';
import { DAY_MS } from '@shared/utils/durations';
import Database from 'better-sqlite3';
import type { App } from './harness/App';
import { expect, test } from './harness/test';
import {
  chooseOnCard,
  dropIntoLibrary,
  fillLibrary,
  libraryCard,
  notice,
  openTab,
  pressOnNotice,
  restoreFromRecentlyDeleted,
  songOf,
  storedMedia,
  storedSongs,
} from './support/browser';
import { skipSampleService } from './support/liveService';
import { openSettings } from './support/settings';

/**
 * 16,000 characters without an SQLite header, so the file can't be opened as a database. The fixed
 * text also lets a kept copy be recognised.
 */
const GARBAGE = 'Not a database. '.repeat(1000);
const HYMN = songOf('Doxology', 'Praise God from whom all blessings flow');

const filesLike = (app: App, pattern: RegExp) =>
  readdirSync(app.dataFolder).filter((name) => pattern.test(name));
const keptCopies = (app: App) => filesLike(app, /^library\.db\.corrupt-/);

function removeFiles(app: App, pattern: RegExp): void {
  for (const name of filesLike(app, pattern)) rmSync(join(app.dataFolder, name));
}

function ruinLibrary(app: App): void {
  // The write-ahead files belong to the database being replaced. Left behind, they would sit
  // beside a file they don't match. Call this only after the app has quit.
  removeFiles(app, /^library\.db-(wal|shm)$/);
  writeFileSync(join(app.dataFolder, 'library.db'), GARBAGE);
}

test.beforeEach(({ app }) => skipSampleService(app));

test('a damaged library is kept aside and opened from its backup, with one notice', async ({ app, page }) => {
  await fillLibrary(page, [HYMN]);
  // The backup is taken at a start.
  await app.relaunch();
  await app.quit();
  ruinLibrary(app);

  await expect(notice(await app.launch(), 'We opened your backup')).toHaveCount(1);
  await openTab(app.page, 'Songs');
  await expect(libraryCard(app.page, 'Doxology')).toBeVisible();
  // Exactly one copy is kept, and it holds the damaged content unchanged.
  expect(keptCopies(app).map((name) => readFileSync(join(app.dataFolder, name), 'utf8'))).toEqual([GARBAGE]);

  // The recovery has to last: the next start opens the restored library as usual and doesn't
  // mention the backup again.
  await openTab(await app.relaunch(), 'Songs');
  await expect(libraryCard(app.page, 'Doxology')).toBeVisible();
  await expect(notice(app.page, 'backup')).toHaveCount(0);

  await app.quit();
  ruinLibrary(app);
  // Without any backup file the same damage has to lead to the other notice.
  removeFiles(app, /^library\.bak/);
  await expect(notice(await app.launch(), "Your songs and slide decks couldn't be opened")).toContainText(
    'There was no backup to open',
  );
});

test('a library that cannot be opened is left where it is', async ({ app }) => {
  // Unlike a file's permissions, a folder in its place also stops an administrator.
  const path = join(app.dataFolder, 'library.db');
  mkdirSync(path);
  app.problems.expect(/\[IPCSetup\]/);

  const page = await app.launch();
  await expect(notice(page, "We couldn't open your songs and slide decks")).toContainText(
    'Nothing was lost.',
  );
  await expect(await openTab(page, 'Songs')).toContainText("Couldn't load your songs");
  expect(statSync(path).isDirectory()).toBe(true);
  expect(keptCopies(app)).toEqual([]);
});

test('a deleted song, deck or photo survives Undo, Recently Deleted, a quit and a kill', async ({
  app,
  page,
  media,
}) => {
  // Triples the time limit, as three items are each deleted three times and the app is started
  // again after every last deletion.
  test.slow();
  await fillLibrary(page, [HYMN], [{ id: 'slide_notices', title: 'Notices', content: 'Coffee at noon' }]);
  await dropIntoLibrary(app, [await media.picture('Cross.jpg')]);

  const items = [
    { tab: 'Songs', title: 'Doxology' },
    { tab: 'Slides', title: 'Notices' },
    { tab: 'Media', title: 'Cross.jpg' },
  ] as const;

  async function storedIds(page: Page) {
    // A failed read counts as no decks, which the check for three ids below would catch.
    const decks = await page.evaluate(() => window.slideLibraryAPI.getAll());
    return [
      ...(await storedSongs(page)),
      ...(decks.ok ? decks.slides : []),
      ...(await storedMedia(page)),
    ].map(({ id }) => id);
  }

  async function remove({ tab, title }: (typeof items)[number]) {
    await openTab(app.page, tab);
    await chooseOnCard(app.page, title, 'Delete');
    await expect(libraryCard(app.page, title)).toHaveCount(0);
  }

  // The order counts as well: later comparisons expect the same ids in the same places, so a
  // restored item can't come back under a new id.
  const ids = await storedIds(page);
  expect(ids).toHaveLength(3);

  for (const item of items) {
    await remove(item);
    await pressOnNotice(page, `"${item.title}" deleted`, 'Undo');

    await remove(item);
    // The song's notice is left to run out.
    if (item.tab !== 'Songs') await pressOnNotice(page, `"${item.title}" deleted`, 'Dismiss notification');
    await restoreFromRecentlyDeleted(page);
    await expect(libraryCard(page, item.title)).toBeVisible();
  }
  expect(await storedIds(page)).toEqual(ids);

  // Here the app ends while the notice offering Undo is still up, once by quitting and twice by
  // being killed. The item has to be in the library again at the next start.
  for (const [item, end] of [
    [items[0], 'quit'],
    [items[1], 'kill'],
    [items[2], 'kill'],
  ] as const) {
    await remove(item);
    // A notice under the pointer does not run out, however slow the machine.
    await notice(app.page, `"${item.title}" deleted`).hover();
    await app[end]();
    expect(await storedIds(await app.launch())).toEqual(ids);
  }
});

test('what was deleted over 30 days ago goes at launch, and the rest can be emptied', async ({
  app,
  page,
}) => {
  await fillLibrary(page, [songOf('Expired', 'Gone'), songOf('Waiting', 'Still here')]);
  await app.quit();

  // One lies a minute beyond the 30 days and the other a day short of them, so the two fall on
  // either side of the limit.
  const ages = { Expired: Date.now() - 30 * DAY_MS - 60_000, Waiting: Date.now() - 29 * DAY_MS };
  // The app has quit, so its database can be edited directly to make the songs look deleted long
  // ago.
  const database = new Database(join(app.dataFolder, 'library.db'));
  for (const [title, deletedAt] of Object.entries(ages)) {
    database.prepare('UPDATE songs SET deleted_at = ? WHERE title = ?').run(deletedAt, title);
  }
  database.close();

  const trash = join(app.dataFolder, 'media-library', '.recently-deleted');
  const master = { file: 'original.jpg', bytes: 6, sha256: null };
  // Makes 251 folders. Only `item0` is recent enough to stay; the other 250 have expired and must
  // all go in one launch.
  for (let number = 0; number <= 250; number++) {
    writeFiles(join(trash, `item${number}`), {
      'original.jpg': 'master',
      'item.json': JSON.stringify({ schemaVersion: 1, name: `Photo ${number}.jpg`, parts: { master } }),
      'deleted.json': JSON.stringify({ deletedAt: number === 0 ? ages.Waiting : ages.Expired }),
    });
  }

  const reopened = await app.launch();
  // Polled because the clearing may still be under way when the window is ready.
  await expect.poll(() => readdirSync(trash)).toEqual(['item0']);

  const settings = await openSettings(reopened, 'Storage');
  // The two are the song "Waiting" and photo 0.
  await expect(settings).toContainText('across 2 items.');
  await settings.getByRole('button', { name: 'Review' }).click();
  const dialog = reopened.getByRole('dialog', { name: 'Recently Deleted' });
  await expect(dialog.getByRole('listitem')).toHaveCount(2);
  await expect(dialog).toContainText('Waiting');
  await app.screenshot('recently-deleted');

  await dialog.getByRole('button', { name: 'Empty All' }).click();
  await reopened
    .getByRole('alertdialog', { name: 'Permanently delete 2 items?' })
    .getByRole('button', { name: 'Delete Permanently' })
    .click();
  await expect(settings).toContainText('Nothing waiting to be deleted.');
  expect(readdirSync(trash)).toEqual([]);
});
