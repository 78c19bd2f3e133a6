import { existsSync, readdirSync, readFileSync, rmSync, statSync, symlinkSync, truncateSync } from 'node:fs';
import { join } from 'node:path';
import { phonePhoto, picture } from '@backend/services/media/testing/pictures';
import { writeFiles } from '@backend/testing/writeFiles';
import type { Page } from '@playwright/test';
import { type Failure, isFailure } from '@shared/bridge/contract';
import { PICTURE_DECODE_FAILED_MESSAGE, UNPLAYABLE_VIDEO_MESSAGE } from '@shared/media/importMessages';
import type { MediaItem } from '@shared/media/mediaItem';
import { SCHEME_GATEWAY_GLOBAL } from '@shared/shell/loadableUrl';
import sharp from 'sharp';
import type { App } from './harness/App';
import { expect, test } from './harness/test';
import { waitFor } from './harness/waitFor';

function successOf<Value>(reply: Value | Failure): Value {
  if (isFailure(reply)) throw new Error(reply.error);
  return reply;
}

async function importFile(page: Page, path: string): Promise<MediaItem> {
  return successOf(await page.evaluate((chosen) => window.mediaAPI.importMedia(chosen), path));
}

/** Without the sample photos of the first run. */
async function ownItems(page: Page): Promise<MediaItem[]> {
  return successOf(await page.evaluate(() => window.mediaAPI.listMedia())).filter(({ origin }) => !origin);
}

async function loadableUrl(page: Page, url: string): Promise<string> {
  const gateway = await page.evaluate((name) => String(Reflect.get(window, name)), SCHEME_GATEWAY_GLOBAL);
  return gateway + url.replace('://', '/');
}

async function statusOf(page: Page, url: string): Promise<number> {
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
  const item = await importFile(page, png);
  await importFile(page, png);

  expect(await ownItems(page)).toEqual([item]);
  expect(readdirSync(join(app.dataFolder, 'media-library', item.id))).toEqual([
    'item.json',
    'original.png',
    'thumb4.webp',
  ]);

  const turned = await importFile(page, chosenFile(app, 'IMG_1.jpg', await phonePhoto(6)));
  const { width, height, exif } = await sharp(readFileSync(join(app.dataFolder, turned.relPath))).metadata();
  expect({ width, height, exif }).toEqual({ width: 32, height: 64, exif: undefined });

  await expect(importFile(page, chosenFile(app, 'Old.avi', 'RIFF'))).rejects.toThrow(
    UNPLAYABLE_VIDEO_MESSAGE,
  );
  const truncated = chosenFile(app, 'Half.png', readFileSync(png).subarray(0, 2000));
  await expect(importFile(page, truncated)).rejects.toThrow(PICTURE_DECODE_FAILED_MESSAGE);
  expect(await ownItems(page)).toHaveLength(2);
});

test('a rotation and a folder outlast a relaunch, and the rotation outlasts the database', async ({
  app,
  page,
  media,
}) => {
  const { id, thumbRelPath = '' } = await importFile(page, await media.picture('Cross.png'));

  const folder = await page.evaluate(async (mediaId) => {
    const created = await window.mediaAPI.createFolder(' Easter ', null);
    await window.mediaAPI.moveToFolder([mediaId], created.folderId);
    await window.mediaAPI.updateMediaDisplaySettings(mediaId, { rotation: 90 });
    return created;
  }, id);
  await expect(page.evaluate(() => window.mediaAPI.createFolder(' ', null))).rejects.toThrow(
    'FOLDER_NAME_EMPTY',
  );

  await app.relaunch();
  expect(await ownItems(app.page)).toMatchObject([{ id, rotation: 90 }]);
  expect(await app.page.evaluate(() => window.mediaAPI.listFolders())).toEqual({
    folders: [{ folderId: folder.folderId, name: 'Easter', parentId: null }],
    placements: [{ localId: id, mediaId: null, folderId: folder.folderId }],
  });

  await app.quit();
  for (const name of readdirSync(app.dataFolder).filter((file) => file.startsWith('library.'))) {
    rmSync(join(app.dataFolder, name), { recursive: true });
  }
  await app.launch();
  expect(await ownItems(app.page)).toMatchObject([{ id, name: 'Cross.png', rotation: 90 }]);

  rmSync(join(app.dataFolder, thumbRelPath));
  const announced = await app.page.evaluate(
    () =>
      new Promise((resolve) => {
        window.mediaAPI.onThumbnailReady(resolve);
        void window.mediaAPI.listMedia();
      }),
  );
  expect(announced).toEqual({ mediaId: id, thumbRelPath });
  expect(await statusOf(app.page, `media://${thumbRelPath}`)).toBe(200);
});

test('an old library migrates once and loses no file, though the program is killed half-way', async ({
  app,
}) => {
  const root = join(app.dataFolder, 'media-library');
  const masters = [];

  for (let number = 10; number < 30; number++) {
    const png = await picture(number, number).png().toBuffer();
    writeFiles(root, { [`old${number}/original.png`]: png, [`old${number}/meta.json`]: '{}' });
    masters.push(png.toString('hex'));
  }

  // Sorted last, and large enough for the kill to come while it is still waiting or being copied.
  const videoBytes = 256 * 1024 ** 2;
  writeFiles(root, { 'video/original.mp4': '' });
  truncateSync(join(root, 'video/original.mp4'), videoBytes);

  const firstLaunch = app.launch().catch(() => {});
  await waitFor('the first re-import', () =>
    readdirSync(root).some((id) => existsSync(join(root, id, 'item.json'))),
  );
  await app.kill();
  await firstLaunch;
  expect(existsSync(join(root, '.migrate-v1/video/original.mp4'))).toBe(true);

  const items = await ownItems(await app.launch());
  const pathsOf = (type: string) =>
    items.filter((item) => item.type === type).map(({ relPath }) => join(app.dataFolder, relPath));

  expect(
    pathsOf('photo')
      .map((path) => readFileSync(path, 'hex'))
      .sort(),
  ).toEqual(masters.sort());
  expect(pathsOf('video').map((path) => statSync(path).size)).toEqual([videoBytes]);
  expect(readdirSync(root).filter((name) => /^(old|video|\.migrate)/.test(name))).toEqual([]);

  const dates = (list: MediaItem[]) => list.map(({ id, addedAt }) => [id, addedAt]);
  expect(dates(await ownItems(await app.relaunch()))).toEqual(dates(items));
  expect(await app.page.evaluate(() => window.mediaAPI.consumeLibraryResetNotice())).toBe(false);
});

test('a video plays and seeks by ranges, and nothing outside the media folders is served', async ({
  app,
  page,
  media,
}) => {
  const { id, relPath } = await importFile(page, await media.video('Clouds.mp4', { seconds: 20 }));
  const url = await loadableUrl(page, `media://${relPath}`);

  const statuses = new Set<number>();
  page.on('response', (response) => response.url() === url && statuses.add(response.status()));

  const shownTime = await page.evaluate(async (src) => {
    const video = Object.assign(document.createElement('video'), { src, muted: true });
    await video.play();
    video.currentTime = 15;
    await new Promise((resolve) => video.addEventListener('seeked', resolve));
    return video.currentTime;
  }, url);

  expect(shownTime).toBeGreaterThanOrEqual(15);
  expect([...statuses]).toEqual([206]);
  expect(await statusOf(page, `app://media/${relPath}`)).toBe(200);

  symlinkSync(join(app.dataFolder, 'library.db'), join(app.dataFolder, 'media-library', id, 'link.jpg'));
  for (const path of [
    'library.db',
    `media-library/${id}/..%2F..%2Flibrary.db`,
    `media-library/${id}/link.jpg`,
  ]) {
    expect(await statusOf(page, `media://${path}`)).toBe(403);
  }
  expect(await page.evaluate(() => window.mediaAPI.createBlobUrl('library.db'))).toBeNull();
});
