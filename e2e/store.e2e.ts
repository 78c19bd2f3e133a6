/*
 * Follows designs from the store into the library and on to an output, with the `cloud` fixture as
 * the service behind them. Tests browse and add through the preset manager, then damage a package,
 * cut the connection or change the catalogue, and see what the app makes of it. Results are read
 * in the interface, in the log of requests that the cloud received, and in the files under the
 * app's data folder.
 */
import { existsSync, rmSync } from 'node:fs';
import { readdir, readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { storeMediaIdOf } from '@devcloud/store/designs/storeMedia';
import { storeObjectKey } from '@devcloud/store/StoreCatalog';
import type { Page } from '@playwright/test';
import type { App } from './harness/App';
import { PROJECTOR } from './harness/displays';
import { expect, test } from './harness/test';
import { signInQuickly } from './support/account';
import { openTab } from './support/browser';
import { closePresetManager, openPresetManager, presetCard, presetManager } from './support/editor';
import { openOutputs, shownLayer, videoState, whenServiceLoaded } from './support/live';
import { lyricSlide, setService, skipSampleService } from './support/liveService';
import { chooseSettings, expectSoundScreen } from './support/settings';
import { slideCard } from './support/timeline';

/**
 * Limited to the store's own list, because a design that has been added has a card of the same
 * name in the library.
 */
const storeCard = (page: Page, name: string) =>
  presetManager(page).getByRole('list', { name: 'Store presets' }).getByRole('group', { name, exact: true });

async function openStore(page: Page): Promise<void> {
  await openPresetManager(page);
  await presetManager(page).getByRole('tab', { name: 'Store' }).click();
  // The tab can be open before its designs have arrived, so one known card stands for a filled
  // list.
  await expect(storeCard(page, 'Drifting Light')).toBeVisible();
}

async function addFromStore(page: Page, name: string): Promise<void> {
  await storeCard(page, name).hover();
  await storeCard(page, name).getByRole('button', { name: 'Add to library' }).click();
}

const showLibrary = (page: Page) => presetManager(page).getByRole('tab', { name: 'Your presets' }).click();

/** The media library's items, and whatever an install has left beside them. */
async function listMedia({ dataFolder }: App): Promise<string[]> {
  const root = join(dataFolder, 'media-library');
  const names = await readdir(root, { recursive: true });
  // Drops only names that are a dot followed by word characters or hyphens. ".work" alone is
  // ignored, but ".work/clip.mp4" is kept because of its slash, so a file left in a hidden folder
  // still counts.
  return names.filter((name) => !/^\.[\w-]+$/.test(name));
}

// The app isn't started here; each test does that by signing in, after any preparation in the
// cloud.
test.beforeEach(({ app }) => skipSampleService(app));

test('a video design is found, added once, and plays without the cloud', async ({ app, cloud }) => {
  const page = await signInQuickly(app, cloud);
  await openStore(page);

  await presetManager(page).getByRole('combobox', { name: 'Filter presets' }).click();
  await page.getByRole('option', { name: 'Motion' }).click();
  await page.keyboard.press('Escape');
  // Waits for a design that passes the filter first, because the absence checked next would also
  // hold for a list that is still empty.
  await expect(storeCard(page, 'Embers')).toBeVisible();
  await expect(storeCard(page, 'Plain Black')).toHaveCount(0);
  await presetManager(page).getByLabel('Search presets').fill('drifting');
  await expect(presetManager(page)).toContainText('2 presets');
  await presetManager(page).getByRole('button', { name: 'Clear', exact: true }).click();

  // The second click comes while the first is at work.
  await storeCard(page, 'Drifting Light').getByRole('button', { name: 'View Drifting Light' }).click();
  await presetManager(page).getByRole('button', { name: 'Add to library' }).dblclick();
  await expect(page.getByText('Added "Drifting Light" to your library')).toHaveCount(1);
  // Counted at the cloud, since a second download could go unnoticed behind a single message.
  expect(cloud.requests.filter(({ path }) => path.endsWith('/download'))).toHaveLength(1);
  await expect(presetManager(page).getByText('In library')).toBeVisible();

  // The design's page gives way to what is searched for.
  await presetManager(page).getByLabel('Search presets').fill('');
  await expect(storeCard(page, 'Embers')).toBeVisible();
  await showLibrary(page);
  await expect(presetCard(page, 'Drifting Light')).not.toContainText('Media missing');
  await presetCard(page, 'Drifting Light').getByRole('button', { name: 'Edit Drifting Light' }).click();
  await expect(page.getByText("Store presets can't be edited")).toBeVisible();
  await closePresetManager(page);

  await openTab(page, 'Media');
  // The design's video is on disk for the preset to use, but isn't offered as the user's own
  // media.
  await expect(page.getByText('drifting-light.mp4')).toHaveCount(0);

  // The cloud goes before the output opens, so the video can play only from what was stored on
  // adding.
  cloud.goAway();
  await app.plugIn(PROJECTOR);
  const [main] = await openOutputs(app, ['MAIN']);
  await setService(app.page, [lyricSlide('Amazing grace', 'drifting-light')]);
  await slideCard(app.page, 'Amazing grace').click();
  // A position past half a second shows that the video is running, where a loaded but stuck one
  // would stay at 0.
  await expect.poll(async () => (await videoState(main)).currentTime).toBeGreaterThan(0.5);
  await app.screenshot('store-design-live');
});

test('a design whose second package is damaged leaves nothing', async ({ app, cloud }) => {
  const page = await signInQuickly(app, cloud);
  const [, second] = [...(cloud.services.store.catalog.find('four-seasons')?.packages.values() ?? [])];
  // Puts other bytes under the key made from the second package's hash. The download itself works,
  // but the content no longer fits its hash. The first package is intact, so the test also covers
  // clearing away what had already arrived.
  cloud.services.storage.keep(storeObjectKey(second?.sha256 ?? ''), [Buffer.from('another file')]);

  await openStore(page);
  await addFromStore(page, 'Four Seasons');
  await expect(page.getByText("Couldn't download this preset.")).toBeVisible();

  await showLibrary(page);
  await expect(presetCard(page, 'Four Seasons')).toHaveCount(0);
  // The listing includes nested files, so a half-finished install would show here even without a
  // card in the library.
  expect(await listMedia(app)).toEqual([]);
});

test('offline after a restart, the store is still there to see', async ({ app, cloud }) => {
  // The store has to be opened once while online, so that there is something to show after the
  // restart.
  await openStore(await signInQuickly(app, cloud));
  await app.quit();
  await app.goOffline();

  const page = await app.launch();
  await openStore(page);
  await expect(presetManager(page)).toContainText("You're browsing offline.");
  await addFromStore(page, 'Plain Black');
  await expect(page.getByText("You're offline. Connect to add presets.")).toBeVisible();
  await app.screenshot('store-offline');
});

test('what was collected on the web arrives, and follows the store', async ({ app, cloud }) => {
  const { catalog, collect } = cloud.services.store;
  const manifest = 'GET /api/v1/store/manifest';
  const photo = join(app.dataFolder, 'media-library', storeMediaIdOf('high-country'));
  // A file that doesn't exist yet reads as an empty string, which lets a poll wait for it without
  // failing.
  const readDesign = () =>
    readFile(join(app.dataFolder, 'presets', 'plain-black.json'), 'utf8').catch(() => '');
  // Each request for the manifest marks one pass, whether it was answered or failed.
  const countPasses = () => cloud.requests.filter(({ path }) => path.endsWith('/store/manifest')).length;

  // Collected before the sign-in and in this order: "plain-black" comes last, so its file signals
  // that the other two are done.
  for (const id of ['harvest-evening', 'high-country', 'plain-black']) collect('ruth', id);
  await signInQuickly(app, cloud);
  // What was collected last arrives last.
  await expect.poll(readDesign, { timeout: 30_000 }).not.toBe('');
  // One pass was enough for all three designs.
  expect([existsSync(photo), countPasses()]).toEqual([true, 1]);

  catalog.revise('plain-black', (preset) => ({ ...preset, canvasBackground: '#101010' }));
  catalog.withdraw('harvest-evening');
  // Together with the two catalogue changes this gives the next good pass three jobs: update a
  // design, mark a withdrawn one and fetch a lost photo again.
  rmSync(photo, { recursive: true });

  // The manifest answers with status 500 until `lift` is called.
  const lift = cloud.faults.add(manifest, { instead: { status: 500 } });
  await openPresetManager(await app.relaunch());
  // The failed request counts too, so 2 means that the pass was tried.
  await expect.poll(countPasses).toBe(2);
  // This design has been withdrawn by now, but a failed answer mustn't be read as a withdrawal, so
  // the old mark stays.
  await expect(presetCard(app.page, 'Harvest Evening').getByLabel('Downloaded from the store')).toBeVisible();

  // The next pass comes with the next start.
  lift();
  await app.relaunch();
  await expect.poll(readDesign, { timeout: 30_000 }).toContain('#101010');
  await expect.poll(() => existsSync(photo)).toBe(true);
  await app.plugIn(PROJECTOR);
  const [main] = await openOutputs(app, ['MAIN']);
  await openPresetManager(app.page);
  // With a readable manifest the mark changes. The design itself is kept, and the slide below is
  // still presented with it.
  await expect(presetCard(app.page, 'Harvest Evening').getByLabel('No longer in the store')).toBeVisible();
  await closePresetManager(app.page);

  await setService(app.page, [lyricSlide('Amazing grace', 'harvest-evening')]);
  await slideCard(app.page, 'Amazing grace').click();
  await expect(shownLayer(main).getByText('Amazing grace')).toBeVisible();
});

for (const theme of ['Dark', 'Light']) {
  test(`the store is sound in the ${theme} theme`, async ({ app, cloud }) => {
    const page = await signInQuickly(app, cloud);
    // The settings are changed only after the service has loaded, so that the screenshots don't
    // catch it halfway.
    await whenServiceLoaded(page);
    await chooseSettings(page, theme);
    await openStore(page);
    await app.screenshot(`store-${theme}`);
    await expectSoundScreen(page, 'the store');

    await storeCard(page, 'Four Seasons').scrollIntoViewIfNeeded();
    await app.screenshot(`store-grid-${theme}`);
    await storeCard(page, 'Four Seasons').getByRole('button', { name: 'View Four Seasons' }).click();
    await app.screenshot(`store-detail-${theme}`);
    await expectSoundScreen(page, "a design's page");

    await presetManager(page).getByRole('button', { name: 'Back to the store' }).click();
    // Done last, because the smaller size stays in force for the rest of the test.
    await page.setViewportSize({ width: 1024, height: 640 });
    await app.screenshot(`store-small-${theme}`);
    await expectSoundScreen(page, 'the store in the smallest window');
  });
}
