/*
 * Checks the pictures and clips made for presets, from the save of a preset to the card that shows
 * them. Captures are judged by their pixels: plain red and blue backgrounds with white words make
 * a wrong layer, size or frame show up as another colour. Files in the thumbnails folder are
 * compared with what the cards display, also after a restart, after a failed capture and while a
 * screen is open.
 */
import { execFileSync } from 'node:child_process';
import { existsSync, readFileSync, rmSync, statSync } from 'node:fs';
import { join } from 'node:path';
import type { PresetDocument } from '@shared/presets/document';
import sharp from 'sharp';
import type { App } from './harness/App';
import { PROJECTOR } from './harness/displays';
import { expect, test } from './harness/test';
import { fillLibrary, libraryCard, openTab, songOf } from './support/browser';
import {
  canvasNode,
  closePresetManager,
  editLook,
  openPresetManager,
  presetCard,
  saveAndClose,
} from './support/editor';
import { whenServiceLoaded } from './support/live';
import { importMedia, saveSongPreset, skipSampleService } from './support/liveService';
import { connectScreen } from './support/screens';
import { captureStill, designOver, openOven } from './support/thumbnails';

test.beforeEach(({ app }) => skipSampleService(app));

const fileOf = (app: App, name: string) => join(app.dataFolder, 'presets', 'thumbnails', name);

/** A picture's size, the colour of its top-left corner, and whether white words are written on it. */
async function describePicture(picture: string | Uint8Array) {
  const bytes = typeof picture === 'string' ? readFileSync(picture) : picture;
  // Without alpha each pixel takes exactly three bytes, which the index arithmetic below relies
  // on.
  const { data, info } = await sharp(bytes).removeAlpha().raw().toBuffer({ resolveWithObject: true });
  // Only the first pixel is read. The threshold leaves room for JPEG's small shifts: 254, 0, 0
  // gives "red", and a pixel with no channel above 100 ends up as "black".
  const channels = ['red', 'green', 'blue'].filter((_, channel) => (data[channel] ?? 0) > 100);

  // A pixel counts as part of a word when its weakest channel is above 220. Pure red has a weakest
  // channel of 0, so neither a red nor a blue background is taken for words.
  return {
    size: `${info.width}x${info.height}`,
    color: channels.join('+') || 'black',
    hasWords: data.some((_, at) => at % 3 === 0 && Math.min(...data.subarray(at, at + 3)) > 220),
  };
}

test("a save changes the preset's picture and its card, and a deleted picture is retaken", async ({
  app,
  page,
}) => {
  // The blue cover lies over the top-left corner, above the background and below the words at 200.
  // Of a 640x360 picture it takes 384x90, so the corner is blue with it and red without it.
  const cover = {
    id: 'cover',
    type: 'shape',
    fill: '#0000FF',
    x: 0,
    y: 0,
    width: 0.6,
    height: 0.25,
    zIndex: 100,
  } as const;
  // The design's own background is dropped, which leaves the preset's red canvas to show behind
  // the words.
  const nodes = [
    cover,
    ...designOver({})
      .nodes.slice(1)
      .map((words) => ({ ...words, role: 'song-lyrics' as const })),
  ];
  const preset: PresetDocument = {
    ...{ id: 'advent', name: 'Advent', category: 'song', canvasBackground: '#FF0000' },
    ...{ nodes, layouts: { lyrics: { mainNodes: nodes } } },
  };
  await page.evaluate((document) => window.appAPI.presets.save(document), preset);
  await page.reload();

  // Goes by app.page and not by the page of the fixture, because the app is launched anew halfway
  // through the test.
  async function colorOnCard(): Promise<string> {
    // The pointer is moved away first, so that a hovered card doesn't change what is photographed.
    await app.page.mouse.move(0, 0);
    const picture = presetCard(app.page, 'Advent').locator('img');
    // An answer in words keeps the poll going, where a screenshot would wait for the missing
    // picture.
    if ((await picture.count()) === 0) return 'no picture yet';

    const shown = await picture.screenshot();
    // A small patch near the top edge falls within the cover, which reaches a quarter of the way
    // down.
    const nearTheTop = await sharp(shown).extract({ left: 20, top: 3, width: 2, height: 2 }).toBuffer();
    return (await describePicture(nearTheTop)).color;
  }

  await openPresetManager(page);
  await expect.poll(colorOnCard, { timeout: 30_000 }).toBe('blue');

  await editLook(page, 'Advent');
  // With the cover gone the red canvas reaches the corner, so a red card proves that the picture
  // was taken again after the save.
  await canvasNode(page, 'Rectangle').click();
  await page.keyboard.press('Delete');
  await saveAndClose(page);
  await expect.poll(colorOnCard, { timeout: 30_000 }).toBe('red');
  const picture = fileOf(app, 'advent.jpg');
  expect(await describePicture(picture)).toEqual({ size: '640x360', color: 'red', hasWords: true });
  await app.screenshot('thumbnails-manager');

  await app.quit();
  // The picture is removed while the app is shut, so the file found at the end can only come from
  // the new run.
  rmSync(picture);
  await openPresetManager(await app.launch());
  await expect.poll(colorOnCard, { timeout: 30_000 }).toBe('red');
  expect(existsSync(picture)).toBe(true);
});

// One failure is a crash of the oven's page, the other a picture that isn't there. Each must be
// answered with an error of its own and must leave the oven able to work.
test('a killed oven and a missing background each fail one capture, and the next one works', async ({
  app,
  page,
  media,
}) => {
  const overPhoto = designOver({
    src: await importMedia(page, await media.picture('blue.jpg', { color: 'blue' })),
  });
  const oven = await openOven(app);
  await expect(oven.locator('[data-oven-empty]')).toBeAttached();

  // The picture never arrives, which holds the capture open until the page is killed.
  const session = await oven.context().newCDPSession(oven);
  // The crash also cuts off the session that asked for it, so the error from that call is expected
  // and dropped.
  await oven.route('**/media-library/**', () => void session.send('Page.crash').catch(() => {}));
  // Both captures are asked for at once, so the second is already waiting when the first one's
  // page dies. Promise.all keeps the answers in the order of the ids.
  const killedAndQueued = await Promise.all(
    ['killed', 'queued'].map((id) => captureStill(page, id, overPhoto)),
  );
  expect(killedAndQueued).toMatchObject([{ error: 'Oven renderer process gone' }, { success: true }]);

  const lostPicture = `media-library/${'0'.repeat(32)}/original.jpg`;
  expect(await captureStill(page, 'missing', designOver({ src: lostPicture }))).toMatchObject({
    error: expect.stringContaining('refusing'),
  });
  // A failed capture leaves no file behind, not even a partial one.
  expect(['killed.jpg', 'missing.jpg'].filter((name) => existsSync(fileOf(app, name)))).toEqual([]);

  expect(await captureStill(page, 'next', overPhoto)).toMatchObject({ success: true });
  expect(await describePicture(fileOf(app, 'next.jpg'))).toEqual({
    size: '640x360',
    color: 'blue',
    hasWords: true,
  });

  // The same missing picture is now met through a saved preset, whose card has to say so in place
  // of an endless wait.
  await saveSongPreset(page, 'lost', { type: 'image', src: lostPicture });
  await openPresetManager(page);
  await expect(presetCard(page, 'lost')).toContainText('No preview', { timeout: 30_000 });
});

// A capture of 4:5 is followed by an ordinary one, which would come out with the wrong size or an
// unfilled edge if the tall size stayed behind.
test('a tall document is captured at its own size, and the oven then goes back to 16:9', async ({
  app,
  page,
}) => {
  const size = { width: 1080, height: 1350 };
  const presetData = { ...designOver({ fill: '#FF0000' }), canvasSize: size };

  const base64 = await page.evaluate(
    async (request) => {
      const answer = await window.appAPI.captureThumbnailBuffer({ ...request, format: 'png' });
      if (!answer.success) throw new Error(answer.error);
      // The bytes leave the page as text. btoa takes one character per byte, and the buffer below
      // turns the text back.
      return btoa(Array.from(answer.bytes, (byte) => String.fromCharCode(byte)).join(''));
    },
    { presetData, ...size },
  );

  const picture = Buffer.from(base64, 'base64');
  expect(await describePicture(picture)).toEqual({ size: '1080x1350', color: 'red', hasWords: true });
  // Half a turn brings the bottom-right corner to the top left, where describePicture reads the
  // colour. Red there shows that the background fills the whole height.
  const farCorner = await sharp(picture).rotate(180).toBuffer();
  expect(await describePicture(farCorner)).toMatchObject({ color: 'red' });

  await captureStill(page, 'wide', designOver({ fill: '#0000FF' }));
  const wide = await sharp(fileOf(app, 'wide.jpg')).rotate(180).toBuffer();
  expect(await describePicture(wide)).toEqual({ size: '640x360', color: 'blue', hasWords: true });
});

// Two songs share one preset, so both cards should show the same baked background, with the words
// left out of the picture.
test("the Songs tab's text-free background is made once, and reused after a restart", async ({
  app,
  page,
}) => {
  await saveSongPreset(page, 'red', { fill: '#FF0000' });
  await fillLibrary(page, [songOf('Abide With Me', 'Abide with me'), songOf('Rock of Ages', 'Rock of ages')]);
  const background = fileOf(app, 'red.bg2-lyrics.jpg');

  async function expectBakedCards(): Promise<void> {
    await openTab(app.page, 'Songs');
    for (const title of ['Abide With Me', 'Rock of Ages']) {
      const picture = libraryCard(app.page, title).locator('img[src*="red?variant=bg2-lyrics"]');
      // A picture that failed to load has a natural width of 0, so 640 proves that the card really
      // received the baked file.
      await expect(picture).toHaveJSProperty('naturalWidth', 640, { timeout: 30_000 });
    }
  }

  await expectBakedCards();
  expect(await describePicture(background)).toEqual({ size: '640x360', color: 'red', hasWords: false });
  const { mtimeMs } = statSync(background);
  await app.screenshot('thumbnails-songs');

  await app.relaunch();
  await expectBakedCards();
  // An unchanged modification time shows that the restart served the old file and didn't write it
  // again.
  expect(statSync(background).mtimeMs).toBe(mtimeMs);
});

// Recording has to give way to an open screen and be taken up again once the screen is unplugged.
// The test holds a recording open at a known point to make that order certain.
test('a preset with a video gets a clip of words over motion, but not while a screen is open', async ({
  app,
  page,
  media,
}) => {
  // The video is red for its first second and blue for its second one, so a frame from each half
  // tells whether the clip really moves.
  const redThenBlue = await media.ffmpeg('sky.mp4', [
    ...['-f', 'lavfi', '-i', 'color=red:size=640x360:rate=30:duration=2'],
    ...[
      '-vf',
      "drawbox=color=blue:thickness=fill:enable='gte(t,1)'",
      '-c:v',
      'libx264',
      '-pix_fmt',
      'yuv420p',
    ],
  ]);
  await saveSongPreset(page, 'sky', { videoSrc: await importMedia(page, redThenBlue) });
  const clip = fileOf(app, 'sky.clip1.mp4');

  await page.reload();
  await whenServiceLoaded(page);

  // The recorder's code is held back, which keeps the recording open until the screen is.
  const recorder = Promise.withResolvers<() => Promise<void>>();
  const oven = await openOven(app);
  // The promise does two jobs: it settles when the oven asks for the recorder, and its value is
  // the function that lets this request through.
  await oven.route('**/recordPresetClip*', (route) => recorder.resolve(() => route.continue()));
  await openPresetManager(page);
  const releaseRecorder = await recorder.promise;
  const clipStage = oven.locator('[data-oven-request-id] video');

  // The video on the stage shows that a recording is under way before the screen is connected.
  await expect(clipStage).toHaveCount(1);
  await closePresetManager(page);
  await connectScreen(app, PROJECTOR);
  // The stage must be cleared while the recorder is still held back, so it is the screen that
  // ended the recording and not its own completion.
  await expect(clipStage).toHaveCount(0);
  await releaseRecorder();
  expect(existsSync(clip)).toBe(false);

  await app.unplug(PROJECTOR);
  await expect.poll(() => existsSync(clip), { timeout: 30_000 }).toBe(true);

  // Asks for the codec, width, height and number of frames, which ffprobe prints as one line
  // separated by commas.
  const fields = ['-show_entries', 'stream=codec_name,width,height,nb_frames', '-of', 'csv=p=0'];
  expect(execFileSync('ffprobe', ['-v', 'error', ...fields, clip], { encoding: 'utf8' }).trim()).toBe(
    'h264,640,360,48',
  );

  // Writes a single frame to standard output, so it goes to describePicture as bytes without a
  // file in between.
  const frameAt = (seconds: string) =>
    execFileSync('ffmpeg', ['-v', 'error', '-ss', seconds, '-i', clip, '-frames:v', '1', '-f', 'apng', '-']);
  expect(await describePicture(frameAt('0.5'))).toMatchObject({ color: 'red', hasWords: true });
  expect(await describePicture(frameAt('1.5'))).toMatchObject({ color: 'blue', hasWords: true });

  await openPresetManager(page);
  // The card plays its clip under the pointer. A video width of 640 shows that the clip was
  // loaded, not just its element added.
  await presetCard(page, 'sky').hover();
  await expect(presetCard(page, 'sky').locator('video')).toHaveJSProperty('videoWidth', 640);
});
