/*
 * Plays songs and videos through the app and checks what the output windows, the stage monitor and
 * the previews make of them. A test typically saves a preset, opens outputs, sets the service and
 * then presses keys on the control page. Results come from the text of the shown layer, from the
 * state of its video or from photographs. Changes that must not show a gap are filmed throughout,
 * and handles to video elements tell a video that goes on from one that was replaced.
 */
import type { Locator, Page } from '@playwright/test';
import { PROJECTOR } from '../harness/displays';
import { expect, test } from '../harness/test';
import {
  ALL_DISPLAYS,
  film,
  openOutputs,
  outputOf,
  photograph,
  previewOf,
  shownLayer,
  shownVideo,
  videoState,
  whenServiceLoaded,
} from '../support/live';
import {
  importMedia,
  lyricSlide,
  saveSongPreset,
  setService,
  skipSampleService,
  videoSlide,
} from '../support/liveService';

test.use({ setup: { displays: ALL_DISPLAYS } });
test.beforeEach(({ app }) => skipSampleService(app));

const LINES = ['Amazing grace', 'How sweet the sound', 'That saved a wretch'] as const;

const lyricsIn = (presetId: string) => LINES.map((line) => lyricSlide(line, presetId));
const stageElement = (stage: Page, role: string) =>
  shownLayer(stage).locator(`[data-confidence-role="${role}"]`);
/**
 * Relies on backgrounds without green: the fills #C00000 and #0000C0 have none, so a value above
 * 200 can only come from the words. A preset with a lime video would need another test.
 */
const hasWords = async (window: Page) => (await photograph(window)).brightestGreen > 200;

/** Answers when the window's gate next turns to another frame, by the clock that all windows share. */
function nextTurn(window: Page): Promise<number> {
  return window.locator('.frame-gate').evaluate(
    (gate) =>
      new Promise<number>((resolve) => {
        // Only the first change counts, since a promise that has settled ignores later calls. The
        // observer must be in place before the key press that causes the turn.
        new MutationObserver(() => resolve(Date.now())).observe(gate, {
          subtree: true,
          attributeFilter: ['data-is-front'],
        });
      }),
  );
}

test('a slide fades in on the audience screen and the stream together, and the stage follows', async ({
  app,
  page,
}) => {
  await saveSongPreset(page, 'red', { fill: '#C00000' });
  await saveSongPreset(page, 'blue', { fill: '#0000C0' });
  const [main, stream, stage] = await openOutputs(app, ['MAIN', 'STREAM', 'CONFIDENCE'], { fadeMs: 1500 });
  await setService(page, [
    lyricSlide(LINES[0], 'red'),
    lyricSlide(LINES[1], 'blue'),
    lyricSlide(LINES[2], 'blue'),
  ]);
  await expect(stageElement(stage, 'clock')).toHaveText(/\d:\d\d/);

  await page.keyboard.press('Space');
  await expect(shownLayer(main)).toHaveText(LINES[0]);
  await expect.poll(async () => (await photograph(main)).colorAt(0.02, 0.02)).toEqual([192, 0, 0]);

  // Started but not awaited: the promises settle only when the gates turn, and that takes the key
  // press below. Awaiting them here would wait for ever.
  const turns = Promise.all([main, stream, stage].map(nextTurn));
  await Promise.all([main, stream, stage].map(hasWords));
  await page.keyboard.press('Space');

  // Photographs the fade until the second line is the shown one, at least once in any case. A true
  // crossfade keeps red plus blue near 192, for example 96 + 96 halfway. If both slides were half
  // transparent over black, the sum would be 96 + 48 = 144 and fail.
  do {
    const picture = await photograph(main);
    const [red = 0, , blue = 0] = picture.colorAt(0.02, 0.02);
    expect(red + blue, 'the background keeps its brightness').toBeGreaterThan(180);
    expect(picture.brightestGreen, 'there are words on the screen').toBeGreaterThan(100);
  } while ((await shownLayer(main).textContent()) !== LINES[1]);

  const turnedAt = await turns;
  // A frame at 60 Hz lasts about 16.7 ms, so with whole milliseconds the earliest and the latest
  // window may be at most 16 ms apart.
  expect(Math.max(...turnedAt) - Math.min(...turnedAt)).toBeLessThan(17);

  await expect(shownLayer(stream)).toHaveText(LINES[1]);
  // The red and blue fills belong to the audience screen; the same corner of the stream has to
  // stay pure black.
  expect((await photograph(stream)).colorAt(0.02, 0.02)).toEqual([0, 0, 0]);
  await expect(stageElement(stage, 'current-content')).toHaveText(LINES[1]);
  await expect(stageElement(stage, 'next-content')).toHaveText(LINES[2]);
  await expect(stageElement(stage, 'song-progress')).toHaveText('Slide 2 of 3');
  await app.screenshot('live-stage-song', stage);
});

test('a background video plays on under three slides, and a video slide is one video everywhere', async ({
  app,
  page,
  media,
}) => {
  const background = await importMedia(
    page,
    await media.video('waves.mp4', { seconds: 90, width: 320, height: 180 }),
  );
  const film = await importMedia(
    page,
    await media.video('film.mp4', { seconds: 60, width: 320, height: 180, sound: true }),
  );
  await saveSongPreset(page, 'waves', { videoSrc: background });
  const [main, stream, stage] = await openOutputs(app, ['MAIN', 'STREAM', 'CONFIDENCE'], { fadeMs: 300 });
  await setService(page, lyricsIn('waves'), [videoSlide(film)]);

  await page.keyboard.press('Space');
  await expect(shownLayer(main)).toHaveText(LINES[0]);
  // The handle stays bound to this one element. As long as it is connected, the slides share the
  // same video; a copy that looked alike would not satisfy the check in the loop.
  const playing = await shownVideo(main).elementHandle();

  for (const line of LINES.slice(1)) {
    // Read before the key press, so that the later time proves the video ran on across the change.
    // With 90 seconds of film, the end of the clip is far away.
    const before = await videoState(main);
    await page.keyboard.press('Space');
    await expect(shownLayer(main)).toHaveText(line);

    expect(await playing?.evaluate((video) => video.isConnected)).toBe(true);
    await expect.poll(async () => (await videoState(main)).currentTime).toBeGreaterThan(before.currentTime);
  }

  // The fourth step leaves the song for the video slide, so the background element has to leave
  // the document before the copies of the film are examined.
  await page.keyboard.press('Space');
  await expect.poll(() => playing?.evaluate((video) => video.isConnected)).toBe(false);
  const copies = [main, stream, stage, previewOf(page, 'MAIN')];
  const stateOfCopies = () => Promise.all(copies.map(videoState));
  // The order follows the copies: the audience screen alone is unmuted, while stream, stage and
  // preview run silently. Four audible copies would be heard as an echo.
  await expect
    .poll(stateOfCopies)
    .toMatchObject([false, true, true, true].map((muted) => ({ muted, paused: false })));

  // Pausing comes first, because copies that are still running could not be compared with one
  // fixed time.
  await page.getByRole('button', { name: 'Pause', exact: true }).click();
  // A click lands on the centre of the slider, which is 30 seconds into a film of 60.
  await page.getByRole('slider', { name: 'Video position' }).click();
  // The second argument is a number of digits, and the tolerance is half of ten to its negative:
  // 10^0.3 / 2 is about 0.998. So each copy may be almost one second off the middle.
  const atTheMiddle = { paused: true, currentTime: expect.closeTo(30, -0.3) };
  await expect.poll(stateOfCopies).toMatchObject(copies.map(() => atTheMiddle));
  await expect(stageElement(stage, 'media-duration')).toHaveText('1:00');
  await app.screenshot('live-video');
  await app.screenshot('live-stage-video', stage);

  // A preview that becomes the large one joins the video where it stands.
  await page.getByRole('button', { name: 'Show Livestream large' }).click();
  await expect.poll(() => videoState(previewOf(page, 'STREAM'))).toMatchObject(atTheMiddle);
});

// Covers both a hard cut and a fade, as the new copy of the video has to take over in either case.
for (const fadeMs of [0, 600]) {
  test(`a small video of a design loops, sounds and goes on through a change of ${fadeMs} ms`, async ({
    app,
    page,
    media,
  }) => {
    const file = await media.video('corner.mp4', {
      seconds: 60,
      width: 320,
      height: 180,
      sound: true,
      color: 'lime',
    });
    const corner = {
      videoSrc: await importMedia(page, file),
      x: 0.1,
      y: 0.1,
      width: 0.3,
      height: 0.3,
      muted: false,
    };
    await saveSongPreset(page, 'corner', corner);
    const [main] = await openOutputs(app, ['MAIN'], { fadeMs });
    await setService(page, lyricsIn('corner'));
    // The box reaches from 0.1 to 0.4 in both directions, so this point lies inside it and its
    // green comes from the lime video.
    const greenOf = (picture: Awaited<ReturnType<typeof photograph>>) => picture.colorAt(0.2, 0.2)[1];

    await page.keyboard.press('Space');
    await expect(shownLayer(main)).toHaveText(LINES[0]);
    // Lets the video get well past its start. A copy that began again at zero right after the
    // change would then be behind the time noted here.
    await expect.poll(async () => (await videoState(main)).currentTime).toBeGreaterThan(3);
    const { currentTime } = await videoState(main);
    expect(await videoState(main)).toMatchObject({ muted: false, paused: false });

    const stopFilming = await film(main);
    const before = await shownVideo(main).elementHandle();
    await page.keyboard.press('Space');
    // Unlike a full background, the small video belongs to its slide: the old element goes and
    // another continues. Filming has to last until then to include the whole handover.
    await expect.poll(() => before?.evaluate((video) => video.isConnected)).toBe(false);
    const greens = (await stopFilming()).map(greenOf);
    expect((await videoState(main)).currentTime).toBeGreaterThan(currentTime);
    // The darkest frame decides. A frame without a colour would turn into NaN, which also fails
    // the comparison.
    expect(Math.min(...greens.map(Number))).toBeGreaterThan(150);

    expect(await videoState(main)).toMatchObject({ muted: false, paused: false });
    expect(await shownVideo(main).evaluate((video: HTMLVideoElement) => video.loop)).toBe(true);
  });
}

test('a small video of a design stays on the screen while its copies on the next slides are slow to load', async ({
  app,
  page,
  media,
}) => {
  const file = await media.video('corner.mp4', { seconds: 60, width: 320, height: 180, color: 'lime' });
  const corner = { videoSrc: await importMedia(page, file), x: 0.1, y: 0.1, width: 0.3, height: 0.3 };
  await saveSongPreset(page, 'corner', corner);
  const [main] = await openOutputs(app, ['MAIN']);
  await setService(page, lyricsIn('corner'));
  const isGreen = (picture: Awaited<ReturnType<typeof photograph>>) =>
    Number(picture.colorAt(0.2, 0.2)[1]) > 150;

  await page.keyboard.press('Space');
  await expect.poll(async () => isGreen(await photograph(main))).toBe(true);

  const disk = Promise.withResolvers<void>();
  // Holds back each request for the clip from here on. It is set up only after the first slide is
  // green, so that slide already has its picture and only the later copies have to wait.
  await page.context().route(`**/${corner.videoSrc}*`, (route) => disk.promise.then(() => route.continue()));
  const stopFilming = await film(main);
  // Takes two steps while the file is held back, so the picture has to be handed on twice, the
  // second time from a slide whose own copy never loaded.
  for (const line of LINES.slice(1)) {
    await page.keyboard.press('Space');
    await expect(shownLayer(main)).toHaveText(line);
    expect(isGreen(await photograph(main))).toBe(true);
  }

  disk.resolve();
  // The time is read only once no canvas is left in the shown layer; the advance that follows then
  // shows a video that really plays.
  await expect(shownLayer(main).locator('canvas')).toHaveCount(0);
  const { currentTime } = await videoState(main);
  await expect.poll(async () => (await videoState(main)).currentTime).toBeGreaterThan(currentTime);
  // Filming ends only now, so the frames include the moment when the loaded video takes over.
  expect((await stopFilming()).every(isGreen)).toBe(true);
});

test('a short background loop fades into a second copy instead of jumping, and is never dark', async ({
  app,
  page,
  media,
}) => {
  const background = await importMedia(
    page,
    await media.video('loop.mp4', { seconds: 3, width: 320, height: 180, color: '0xC00000' }),
  );
  await saveSongPreset(page, 'loop', { videoSrc: background });
  const [main] = await openOutputs(app, ['MAIN'], { fadeMs: 600 });
  await setService(page, lyricsIn('loop'));

  await page.keyboard.press('Space');
  await expect(shownLayer(main)).toHaveText(LINES[0]);
  const redAt = (picture: Awaited<ReturnType<typeof photograph>>) => picture.colorAt(0.02, 0.9)[0];
  // Filming must not start before the first fade-in is done, or its dark frames would count as a
  // gap in the loop.
  await expect.poll(async () => redAt(await photograph(main))).toBeGreaterThan(150);

  const stopFilming = await film(main);
  // No key is pressed here: the element is replaced because the clip nears its end. Each round
  // takes a new handle to the copy then shown and waits until that one is gone, which makes three
  // seams.
  for (let seam = 0; seam < 3; seam++) {
    const copy = await shownVideo(main).elementHandle();
    await expect.poll(() => copy?.evaluate((video) => video.isConnected), { timeout: 60_000 }).toBe(false);
  }
  const reds = (await stopFilming()).map(redAt);

  expect(await videoState(main)).toMatchObject({ paused: false });
  // Full red is 192. Two copies that were both half transparent over black would give 96 + 48 =
  // 144, so the limit of 150 catches such a dip.
  expect(Math.min(...reds.map(Number))).toBeGreaterThan(150);
});

test('the keys step through the service, and layers are cleared from all screens or from one', async ({
  app,
  page,
}) => {
  await saveSongPreset(page, 'red', { fill: '#C00000' });
  const [main, stream] = await openOutputs(app, ['MAIN', 'STREAM']);
  await setService(page, lyricsIn('red'));

  // String keys keep the order in which they are written, so this is a route and not a mere table:
  // each position depends on the key before it. It ends on the second line, from where PageDown
  // later reaches the third.
  const steps = { Space: 0, ArrowRight: 1, End: 2, ArrowUp: 1, Home: 0, ArrowDown: 1 } as const;
  for (const [key, position] of Object.entries(steps)) {
    await page.keyboard.press(key);
    await expect(shownLayer(main)).toHaveText(LINES[position]);
  }

  const wordsShown = () => Promise.all([main, stream].map(hasWords));
  await page.keyboard.press('F1');
  await expect.poll(wordsShown).toEqual([false, false]);
  await page.keyboard.press('F1');
  await expect.poll(wordsShown).toEqual([true, true]);

  await previewOf(page, 'STREAM').getByRole('button', { name: 'Livestream', exact: true }).click();
  await page.getByRole('menuitemcheckbox', { name: 'Text' }).click();
  await app.screenshot('live-layer-menu');
  // Zero means that no entry is wider than the menu, so nothing is cut off or has to be scrolled
  // sideways.
  expect(await page.getByRole('menu').evaluate((menu) => menu.scrollWidth - menu.clientWidth)).toBe(0);
  await page.keyboard.press('Escape');

  // The stream still holds the text of the new slide in its document, yet its photograph has no
  // words. Turning off the layer hides it on that screen alone and outlasts a change of slide.
  await page.keyboard.press('PageDown');
  await expect(shownLayer(stream)).toHaveText(LINES[2]);
  await expect.poll(wordsShown).toEqual([true, false]);
});

test('a destroyed window returns with the live slide, until its third loss turns it off', async ({
  app,
  page,
}) => {
  await saveSongPreset(page, 'red', { fill: '#C00000' });
  await openOutputs(app, ['MAIN']);
  await setService(page, lyricsIn('red'));
  await page.keyboard.press('Space');

  // Only losses within half a minute count together, which three returns can take on a busy machine.
  await page.evaluate((now) => Object.assign(Date, { now: () => now }), Date.now());

  // Each round asks for the window again, since the page of the last one is closed. It also waits
  // for the slide and for the end of the curtain, so that a window is lost only after it has fully
  // returned.
  for (let loss = 1; loss <= 3; loss++) {
    const main = await outputOf(app, 'MAIN');
    await expect(shownLayer(main)).toHaveText(LINES[0]);
    await expect(main.getByTestId('startup-curtain')).toHaveCount(0);
    await main.close();
  }

  await expect(page.getByText('Audience screen was turned off')).toBeVisible();
  expect(app.outputs()).toEqual([]);
});

test('a window that opens in the middle of a song shows no words until it has their font', async ({
  app,
  page,
}) => {
  await saveSongPreset(page, 'red', { fill: '#C00000' });
  const [lost] = await openOutputs(app, ['MAIN']);
  await setService(page, lyricsIn('red'));
  await page.keyboard.press('Space');
  await expect(shownLayer(lost)).toHaveText(LINES[0]);

  const fonts = Promise.withResolvers<void>();
  // Has to be in place before the window is closed, because its successor asks for the font as
  // soon as it opens.
  await page.context().route('**/montserrat-*.woff2', (route) => fonts.promise.then(() => route.continue()));
  await lost.close();

  const main = await outputOf(app, 'MAIN');
  // With the curtain gone, the empty text below shows that the words themselves are held back and
  // not merely covered.
  await expect(main.getByTestId('startup-curtain')).toHaveCount(0);
  expect(await shownLayer(main).textContent()).toBe('');

  fonts.resolve();
  await expect(shownLayer(main)).toHaveText(LINES[0]);
  expect(await main.evaluate(() => document.fonts.check('700 16px Montserrat'))).toBe(true);

  // A resize can make the window load its fonts again, under words that are already there.
  const whileLoading = await main.evaluate(
    async () => (await document.fonts.load('700 16px Montserrat'))[0]?.display,
  );
  expect(whileLoading).toBe('block');
});

test('an output that is closed by hand stays off, and one that a quit closed comes back', async ({
  app,
  page,
}) => {
  const [, stream] = await openOutputs(app, ['MAIN', 'STREAM']);
  // Closes the window through the desktop, as a user would. Closing its page, as the tests of lost
  // windows do, brings it back instead.
  await app.desktop.close(stream);
  await expect(previewOf(page, 'STREAM')).toHaveCount(0);

  await whenServiceLoaded(await app.relaunch());
  // Waits for the audience screen before counting, as an early count could find no window at all.
  await outputOf(app, 'MAIN');
  expect(app.outputs()).toHaveLength(1);
});

test('lines break in the preview where they break on the outputs', async ({ app, page }) => {
  const words =
    'Through many dangers, toils and snares I have already come, and grace will lead me home. '.repeat(3);
  await saveSongPreset(page, 'red', { fill: '#C00000' });
  const [main, stream] = await openOutputs(app, ['MAIN', 'STREAM']);
  await setService(page, [lyricSlide(words, 'red')]);
  await page.keyboard.press('Space');

  // Rebuilds the lines from the layout. Words whose first letters have the same rounded top share
  // a line: tops of 100, 100 and 148 give two lines, with two words and one. The map keeps the
  // order of insertion, so the lines come out from top to bottom. Only the first text node is
  // read, so the words must not be split over several.
  async function linesOn(screen: Page | Locator): Promise<string[]> {
    await expect(shownLayer(screen)).toHaveText(words);

    return shownLayer(screen).evaluate((layer) => {
      const text = document.createTreeWalker(layer, NodeFilter.SHOW_TEXT).nextNode();
      const lines = new Map<number, string>();

      for (const { 0: word, index } of text?.textContent?.matchAll(/\S+/g) ?? []) {
        const range = new Range();
        range.setStart(text ?? layer, index);
        // One letter is enough to place a word, and unlike the whole word its box cannot stretch
        // over two lines.
        range.setEnd(text ?? layer, index + 1);
        const top = Math.round(range.getBoundingClientRect().top);
        lines.set(top, `${lines.get(top) ?? ''} ${word}`);
      }
      return [...lines.values()];
    });
  }

  const onMain = await linesOn(main);
  // On a single line there would be no breaks to compare, and the checks below would prove
  // nothing.
  expect(onMain.length).toBeGreaterThan(1);
  expect(await linesOn(stream)).toEqual(onMain);
  // Compares the words of each line and not their positions, which differ in a preview of another
  // size.
  expect(await linesOn(previewOf(page, 'MAIN'))).toEqual(onMain);
  expect(await main.evaluate(() => document.fonts.check('700 16px Montserrat'))).toBe(true);
});

test('a video plays, is heard and is controlled with the stage monitor as the only screen', async ({
  app,
  page,
  media,
}) => {
  const file = await media.video('film.mp4', { seconds: 60, width: 320, height: 180, sound: true });
  const film = await importMedia(page, file);
  const [stage] = await openOutputs(app, ['CONFIDENCE']);
  await setService(page, lyricsIn('SONG'), [videoSlide(film)]);
  // Counts on the control page, not on the stage. The expected number is exactly one: none would
  // leave the film silent, and two would play the sound twice.
  const audibleVideos = () =>
    page
      .locator('video')
      .evaluateAll(
        (videos: HTMLVideoElement[]) => videos.filter(({ paused, muted }) => !paused && !muted).length,
      );

  await page.keyboard.press('End');
  await expect(stageElement(stage, 'media-duration')).toHaveText('1:00');
  await expect.poll(async () => (await videoState(stage)).currentTime).toBeGreaterThan(1);
  await expect.poll(audibleVideos).toBe(1);

  await page.getByRole('button', { name: 'Pause', exact: true }).click();
  await expect.poll(() => videoState(stage)).toMatchObject({ paused: true });
  await page.getByRole('button', { name: 'Play', exact: true }).click();
  await expect.poll(audibleVideos).toBe(1);

  await page.keyboard.press('PageUp');
  await expect.poll(audibleVideos).toBe(0);
});

test('a video keeps its place while the stage monitor alone outlasts a loose cable', async ({
  app,
  page,
  media,
}) => {
  const file = await media.video('film.mp4', { seconds: 240, width: 160, height: 90, sound: true });
  const film = await importMedia(page, file);
  const [, stage] = await openOutputs(app, ['MAIN', 'CONFIDENCE']);
  await setService(page, lyricsIn('SONG'), [videoSlide(film)]);

  const timeOn = async (screen: Page) => (await videoState(screen)).currentTime;
  // Takes the stage as the reference, because it is the window that stays open. The other screen
  // must get three seconds beyond it, so a film that started again near zero would be far behind.
  async function expectPlayingOn(screen: Page) {
    await expect.poll(() => timeOn(stage)).toBeGreaterThan(100);
    const before = await timeOn(stage);
    await expect.poll(() => timeOn(screen)).toBeGreaterThan(before + 3);
  }

  await page.keyboard.press('End');
  await expect(stageElement(stage, 'media-duration')).toHaveText('4:00');
  // The middle of 240 seconds is 120, so a time above 100 tells a kept place from a restart.
  await page.getByRole('slider', { name: 'Video position' }).click();
  await expect.poll(() => timeOn(stage)).toBeGreaterThan(100);

  await app.unplug(PROJECTOR);
  // The preview disappears with its output, which shows that the loss was noticed before the stage
  // is examined.
  await expect(previewOf(page, 'MAIN')).toHaveCount(0);
  await expectPlayingOn(stage);

  await app.plugIn(PROJECTOR);
  await expectPlayingOn(await outputOf(app, 'MAIN'));
});
