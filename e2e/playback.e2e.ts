/*
 * Follows videos, backgrounds and screen previews through changes while they are on air. The video
 * tests prepare media and a song preset, open MAIN, set a service and step through it, then look
 * at the element, its state or a photograph of the window. Whether an element was kept or replaced
 * matters as much as what is seen, so some checks compare the element itself or wait for the old
 * one to go. The last test needs no service and only moves the previews about.
 */
import { copyFileSync, rmSync } from 'node:fs';
import { dirname, join, posix } from 'node:path';
import { expect, test } from './harness/test';
import {
  ALL_DISPLAYS,
  openOutputs,
  photograph,
  previewOf,
  shownLayer,
  shownVideo,
  videoState,
} from './support/live';
import {
  importMedia,
  lyricSlide,
  saveSongPreset,
  setService,
  skipSampleService,
  videoSlide,
} from './support/liveService';

test.use({ setup: { displays: ALL_DISPLAYS } });
test.beforeEach(({ app }) => skipSampleService(app));

const SMALL = { width: 320, height: 180 };

test('the next video is loaded ahead and goes on air in that very element; the volume slider keeps no key', async ({
  app,
  page,
  media,
}) => {
  const waves = await importMedia(page, await media.video('waves.mp4', { ...SMALL, seconds: 90 }));
  const film = await importMedia(page, await media.video('film.mp4', { ...SMALL, seconds: 60, sound: true }));
  await saveSongPreset(page, 'waves', { videoSrc: waves });
  const [main] = await openOutputs(app, ['MAIN'], { fadeMs: 300 });
  await setService(page, [lyricSlide('Amazing grace', 'waves')], [videoSlide(film), videoSlide(waves)]);

  // In the order of the service: the song's background comes first and must be silent, then the
  // film with its sound.
  const coming = [
    { relPath: waves, muted: true },
    { relPath: film, muted: false },
  ];
  for (const { relPath, muted } of coming) {
    // One that is still loading is not waited for: the slide would load its own copy.
    const waiting = main.locator(`video[data-preloading="ready"][src*="${dirname(relPath)}"]`);
    // 4 is the highest ready state, at which the browser expects to play through without stopping.
    // It must be reached while the element is still paused.
    await expect(waiting).toHaveJSProperty('readyState', 4);
    await expect(waiting).toHaveJSProperty('paused', true);
    // Taken before the press, because a locator is looked up anew at each use and could find
    // another element afterwards. The handle stays with this one, and the comparison below is made
    // inside the window.
    const element = await waiting.elementHandle();

    await page.keyboard.press('Space');
    await expect
      .poll(() => shownVideo(main).evaluate((video, loaded) => video === loaded, element))
      .toBe(true);
    await expect.poll(() => videoState(main)).toMatchObject({ paused: false, muted });
    // A video may report that it plays and still show black, so the pixels are looked at too.
    await expect.poll(async () => (await photograph(main)).colorAt(0.02, 0.9)).not.toEqual([0, 0, 0]);
  }

  await page.getByRole('button', { name: 'Mute' }).hover();
  await page.getByRole('slider', { name: 'Volume' }).click();
  await expect.poll(async () => (await videoState(main)).volume).toBeLessThan(0.9);
  await app.screenshot('live-volume');

  // The click has left the slider in use, where the left arrow would normally change its value.
  // The key must go back to the song instead.
  await page.keyboard.press('ArrowLeft');
  await expect(shownLayer(main)).toHaveText('Amazing grace');
});

test('an animated background moves, and the words show over a background that is lost', async ({
  app,
  page,
  media,
}) => {
  // Six frames at three a second: red is 192 while the time is below 1 and blue is 192 from then
  // on, so each colour stands for one second.
  const redThenBlue = "color=black:s=160x90:r=3:d=2,format=rgb24,geq=r='192*lt(T,1)':g=0:b='192*gte(T,1)'";
  const animation = await media.ffmpeg('flicker.gif', ['-f', 'lavfi', '-i', redThenBlue]);
  const lost = await importMedia(page, await media.video('lost.mp4', { ...SMALL, seconds: 2 }));
  await saveSongPreset(page, 'moving', { type: 'image', src: await importMedia(page, animation) });
  await saveSongPreset(page, 'lost', { videoSrc: lost });
  const [main] = await openOutputs(app, ['MAIN']);

  app.problems.expect(/404|Resource error|load failed/);
  // Removed after the preset was saved but before the service is set, so the preset points to a
  // file that is gone.
  rmSync(join(app.dataFolder, lost));
  await setService(page, [lyricSlide('Moving', 'moving'), lyricSlide('Lost', 'lost')]);
  const corner = async () => (await photograph(main)).colorAt(0.02, 0.02);

  await page.keyboard.press('Space');
  // Red, then blue, then red again: the last one can come only if the animation starts over.
  // Polling every 70 ms keeps a one-second colour from being missed between two looks.
  for (const channel of [0, 2, 0]) {
    await expect.poll(async () => (await corner())[channel], { intervals: [70] }).toBeGreaterThan(150);
  }

  await page.keyboard.press('Space');
  await expect(shownLayer(main)).toHaveText('Lost');
  await expect.poll(corner).toEqual([0, 0, 0]);
  // The whole text of the window is compared, so no error message may stand beside the words. The
  // operator learns of the loss in the preview.
  await expect(main.locator('body')).toHaveText('Lost');
  await expect(previewOf(page, 'MAIN')).toContainText('Video not found');
});

test('an output that drops to the lighter copy of a video goes on from the same moment', async ({
  app,
  page,
  media,
}) => {
  const waves = await importMedia(page, await media.video('waves.mp4', { ...SMALL, seconds: 90 }));
  const proxy = posix.join(waves, '../proxy720.mp4');
  // The copy holds the same bytes as the original, so a moment in one is the same moment in the
  // other. It lies in the same folder, as `../` takes the place of the file name.
  copyFileSync(join(app.dataFolder, waves), join(app.dataFolder, proxy));
  await saveSongPreset(page, 'waves', { videoSrc: waves });
  const [main] = await openOutputs(app, ['MAIN']);
  await page.evaluate(() => __unifiedStore().renderQuality.setPerformanceMode('off'));
  await setService(page, [lyricSlide('Amazing grace', 'waves')]);

  await page.keyboard.press('Space');
  await expect(shownVideo(main)).toHaveAttribute('src', /original/);
  await expect(shownLayer(main)).toHaveText('Amazing grace');

  await shownVideo(main).evaluate((video: HTMLVideoElement) => Object.assign(video, { currentTime: 40 }));
  await page.evaluate((proxyRelPath) => {
    const { media: library, renderQuality } = __unifiedStore();
    // The library is told of the copy first, since the output is then asked to switch to it. The
    // imported video is taken to be the first item.
    library.applyProxyReady(library.items[0]?.id ?? '', proxyRelPath);
    renderQuality.requestRendition('output:MAIN', 'proxy');
  }, proxy);
  // While both videos are in the window, the state could be read from the old one.
  await expect(main.locator('video[src*="original"]')).toHaveCount(0);

  await expect(shownVideo(main)).toHaveAttribute('src', /proxy720/);
  const { currentTime, paused } = await videoState(main);
  // A copy that began at zero would need 40 seconds to pass this, so the place must have been
  // carried over.
  expect([currentTime > 40, paused]).toEqual([true, false]);
});

test('the dock is reordered by dragging, and a click puts a screen in front', async ({ page }) => {
  const leftToRight = (...roles: Parameters<typeof previewOf>[1][]) =>
    expect
      .poll(async () => {
        // A preview that is not visible has no box; the result is then not true and the poll tries
        // again. Equal `y` means that the two stand in one row.
        const [left, right] = await Promise.all(roles.map((role) => previewOf(page, role).boundingBox()));
        return left && right && left.y === right.y && left.x < right.x;
      })
      .toBe(true);

  // The order before the drag is checked first, so that the opposite order afterwards must come
  // from the drag.
  await leftToRight('STREAM', 'CONFIDENCE');
  await previewOf(page, 'STREAM').dragTo(previewOf(page, 'CONFIDENCE'));
  await leftToRight('CONFIDENCE', 'STREAM');

  // The click waits until no preview is marked as moving, so that it is not aimed at one still on
  // its way.
  await expect(page.locator('[data-moving]')).toHaveCount(0);
  await previewOf(page, 'STREAM').click();
  // MAIN must now stand to the right of CONFIDENCE, on the side where STREAM was before the click.
  await leftToRight('CONFIDENCE', 'MAIN');
});
