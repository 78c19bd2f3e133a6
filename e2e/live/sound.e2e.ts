/*
 * Checks which screen carries the sound of a video and at what volume, by reading the state of the
 * video elements in the windows. One test moves the sound by unplugging and reconnecting the
 * projector, one steps through clips while the volume changes, and one clears the screens before
 * and after a clip starts. They share a check that counts a video as heard only when it is
 * running, unmuted and above zero volume.
 */
import type { Locator, Page } from '@playwright/test';
import { PROJECTOR } from '../harness/displays';
import { expect, test } from '../harness/test';
import {
  ALL_DISPLAYS,
  colorOf,
  openOutputs,
  outputOf,
  previewOf,
  shownVideo,
  videoState,
} from '../support/live';
import { importMedia, setService, skipSampleService, videoSlide } from '../support/liveService';

test.use({ setup: { displays: ALL_DISPLAYS } });
test.beforeEach(({ app }) => skipSampleService(app));

const CLIP = { width: 320, height: 180, sound: true };
const isHeard = async (screen: Page | Locator) => {
  const { muted, paused, volume } = await videoState(screen);
  return !muted && !paused && volume > 0;
};

test("the sound moves to the livestream while the projector's cable is loose, never to the stage monitor", async ({
  app,
  page,
  media,
}) => {
  const film = await importMedia(page, await media.video('film.mp4', { ...CLIP, seconds: 120 }));
  const [main, stream] = await openOutputs(app, ['MAIN', 'STREAM', 'CONFIDENCE']);
  await setService(page, [], [videoSlide(film)]);
  await page.keyboard.press('Space');
  await expect.poll(() => isHeard(main)).toBe(true);
  // One direct reading is enough here: the audience screen is already heard, so the stream must be
  // silent at the same time.
  expect(await isHeard(stream)).toBe(false);

  await app.unplug(PROJECTOR);
  await expect.poll(() => isHeard(stream)).toBe(true);

  await app.plugIn(PROJECTOR);
  // The reconnected projector gets a new window, so the earlier page can no longer be asked.
  const back = await outputOf(app, 'MAIN');
  await expect.poll(() => isHeard(back)).toBe(true);
  await expect.poll(() => isHeard(stream)).toBe(false);
});

test('each clip keeps the volume, and raising it ends a mute', async ({ app, page, media }) => {
  const clips = [];
  // The lengths differ by a second so that each clip can be recognised by its duration alone.
  for (const seconds of [60, 61, 62])
    clips.push(await importMedia(page, await media.video(`clip${seconds}.mp4`, { ...CLIP, seconds })));
  const [main] = await openOutputs(app, ['MAIN']);
  await setService(page, [], clips.map(videoSlide));

  const next = async (seconds: number) => {
    await page.keyboard.press('Space');
    // Waits for the new clip, or the checks after it could still read the previous one. Rounding
    // absorbs the fraction that an encoded file may add.
    await expect
      .poll(() => shownVideo(main).evaluate((video: HTMLVideoElement) => Math.round(video.duration)))
      .toBe(seconds);
  };
  const setVolume = async (volume: number) => {
    // The label changes with the state, so the pattern finds the button whether or not the sound
    // is muted.
    await page.getByRole('button', { name: /^(Mute|Unmute)$/ }).hover();
    await page.getByRole('slider', { name: 'Volume' }).fill(String(volume));
    // Filling the slider leaves the focus on it, and the Space of the next step would go there
    // instead of to the page.
    await page.evaluate(() => document.activeElement instanceof HTMLElement && document.activeElement.blur());
  };

  await next(60);
  await setVolume(0.4);
  await next(61);
  await expect.poll(() => videoState(main)).toMatchObject({ volume: 0.4, muted: false });

  await page.getByRole('button', { name: 'Mute', exact: true }).click();
  await expect.poll(() => isHeard(main)).toBe(false);
  await setVolume(0.6);
  await expect.poll(() => videoState(main)).toMatchObject({ volume: 0.6, muted: false });

  await setVolume(0);
  await next(62);
  await expect.poll(() => videoState(main)).toMatchObject({ volume: 0.4, muted: false });
});

test('a clip that is started on cleared screens waits for them, and one that is cleared goes on', async ({
  app,
  page,
  media,
}) => {
  const film = await importMedia(
    page,
    await media.video('film.mp4', { ...CLIP, seconds: 120, color: 'lime' }),
  );
  const [main] = await openOutputs(app, ['MAIN']);
  await setService(page, [], [videoSlide(film)]);

  await page.keyboard.press('F1');
  await page.keyboard.press('Space');
  await expect.poll(() => videoState(main)).toMatchObject({ paused: true, currentTime: 0 });
  // The state above could also be that of a video which is merely about to start. The pause gives
  // a wrong start time to show itself.
  await page.waitForTimeout(1500);
  expect(await videoState(main)).toMatchObject({ paused: true, currentTime: 0 });
  expect(await videoState(previewOf(page, 'MAIN'))).toMatchObject({ paused: true });

  await page.keyboard.press('F1');
  await expect.poll(() => isHeard(main)).toBe(true);
  // A clip that had run on behind the cleared screen would be further along; this one begins when
  // the screens return.
  expect((await videoState(main)).currentTime).toBeLessThan(5);
  await expect.poll(() => colorOf(main)).toBe('green');

  // Clearing after the start takes away only the picture: the screen turns black while the sound
  // goes on.
  await page.keyboard.press('F1');
  await expect.poll(() => colorOf(main)).toBe('black');
  expect(await isHeard(main)).toBe(true);
});
