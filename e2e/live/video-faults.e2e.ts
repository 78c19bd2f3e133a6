/*
 * Breaks videos on an output window in two ways, by cutting off their file and by faking a
 * playback error, and checks that the picture or the clip recovers. The other tests watch how
 * clips end, loop and take turns with a photo. Media is imported or put in the library first, then
 * the outputs are opened and a service is set, and the checks read the video element in the output
 * window itself. Much of the proof lies in `currentTime`, which tells a clip that went on from one
 * that started over.
 */
import type { Page } from '@playwright/test';
import { LAPTOP, PROJECTOR } from '../harness/displays';
import { expect, test } from '../harness/test';
import { colorOf, openOutputs, shownLayer, shownVideo, videoState } from '../support/live';
import {
  importMedia,
  lyricSlide,
  photoSlide,
  saveSongPreset,
  setService,
  skipSampleService,
  videoSlide,
} from '../support/liveService';
import { slideCard } from '../support/timeline';
import { addToLibrary } from '../video/videoLibrary';

test.use({ setup: { displays: [LAPTOP, PROJECTOR] } });
test.beforeEach(({ app }) => skipSampleService(app));

const SMALL = { width: 320, height: 180 };

/** Has the video that a window shows fail as it does when its decoder or its speaker gives up. */
const failVideo = (screen: Page, message: string) =>
  shownVideo(screen).evaluate((video, message) => {
    // `error` is a read-only getter on the media element's prototype, so an own property has to
    // shadow it; the event alone would leave it null. Code 3 is the standard's decode error.
    Object.defineProperty(video, 'error', { value: { code: 3, message } });
    video.dispatchEvent(new Event('error'));
  }, message);

test('a background that cannot be loaded comes with a later slide, and one that breaks comes back at once', async ({
  app,
  page,
  media,
}) => {
  const waves = await importMedia(
    page,
    await media.video('waves.mp4', { ...SMALL, seconds: 60, color: 'lime' }),
  );
  await saveSongPreset(page, 'waves', { videoSrc: waves });
  const [main] = await openOutputs(app, ['MAIN']);
  await setService(
    page,
    ['One', 'Two', 'Three'].map((line) => lyricSlide(line, 'waves')),
  );
  // Declared before the load is broken, since both the aborted request and the faked error are
  // meant to cause messages.
  app.problems.expect(
    /Failed to load resource|ERR_FAILED|Resource error|isn't|couldn't|not found|format not/i,
  );

  const file = `**/${waves}*`;
  // The route is set on the context and not on the page, because the request to be cut off comes
  // from the output window.
  await page.context().route(file, (route) => route.abort());
  await page.keyboard.press('Space');
  await expect(shownLayer(main)).toHaveText('One');
  await expect(page.locator('#notification-root').getByText(/"waves\.mp4" /)).toBeVisible({
    timeout: 20_000,
  });
  await app.screenshot('live-video-fault');

  // Lifted before the next press, so that the second slide, with the same background, is the one
  // that gets the file.
  await page.context().unroute(file);
  await page.keyboard.press('Space');
  await expect(shownLayer(main)).toHaveText('Two');
  // The words alone would pass the check above; the colour near the corner shows that the lime
  // video is really drawn again.
  await expect.poll(() => colorOf(main, 0.02, 0.02)).toBe('green');

  await expect.poll(async () => (await videoState(main)).currentTime).toBeGreaterThan(11);
  // The place is read just before the failure. A replacement that began at zero would have to play
  // for more than 11 seconds to pass it.
  const { currentTime } = await videoState(main);
  await failVideo(main, 'PIPELINE_ERROR_DECODE');
  await expect.poll(async () => (await videoState(main)).currentTime).toBeGreaterThan(currentTime);
  await expect.poll(() => colorOf(main, 0.02, 0.02)).toBe('green');
});

test('a clip whose speaker goes away plays on at the same place', async ({ app, page, media }) => {
  const film = await importMedia(page, await media.video('film.mp4', { ...SMALL, seconds: 90, sound: true }));
  const [main] = await openOutputs(app, ['MAIN']);
  await setService(page, [], [videoSlide(film)]);
  await page.keyboard.press('Space');
  await expect.poll(async () => (await videoState(main)).currentTime).toBeGreaterThan(0);
  // A click lands in the middle of the slider, so the 90-second film jumps to about 45. That is
  // why 40 is the mark both here and after the failure.
  await page.getByRole('slider', { name: 'Video position' }).click();
  await expect.poll(async () => (await videoState(main)).currentTime).toBeGreaterThan(40);

  const broken = await shownVideo(main).elementHandle();
  await failVideo(main, 'AUDIO_RENDERER_ERROR: audio render error');

  // The broken element has to leave the page. Without this wait, the checks below could read the
  // old element, which in truth never stopped playing.
  await expect.poll(() => broken?.evaluate((video) => video.isConnected)).toBe(false);
  await expect.poll(() => videoState(main)).toMatchObject({ paused: false, muted: false });
  await expect.poll(async () => (await videoState(main)).currentTime).toBeGreaterThan(40);
});

test('a clip with sound plays once and starts again when it is asked for, and a silent one loops', async ({
  app,
  page,
  media,
}) => {
  const clip = await addToLibrary(
    app,
    await media.video('testimony.mp4', { ...SMALL, seconds: 4, sound: true }),
  );
  const silent = await addToLibrary(app, await media.video('waves.mp4', { ...SMALL, seconds: 4 }));
  const [main] = await openOutputs(app, ['MAIN']);
  // Clips 1 and 2 are the same file under two titles, so going from one to the other tests a
  // change of slide without a change of video.
  await setService(
    page,
    [],
    [clip, clip, silent].map(({ id, manifest }, index) => ({
      ...videoSlide(`media-library/${id}/${manifest().parts.master.file}`),
      title: `Clip ${index + 1}`,
    })),
  );
  const loopsMark = (name: string) => slideCard(page, name).locator('..').getByRole('img', { name: 'Loops' });
  await expect(loopsMark('Clip 3')).toBeVisible();
  // Checked after the mark on Clip 3 has appeared, so that a count of zero means no mark and not a
  // list still being drawn.
  await expect(loopsMark('Clip 1')).toHaveCount(0);

  await slideCard(page, 'Clip 1').click();
  // The count lives on this one element. Reaching 2 and then 3 therefore shows both that the clip
  // played to its end again and that the same element was used for it.
  await shownVideo(main).evaluate((video) => {
    let ends = 0;
    video.addEventListener('ended', () => {
      ends += 1;
      video.dataset.ends = String(ends);
    });
  });
  await expect(shownVideo(main)).toHaveAttribute('data-ends', '1');
  await slideCard(page, 'Clip 1').click();
  await expect(shownVideo(main)).toHaveAttribute('data-ends', '2');
  await slideCard(page, 'Clip 2').click();
  await expect(shownVideo(main)).toHaveAttribute('data-ends', '3');

  await slideCard(page, 'Clip 3').click();
  await expect
    .poll(() => shownVideo(main).evaluate((video: HTMLVideoElement) => [video.loop, video.paused]))
    .toEqual([true, false]);
});

test('a clip among looping announcements plays once a round, and never shows its beginning twice', async ({
  app,
  page,
  media,
}) => {
  const promo = await importMedia(page, await media.video('promo.mp4', { ...SMALL, seconds: 5 }));
  const photo = await importMedia(page, await media.picture('photo.png', { ...SMALL, color: 'red' }));
  const [main] = await openOutputs(app, ['MAIN'], { fadeMs: 300 });
  await setService(page, [videoSlide(promo), photoSlide(photo)]);
  // Notes the video's place about every 25 ms, with -1 while no video is on the surface. It starts
  // before the first slide so that the first appearance is seen as well.
  await main.evaluate(() => {
    const places: number[] = [];
    Object.assign(window, { places });
    setInterval(() => {
      const video = document.querySelector<HTMLVideoElement>('[data-surface] video');
      places.push(video?.currentTime ?? -1);
    }, 25);
  });

  await page.keyboard.press('Space');
  await page.getByRole('button', { name: 'Loop', exact: true }).click();
  const places = () => main.evaluate<number[]>('places');
  // Counts the steps from -1 to a real place, which are the appearances of the clip: -1, 0, 4.9,
  // -1, 0 gives two. More than one means that the loop has come round.
  await expect
    .poll(async () => (await places()).filter((place, i, all) => place >= 0 && all[i - 1] === -1).length, {
      timeout: 60_000,
    })
    .toBeGreaterThan(1);

  // A place lower than the one before it is a restart in full view, such as 4.9 followed by 0. A
  // new round follows a -1 and so is not counted.
  const startsOver = (await places()).filter((place, i, all) => place >= 0 && place < (all[i - 1] ?? 0));
  expect(startsOver).toEqual([]);
});
