/*
 * Runs one computer, or two in turn, against the devcloud and checks which photos and videos go up
 * and come down, in what order, and what happens when a transfer is held, refused, damaged or
 * short of room. The tests set the conditions through `cloud.faults`, the sync rules and the
 * remote config, act through the program's page, and read the outcome from the church's library,
 * the service stored for the seat and the log of requests. Where a second computer takes over, the
 * first quits only once the cloud holds the media and the service, because the second has nothing
 * else to go by.
 */
import { existsSync, rmSync, statSync } from 'node:fs';
import { join } from 'node:path';
import { CHURCHES } from '@devcloud/churches';
import type { DevCloud } from '@devcloud/DevCloud';
import type { Page } from '@playwright/test';
import type { App } from '../harness/App';
import { LAPTOP, PROJECTOR } from '../harness/displays';
import { mountSmallDisk } from '../harness/mountSmallDisk';
import { expect, test } from '../harness/test';
import type { TestMedia } from '../harness/testMedia';
import { signInQuickly } from '../support/account';
import {
  chooseOnCard,
  dropIntoLibrary,
  libraryCard,
  libraryPanel,
  openTab,
  pressOnCard,
  pressOnNotice,
  restoreFromRecentlyDeleted,
  searchTab,
  storedMedia,
} from '../support/browser';
import { colorOf, letShowEnd, openOutputs, outputOf, shownVideo, whenServiceLoaded } from '../support/live';
import {
  importMedia,
  lyricSlide,
  saveSongPreset,
  setService,
  skipSampleService,
} from '../support/liveService';
import { closeSettings, openSettings } from '../support/settings';
import { expectLive, slideCard, timelinePanel } from '../support/timeline';
import { addVerse } from '../support/workspace';

/** Sync waits for a quiet moment, and a video is looked at before it goes up. */
const SOON = { timeout: 30_000 };
const AFTER_A_LOOK = { timeout: 90_000 };

// Playwright's default limit of thirty seconds would be used up by a single `SOON` wait, and a
// test here has several of them.
test.describe.configure({ timeout: 240_000 });

const { teamId } = CHURCHES.grace;
const mediaOf = (cloud: DevCloud) => cloud.services.sync.libraryOf(teamId).media;
/**
 * Sorted, so that a comparison doesn't depend on which upload finished first. The test about order
 * reads the list as it stands instead.
 */
const titlesInCloud = (cloud: DevCloud) =>
  mediaOf(cloud)
    .list()
    .map(({ title }) => title)
    .sort();
/**
 * A seat without a service reads as an empty text, so `toContain` can poll before the first
 * service has arrived.
 */
const serviceInCloud = (cloud: DevCloud) => cloud.services.sync.seatOf(teamId, 'hall').current?.body ?? '';

/**
 * Counts the parts that were asked for, not those that were stored: a request that is held back or
 * refused counts as well.
 */
const partsAsked = (cloud: DevCloud) =>
  cloud.requests.filter(({ method, path }) => method === 'PUT' && path.startsWith('/storage/uploads/'))
    .length;

/** Far bigger than other pictures of its size. */
const noisePicture = (media: TestMedia, size = '640x360') =>
  media.ffmpeg('Noise.png', [
    ...['-f', 'lavfi', '-i', `nullsrc=s=${size},geq=random(1)*255:128:128`],
    ...['-frames:v', '1'],
  ]);

/** On an empty service. */
function openSignedIn(app: App, cloud: DevCloud): Promise<Page> {
  skipSampleService(app);
  return signInQuickly(app, cloud);
}

async function openSyncStatus(page: Page) {
  await page.getByRole('button', { name: /^Cloud, / }).click();
  return page.getByRole('dialog', { name: 'Cloud sync status' });
}

/**
 * The hold has to be in place before the sign-in, or the files could be down before the status is
 * read. Every download from storage then waits until `letDownloadsGo` is called.
 */
async function openWithDownloadsHeld(app: App, cloud: DevCloud) {
  const held = Promise.withResolvers<void>();
  cloud.faults.add('GET /storage/{key+}', { until: held.promise });
  const there = await openSignedIn(app, cloud);
  return { there, status: await openSyncStatus(there), letDownloadsGo: held.resolve };
}

test('the photos and videos of a service are there on the computer that takes it over', async ({
  cloud,
  app,
  addComputer,
  media,
}) => {
  const page = await openSignedIn(app, cloud);
  await dropIntoLibrary(app, [
    await media.picture('Lilies.png', { color: 'red' }),
    await media.picture('Unused.png', { color: 'green' }),
    await media.picture('Spare.png', { color: 'yellow' }),
    await media.video('Clouds.mp4', { color: 'blue', seconds: 4, sound: true }),
  ]);
  // Only these two belong to the service. The other two are merely in the library, and so they
  // stay in the cloud until the second computer asks for them.
  for (const title of ['Lilies.png', 'Clouds.mp4']) await pressOnCard(page, title, 'Add');
  await chooseOnCard(page, 'Lilies.png', 'Rotate');
  await expect
    .poll(() => titlesInCloud(cloud), AFTER_A_LOOK)
    .toEqual(['Clouds.mp4', 'Lilies.png', 'Spare.png', 'Unused.png']);
  // The rotation is a change to a picture's record and may arrive later than its file, so it gets
  // a wait of its own before the program quits.
  await expect
    .poll(
      () =>
        mediaOf(cloud)
          .list()
          .map(({ rotation }) => rotation),
      SOON,
    )
    .toContain(90);
  await expect.poll(() => serviceInCloud(cloud), SOON).toContain('Clouds.mp4');
  await app.quit();

  const second = await addComputer([LAPTOP, PROJECTOR]);
  const { there, status, letDownloadsGo } = await openWithDownloadsHeld(second, cloud);
  // Two of the four files: only what the service uses comes down unasked.
  await expect(status).toContainText('2 files are still coming down.', SOON);
  await expect(status).toContainText('2 items waiting to sync', SOON);
  await expect(there.getByRole('img', { name: 'This file is on its way from the cloud' })).toHaveCount(2);
  await second.screenshot('media-sync-coming');
  await there.emulateMedia({ colorScheme: 'dark' });
  await there.keyboard.press('Escape');

  letDownloadsGo();
  await openTab(there, 'Media');
  await expect(libraryCard(there, 'Clouds.mp4')).toBeVisible(SOON);
  await expect(libraryCard(there, 'Lilies.png')).toBeVisible(SOON);
  // It has sound, so it plays just once.
  const loopMark = timelinePanel(there).getByRole('img', { name: 'Loops' });
  await expect(loopMark).toHaveCount(0);
  const [projector] = await openOutputs(second, ['MAIN']);
  await slideCard(there, /Lilies/).click();
  await expectLive(there, /Lilies/);
  await expect.poll(() => colorOf(projector)).toBe('red');
  await slideCard(there, /Clouds/).click();
  await expect.poll(() => colorOf(projector)).toBe('blue');
  // A matching color could come from a still first frame; a time above zero shows that the video
  // is running.
  await expect
    .poll(() => shownVideo(projector).evaluate((video: HTMLVideoElement) => video.currentTime))
    .toBeGreaterThan(0);

  await openTab(there, 'Media');
  // A locator is looked up anew at each use, so the same one finds the card before the click and
  // nothing once the file has come down.
  const cloudOnly = libraryPanel(there).getByRole('button', {
    name: 'Unused.png. In the cloud. Click to download.',
  });
  await second.screenshot('media-sync-cloud-only');
  await cloudOnly.click();
  await expect(libraryCard(there, 'Unused.png')).toBeVisible(SOON);
  await expect(cloudOnly).toHaveCount(0);

  // Whatever nobody waits for comes after the show.
  const settings = await openSettings(there, 'Storage');
  await settings.getByRole('button', { name: /^Download everything/ }).click();
  // Of the four files, Lilies and Clouds came with the service and Unused by the click, which
  // leaves only Spare. It stays pending because the show is still live.
  await expect(settings).toContainText('1 file is still coming down');
  await second.screenshot('media-sync-everything');
  await closeSettings(there);
  await second.unplug(PROJECTOR);
  await letShowEnd(there);
  await expect(libraryCard(there, 'Spare.png')).toBeVisible(SOON);
});

test('the picture behind a song comes down with the service, which is not complete without it', async ({
  cloud,
  app,
  addComputer,
  media,
}) => {
  const page = await openSignedIn(app, cloud);
  const relPath = await importMedia(page, await media.picture('Meadow.png', { color: 'blue' }));
  await saveSongPreset(page, 'Easter', { type: 'image', src: relPath });
  await page.reload();
  await whenServiceLoaded(page);
  // The slide names only the design, and the design names the picture. The second computer has to
  // follow both steps to find out that the service needs Meadow.png.
  await setService(page, [], [lyricSlide('Amazing grace', 'Easter')]);
  await expect.poll(() => titlesInCloud(cloud), SOON).toEqual(['Meadow.png']);
  await expect.poll(() => serviceInCloud(cloud), SOON).toContain('Amazing grace');
  // Designs are listed in the library itself and not among its media, so the picture's arrival
  // says nothing about the design. Without this wait the program could quit before the second
  // computer is able to learn what the song needs.
  const isDesignInCloud = () =>
    cloud.services.sync
      .libraryOf(teamId)
      .list()
      .some(({ title }) => title === 'Easter');
  await expect.poll(isDesignInCloud, SOON).toBe(true);
  await app.quit();

  const second = await addComputer([LAPTOP, PROJECTOR]);
  const { there, status, letDownloadsGo } = await openWithDownloadsHeld(second, cloud);
  await expect(status).toContainText('1 file is still coming down.', SOON);
  await expect(status).toContainText('Meadow.png');
  letDownloadsGo();
  await expect(status).toContainText('Everything for this service is on this computer.', SOON);

  const [projector] = await openOutputs(second, ['MAIN']);
  await slideCard(there, /Amazing grace/).click();
  await expectLive(there, /Amazing grace/);
  await expect.poll(() => colorOf(projector, 0.05, 0.05)).toBe('blue');
});

test('a picture leaves the cloud only when somebody deletes it knowingly, not when one computer loses it', async ({
  cloud,
  app,
  media,
}) => {
  const page = await openSignedIn(app, cloud);
  await dropIntoLibrary(app, [await media.picture('Lilies.png', { color: 'red' })]);
  await expect.poll(() => titlesInCloud(cloud), SOON).toEqual(['Lilies.png']);
  const [{ relPath } = { relPath: '' }] = await storedMedia(page);
  const master = join(app.dataFolder, relPath);
  // Takes the file from the disk without any delete in the program, while another tab is open. The
  // Media tab is then opened with the file already gone.
  async function loseFile() {
    await openTab(page, 'Songs');
    rmSync(master);
    await openTab(page, 'Media');
  }

  await loseFile();
  // No service uses the picture yet, so it stays in the cloud until somebody clicks on it.
  await page.getByRole('button', { name: 'Lilies.png. In the cloud. Click to download.' }).click(SOON);
  await expect(libraryCard(page, 'Lilies.png')).toBeVisible(SOON);

  // The service needs it, so it comes back by itself.
  await pressOnCard(page, 'Lilies.png', 'Add');
  await loseFile();
  await expect.poll(() => existsSync(master), SOON).toBe(true);
  await expect(libraryCard(page, 'Lilies.png')).toBeVisible();

  await page.getByRole('button', { name: 'New folder' }).click();
  await page.getByRole('textbox', { name: 'Folder name' }).fill('Easter');
  await page.keyboard.press('Enter');
  // The folder matters at the end: the restored picture has to be found in Easter again, not just
  // somewhere in the library.
  await chooseOnCard(page, 'Lilies.png', 'Move to folder', 'Easter');
  await page.getByRole('button', { name: 'Easter 1 item' }).click();
  const question = page.getByRole('alertdialog');
  // Cancel has to come first, since the card must survive the first round for the second to delete
  // it. The switch to dark comes after the first screenshot, so the two show the question in light
  // and in dark.
  for (const answer of ['Cancel', 'Delete']) {
    await chooseOnCard(page, 'Lilies.png', 'Delete');
    await expect(question).toContainText("It also leaves your church's cloud");
    await app.screenshot(`media-sync-delete-${answer}`);
    await page.emulateMedia({ colorScheme: 'dark' });
    await question.getByRole('button', { name: answer }).click();
  }
  await pressOnNotice(page, '"Lilies.png" deleted', 'Dismiss notification');
  await expect.poll(() => titlesInCloud(cloud), SOON).toEqual([]);

  await restoreFromRecentlyDeleted(page);
  await expect.poll(() => titlesInCloud(cloud), SOON).toEqual(['Lilies.png']);
  await expect(await searchTab(page, 'Media', 'lilies')).toContainText('In Media › Easter');
});

test('an upload that is killed halfway sends only the rest, also over addresses that have run out', async ({
  cloud,
  app,
  media,
}) => {
  await openSignedIn(app, cloud);
  const photo = await noisePicture(media);
  // Rounding up gives exactly three parts. A file of 100,000 bytes goes in parts of 33,334, 33,334
  // and 33,332; rounded down to 33,333, one byte would be left over for a fourth.
  cloud.services.sync.rules.mediaPartBytes = Math.ceil(statSync(photo).size / 3);

  // The first part goes through, and the second never ends.
  cloud.faults.add('PUT /storage/{key+}', { until: new Promise(() => {}) });
  // The fault added last is met first. It is used up by one request, and the next one falls to the
  // endless hold added before it.
  cloud.faults.add('PUT /storage/{key+}', { times: 1 });
  await dropIntoLibrary(app, [photo]);
  // Two requests mean that the first part has been answered and the second is hanging, which is
  // the moment to kill the program.
  await expect.poll(() => partsAsked(cloud), SOON).toBe(2);
  await app.kill();

  cloud.faults.clear();
  // With the log emptied, the count below covers only what is sent after the restart.
  cloud.requests.length = 0;
  cloud.faults.add('PUT /storage/{key+}', { instead: { status: 403 }, times: 1 });
  await app.launch();
  await expect.poll(() => titlesInCloud(cloud), SOON).toEqual(['Noise.png']);
  // One part refused with 403, then the two that were missing. Had the first part been sent again,
  // there would be four.
  expect(partsAsked(cloud)).toBe(3);
});

test('a damaged file is refused and fetched again, and one that found no room goes up later', async ({
  cloud,
  app,
  addComputer,
  media,
}) => {
  const { rules } = cloud.services.sync;
  // With a quota of one byte no picture fits, so the upload has to wait for storage.
  rules.mediaQuotaBytes = 1;
  const page = await openSignedIn(app, cloud);
  await dropIntoLibrary(app, [await media.picture('Lilies.png', { color: 'red' })]);
  await pressOnCard(page, 'Lilies.png', 'Add');
  const status = await openSyncStatus(page);
  await expect(status).toContainText('1 item waiting for cloud storage', SOON);
  await app.screenshot('media-sync-no-room');

  rules.mediaQuotaBytes = 10 ** 9;
  await status.getByRole('button', { name: 'Sync now' }).click();
  await expect.poll(() => titlesInCloud(cloud), SOON).toEqual(['Lilies.png']);
  await expect.poll(() => serviceInCloud(cloud), SOON).toContain('Lilies.png');
  await app.quit();

  cloud.faults.add('GET /storage/{key+}', { instead: { bytes: 'not what was sent' }, times: 1 });
  const there = await openSignedIn(await addComputer(), cloud);
  await openTab(there, 'Media');
  await expect(libraryCard(there, 'Lilies.png')).toBeVisible(SOON);
  // One download with the wrong bytes and one with the right ones. The log also covers the first
  // computer, so the count holds only because that one fetched nothing from storage.
  expect(
    cloud.requests.filter(({ method, path }) => method === 'GET' && path.startsWith('/storage/')),
  ).toHaveLength(2);
});

test('nothing goes up during a show until it ends or the program is closed, nor while the publisher has it switched off', async ({
  cloud,
  app,
  media,
}) => {
  skipSampleService(app);
  await app.launch({ displays: [LAPTOP, PROJECTOR] });
  const page = await signInQuickly(app, cloud);
  await openOutputs(app, ['MAIN']);
  await addVerse(page, 'John 3:16');
  await slideCard(page, 'John 3:16').click();
  await expectLive(page, 'John 3:16');
  await dropIntoLibrary(app, [await media.picture('Lilies.png')]);
  // That nothing happens can't be polled for: the list is empty from the start, and a poll would
  // pass at once. So the test lets a fixed time go by before it looks, here and twice more below.
  await page.waitForTimeout(5000);
  expect(titlesInCloud(cloud)).toEqual([]);
  await app.unplug(PROJECTOR);
  await letShowEnd(page);
  await expect.poll(() => titlesInCloud(cloud), SOON).toEqual(['Lilies.png']);

  await app.plugIn(PROJECTOR);
  await outputOf(app, 'MAIN');
  await slideCard(page, 'John 3:16').click();
  await dropIntoLibrary(app, [await media.picture('Wedding.png', { color: 'red' })]);
  // Now the picture is part of the service, and it still has to wait for the show to end.
  await pressOnCard(page, 'Wedding.png', 'Add');
  await page.waitForTimeout(5000);
  expect(titlesInCloud(cloud)).toEqual(['Lilies.png']);
  await app.quit();
  // Read once, without polling: the upload has to be finished by the time the program has quit,
  // though the show never ended.
  expect(titlesInCloud(cloud)).toEqual(['Lilies.png', 'Wedding.png']);

  cloud.services.remoteConfig.publish({ mediaSyncEnabled: false });
  await app.launch();
  // The program has to know of the switch before the file is dropped, or the upload could start
  // under the old setting.
  await expect
    .poll(() => app.page.evaluate(() => window.appAPI.remoteConfig.get()), SOON)
    .toMatchObject({ mediaSyncEnabled: false });
  // The earlier `page` went with the program that quit, so everything after the restart uses
  // `app.page`.
  await openTab(app.page, 'Media');
  await app.desktop.dropFiles(libraryPanel(app.page), [await media.picture('Later.png', { color: 'green' })]);
  await expect(libraryCard(app.page, 'Later.png')).toBeVisible();
  await app.page.waitForTimeout(5000);
  expect(titlesInCloud(cloud)).toEqual(['Lilies.png', 'Wedding.png']);
});

test('the pictures of this Sunday overtake what else goes up and comes down', async ({
  cloud,
  app,
  addComputer,
  media,
}) => {
  const page = await openSignedIn(app, cloud);
  const noise = await noisePicture(media);
  cloud.services.sync.rules.mediaPartBytes = Math.ceil(statSync(noise).size / 3);

  const sent = Promise.withResolvers<void>();
  cloud.faults.add('PUT /storage/{key+}', { until: sent.promise, times: 1 });
  await dropIntoLibrary(app, [noise]);
  // The big picture has to be on its way before the others are dropped, or there would be nothing
  // to overtake.
  await expect.poll(() => partsAsked(cloud), SOON).toBe(1);
  // Old.png comes first here, so the order of dropping would favor it. Only its place in the
  // service can bring Welcome.png to the front.
  await dropIntoLibrary(app, [
    await media.picture('Old.png', { color: 'green', width: 64, height: 64 }),
    await media.picture('Welcome.png', { color: 'red' }),
  ]);
  await pressOnCard(page, 'Welcome.png', 'Add');
  await expect.poll(() => serviceInCloud(cloud), SOON).toContain('Welcome.png');
  // Only the first part of Noise.png was held. Its other two parts now have to give way to the two
  // pictures that came later.
  sent.resolve();

  // The first upload to begin is the last to finish. The list is compared unsorted here, and the
  // same order is expected of the downloads further down.
  const order = ['Welcome.png', 'Old.png', 'Noise.png'];
  await expect
    .poll(
      () =>
        mediaOf(cloud)
          .list()
          .map(({ title }) => title),
      SOON,
    )
    .toEqual(order);
  await app.quit();

  const opened = Promise.withResolvers<void>();
  // Holding the first download keeps all three files pending until everything has been asked for.
  // Otherwise Welcome.png could be down already and the settings would speak of two.
  cloud.faults.add('GET /storage/{key+}', { until: opened.promise, times: 1 });
  const there = await openSignedIn(await addComputer(), cloud);
  const settings = await openSettings(there, 'Storage');
  await settings.getByRole('button', { name: /^Download everything/ }).click();
  await expect(settings).toContainText('3 files are still coming down');
  await closeSettings(there);
  opened.resolve();
  await openTab(there, 'Media');
  await expect(libraryCard(there, 'Noise.png')).toBeVisible(SOON);
  // Turns the log of downloads into titles, by the content hash that each path contains. A file
  // fetched twice would appear twice, so the comparison also shows that each came down once.
  const fetched = cloud.requests.flatMap(({ method, path }) =>
    method === 'GET' && path.startsWith('/storage/')
      ? mediaOf(cloud)
          .list()
          .filter(({ contentHash }) => path.includes(contentHash))
      : [],
  );
  expect(fetched.map(({ title }) => title)).toEqual(order);
});

test('a file that does not fit is skipped, and comes once there is room', async ({
  cloud,
  app,
  addComputer,
  media,
}) => {
  const page = await openSignedIn(app, cloud);
  const noise = await noisePicture(media, '2000x1500');
  await dropIntoLibrary(app, [noise, await media.picture('Lilies.png', { color: 'red' })]);
  for (const title of ['Noise.png', 'Lilies.png']) await pressOnCard(page, title, 'Add');
  await expect.poll(() => titlesInCloud(cloud), SOON).toEqual(['Lilies.png', 'Noise.png']);
  await expect.poll(() => serviceInCloud(cloud), SOON).toContain('Lilies.png');
  await app.quit();

  const second = await addComputer();
  // Rounded down, so the disk never holds more than the big picture's own size: a file of 5.7 MiB
  // gets a disk of 5 MiB. The small picture still fits.
  const mebibytes = Math.floor(statSync(noise).size / 1024 ** 2);
  // The disk has to be mounted before the program starts on this computer. `using` releases it
  // when the test ends, also after a failure, which is why the program quits on the last line,
  // while the disk is still there. Where none could be mounted there is nothing to release, and
  // the test is skipped.
  using disk = mountSmallDisk(join(second.dataFolder, 'media-library'), mebibytes);
  if (!disk) return test.skip(true, 'This machine allows no small disk');
  const there = await openSignedIn(second, cloud);
  await openTab(there, 'Media');
  await expect(libraryCard(there, 'Lilies.png')).toBeVisible(SOON);
  await expect(there.getByText("There's no room for some of your church's photos and videos.")).toBeVisible(
    SOON,
  );
  const settings = await openSettings(there, 'Storage');
  await expect(settings).toContainText(/That needs .* and this computer has .* free/);
  await second.screenshot('media-sync-room');
  await closeSettings(there);
  const status = await openSyncStatus(there);
  await expect(status).toContainText("1 file doesn't fit.");
  await expect(there.getByText('No room on this computer')).toBeVisible();
  await second.screenshot('media-sync-without-room');
  await there.emulateMedia({ colorScheme: 'dark' });
  await second.screenshot('media-sync-without-room-dark');

  // For a disk of 5 MiB this asks for 40, plenty for the picture that was skipped.
  disk.grow(8 * mebibytes);
  await status.getByRole('button', { name: 'Download now' }).click();
  await expect(status).toContainText('Everything for this service is on this computer.', SOON);
  await second.quit();
});
