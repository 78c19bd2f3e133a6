/*
 * Puts pictures and videos into the library as a user would, then compares what the page reports
 * with what lies in the data folder. The import helpers build on one another: a file is picked in
 * the Media tab, its card is awaited, and only then is the stored item read. Several tests quit,
 * kill or relaunch the program and change its files in between, so they must use the page of the
 * new launch. The last one asks for files by URL and checks which of them are served.
 */
import { existsSync, readdirSync, readFileSync, rmSync, statSync, symlinkSync, truncateSync } from 'node:fs';
import { basename, join } from 'node:path';
import { phonePhoto, picture } from '@backend/services/media/testing/pictures';
import { writeFiles } from '@backend/testing/writeFiles';
import type { Page } from '@playwright/test';
import { PICTURE_DECODE_FAILED_MESSAGE, UNPLAYABLE_VIDEO_MESSAGE } from '@shared/media/importMessages';
import type { MediaItem } from '@shared/media/mediaItem';
import { SCHEME_GATEWAY_GLOBAL } from '@shared/shell/loadableUrl';
import sharp from 'sharp';
import type { App } from './harness/App';
import { LAPTOP, PROJECTOR } from './harness/displays';
import { expect, test } from './harness/test';
import { waitFor } from './harness/waitFor';
import {
  chooseOnCard,
  libraryCard,
  libraryPanel,
  notice,
  openTab,
  pressOnCard,
  storedMedia,
} from './support/browser';
import { openOutputs, shownVideo } from './support/live';
import { skipSampleService } from './support/liveService';

test.beforeEach(({ app }) => skipSampleService(app));

async function pickFile(app: App, path: string): Promise<void> {
  await openTab(app.page, 'Media');
  await app.page.getByRole('button', { name: 'Import media files' }).click();
  await app.desktop.pick(path);
}

/**
 * Waits for the card before reading the store, because picking a file returns before the import is
 * done. The item is found by file name, so a test should not import two files of the same name
 * through here.
 */
async function importFile(app: App, path: string): Promise<MediaItem> {
  await pickFile(app, path);
  await expect(libraryCard(app.page, basename(path))).toBeVisible();

  const item = (await storedMedia(app.page)).find(({ name }) => name === basename(path));
  if (!item) throw new Error(`${basename(path)} is shown but not stored`);
  return item;
}

/** Without the sample photos of the first run. */
async function ownItems(page: Page): Promise<MediaItem[]> {
  return (await storedMedia(page)).filter(({ origin }) => !origin);
}

async function loadableUrl(page: Page, url: string): Promise<string> {
  const gateway = await page.evaluate((name) => String(Reflect.get(window, name)), SCHEME_GATEWAY_GLOBAL);
  return gateway + url.replace('://', '/');
}

async function statusOf(page: Page, url: string): Promise<number> {
  // The fetch runs inside the page, so the answer is the one that the program's own window would
  // get.
  return page.evaluate(async (address) => (await fetch(address)).status, await loadableUrl(page, url));
}

function chosenFile(app: App, name: string, content: string | Buffer): string {
  writeFiles(app.home.path, { [name]: content });
  return join(app.home.path, name);
}

test('a picture goes in once, upright and without its place, and bad files get their message', async ({
  app,
  page,
  media,
}) => {
  const png = await media.picture('Sunrise.png');
  const item = await importFile(app, png);
  // The same file comes in by another way, by dropping it. Afterwards the list must still equal
  // the first item exactly, so the second attempt neither adds an item nor alters the old one.
  await app.desktop.dropFiles(libraryPanel(page), [png]);
  await expect(notice(page, '1 file was in your library already.')).toBeVisible();

  expect(await ownItems(page)).toEqual([item]);
  expect(readdirSync(join(app.dataFolder, 'media-library', item.id))).toEqual([
    'item.json',
    'original.png',
    'thumb4.webp',
  ]);

  const turned = await importFile(app, chosenFile(app, 'IMG_1.jpg', await phonePhoto(6)));
  // The stored file is read and not the item. With no exif block left, nothing can tell a viewer
  // to turn the picture, so its pixels themselves must stand 32 wide and 64 high.
  const { width, height, exif } = await sharp(readFileSync(join(app.dataFolder, turned.relPath))).metadata();
  expect({ width, height, exif }).toEqual({ width: 32, height: 64, exif: undefined });

  await pickFile(app, chosenFile(app, 'Old.avi', 'RIFF'));
  await expect(notice(page, UNPLAYABLE_VIDEO_MESSAGE)).toBeVisible();

  // The first 2000 bytes keep a valid PNG beginning, so the file looks like a picture and fails
  // only when it is decoded.
  await pickFile(app, chosenFile(app, 'Half.png', readFileSync(png).subarray(0, 2000)));
  await expect(notice(page, PICTURE_DECODE_FAILED_MESSAGE)).toBeVisible();
  // The two are Sunrise.png and IMG_1.jpg; neither of the refused files may leave an item behind.
  expect(await ownItems(page)).toHaveLength(2);
});

test('a rotation and a folder outlast a relaunch, and the rotation outlasts the database', async ({
  app,
  page,
  media,
}) => {
  const { id, thumbRelPath = '' } = await importFile(app, await media.picture('Cross.png'));

  await chooseOnCard(page, 'Cross.png', 'Rotate');
  // The rotation has to be stored before the test goes on, since the relaunch below is meant to
  // read it back.
  await expect.poll(() => ownItems(page)).toMatchObject([{ rotation: 90 }]);
  await page.keyboard.press('Escape');

  await page.getByRole('button', { name: 'New folder' }).click();
  await page.getByRole('textbox', { name: 'Folder name' }).fill(' Easter ');
  await page.keyboard.press('Enter');
  await chooseOnCard(page, 'Cross.png', 'Move to folder', 'Easter');
  await expect(page.getByRole('button', { name: 'Easter 1 item' })).toBeVisible();

  await app.relaunch();
  await openTab(app.page, 'Media');
  await app.page.getByRole('button', { name: 'Easter 1 item' }).click();
  await expect(libraryCard(app.page, 'Cross.png')).toBeVisible();
  expect(await ownItems(app.page)).toMatchObject([{ id, rotation: 90 }]);

  await app.quit();
  // The program must have quit before its database files are removed, or it could still hold or
  // write them. The media folders stay, and what is in them has to be enough to bring the item
  // back.
  for (const name of readdirSync(app.dataFolder).filter((file) => file.startsWith('library.'))) {
    rmSync(join(app.dataFolder, name), { recursive: true });
  }
  // The thumbnail goes too, so the card below can only show one that was made anew.
  rmSync(join(app.dataFolder, thumbRelPath));
  await app.launch();
  await openTab(app.page, 'Media');
  await expect(libraryCard(app.page, 'Cross.png').locator('img[src*="thumb4.webp"]')).toBeVisible();

  expect(await ownItems(app.page)).toMatchObject([{ id, name: 'Cross.png', rotation: 90 }]);
  // The path is the one from before the deletion, so the new thumbnail has to stand in the same
  // place.
  expect(await statusOf(app.page, `media://${thumbRelPath}`)).toBe(200);
});

test('an old library migrates once and loses no file, though the program is killed half-way', async ({
  app,
}) => {
  const root = join(app.dataFolder, 'media-library');
  const masters = [];

  // Twenty pictures, numbered 10 to 29 and each made from its own number, so that one lost or
  // taken twice shows when the bytes are compared.
  for (let number = 10; number < 30; number++) {
    const png = await picture(number, number).png().toBuffer();
    writeFiles(root, { [`old${number}/original.png`]: png, [`old${number}/meta.json`]: '{}' });
    masters.push(png.toString('hex'));
  }

  // Sorted last, and large enough for the kill to come while it is still waiting or being copied.
  const videoBytes = 256 * 1024 ** 2;
  writeFiles(root, { 'video/original.mp4': '' });
  // Stretches the empty file to 268,435,456 bytes without writing them out from here. The content
  // is only zeros, so later its size is compared and not its bytes.
  truncateSync(join(root, 'video/original.mp4'), videoBytes);

  // Not awaited, because the kill has to come while the launch is going on. The catch is attached
  // at once, as a launch cut short may reject before anything awaits it.
  const firstLaunch = app.launch().catch(() => {});
  // The first `item.json` in any folder shows that at least one old file has been taken over and
  // the migration is under way.
  await waitFor('the first re-import', () =>
    readdirSync(root).some((id) => existsSync(join(root, id, 'item.json'))),
  );
  await app.kill();
  await firstLaunch;
  // The video still lies in the working folder, which proves that the kill came before the
  // migration was through. Otherwise the second launch would have nothing to finish.
  expect(existsSync(join(root, '.migrate-v1/video/original.mp4'))).toBe(true);

  const items = await ownItems(await app.launch());
  const pathsOf = (type: string) =>
    items.filter((item) => item.type === type).map(({ relPath }) => join(app.dataFolder, relPath));

  // Both sides are sorted because the order of the items need not be that in which the pictures
  // were written.
  expect(
    pathsOf('photo')
      .map((path) => readFileSync(path, 'hex'))
      .sort(),
  ).toEqual(masters.sort());
  expect(pathsOf('video').map((path) => statSync(path).size)).toEqual([videoBytes]);
  // No old folder and no working folder may remain once the files have become items.
  expect(readdirSync(root).filter((name) => /^(old|video|\.migrate)/.test(name))).toEqual([]);

  const dates = (list: MediaItem[]) => list.map(({ id, addedAt }) => [id, addedAt]);
  // A second migration would give new ids or new dates, so both must be the same after one more
  // start.
  expect(dates(await ownItems(await app.relaunch()))).toEqual(dates(items));
  expect(await app.page.evaluate(() => window.mediaAPI.consumeLibraryResetNotice())).toBe(false);
});

test.describe('with a projector', () => {
  test.use({ setup: { displays: [LAPTOP, PROJECTOR] } });

  test('a video plays and seeks by ranges, and nothing outside the media folders is served', async ({
    app,
    page,
    media,
  }) => {
    const [output] = await openOutputs(app, ['MAIN']);
    const { id, relPath } = await importFile(app, await media.video('Clouds.mp4', { seconds: 60 }));
    const url = await loadableUrl(page, `media://${relPath}`);

    const statuses = new Set<number>();
    // Set up before the video is shown, so that its first request is counted. The type `media`
    // keeps out the plain fetches that `statusOf` makes.
    page.context().on('response', (response) => {
      if (response.url().startsWith(url) && response.request().resourceType() === 'media')
        statuses.add(response.status());
    });
    const shownTime = () => shownVideo(output).evaluate((video: HTMLVideoElement) => video.currentTime);

    await pressOnCard(page, 'Clouds.mp4', 'Show');
    await expect.poll(shownTime).toBeGreaterThan(0);

    await page.getByRole('button', { name: 'Pause', exact: true }).click();
    await page.getByRole('slider', { name: 'Video position' }).click();
    // The middle of a 60-second clip is 30, and 28 leaves some room. The clip was paused first, so
    // it cannot get there by playing on.
    await expect.poll(shownTime).toBeGreaterThanOrEqual(28);

    // The set holds 206 and nothing else, so the video element was not once given the whole file
    // as a plain 200.
    expect([...statuses]).toEqual([206]);
    expect(await statusOf(page, `app://media/${relPath}`)).toBe(200);

    // A link that lies within a served folder but points out of it, so a check of the path's text
    // alone would let it pass.
    symlinkSync(join(app.dataFolder, 'library.db'), join(app.dataFolder, 'media-library', id, 'link.jpg'));
    // Three ways to the same database: by its name, by steps upward and through the link. The
    // slashes are written as `%2F` because the browser would otherwise resolve the dots before
    // sending the request.
    for (const path of [
      'library.db',
      `media-library/${id}/..%2F..%2Flibrary.db`,
      `media-library/${id}/link.jpg`,
    ]) {
      expect(await statusOf(page, `media://${path}`)).toBe(403);
    }
    expect(await page.evaluate(() => window.mediaAPI.createBlobUrl('library.db'))).toBeNull();
  });
});
