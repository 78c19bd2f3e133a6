/*
 * Tests the thumbnail pipeline from request to file: requests go in over the IPC channels or
 * straight to the service, the test plays the oven's page, and the assertions read the thumbnails
 * folder. Where a picture is to be drawn, a test starts the request without awaiting it, takes
 * what reached the oven with `nextRequest`, and replies as the page would. Awaiting the request
 * first would hang, because nothing would have answered it. Each test builds its own program, so
 * no folder or database row carries over.
 */
import { readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { createThumbnailProtocolHandler } from '@backend/protocols/thumbnailProtocol';
import { tempFolder } from '@backend/testing/tempFolder';
import { webResponseOf } from '@shell/common/webResponse';
import sharp from 'sharp';
import { expect, test, vi } from 'vitest';
import { cleanSuggestedName } from './saveImage';
import { generateWithVersion } from './stagePicture';
import { ovenProgram } from './testing/ovenProgram';

const DESIGN = { nodes: [] };
const BACKGROUND = { variant: 'bg2-lyrics', reuseExisting: true };

/**
 * The id `hymn-1` begins with `hymn` on purpose: a clean-up that matched by prefix alone would
 * take the other preset's files too.
 */
async function openFolder(...names: string[]) {
  const program = await ovenProgram({ hymn: { name: 'Hymn' }, 'hymn-1': { name: 'Another' } });
  const { library, mainWindow, nextRequest } = program;
  const folder = library.files.thumbnailsDir;
  // These are no real pictures. `hymn.jpg` just holds its own name thirty times, 240 bytes, so
  // tests can look at names and types but not decode them.
  for (const name of names) writeFileSync(join(folder, name), name.repeat(30));

  // The `undefined` stands in the place of the content, which comes before the options.
  const ask = (options?: object) =>
    mainWindow.invoke('preset:thumbnail:capture', 'hymn', DESIGN, undefined, options);
  const draw = async () => (await nextRequest()).reply('oven:render-ready');
  // The request settles only after the page's reply, so both run together and the first result is
  // the answer. Use it only where the oven is really needed, or `draw` waits for a request that
  // never comes.
  const capture = async (options?: object) => (await Promise.all([ask(options), draw()]))[0];

  function saveAgain(): void {
    // The next reading of the clock is a minute ahead, so that this save cannot share a
    // millisecond with the last one and is newer than any file just written.
    vi.spyOn(Date, 'now').mockReturnValueOnce(Date.now() + 60_000);
    library.rows.upsertMetadata('hymn', { name: 'Edited' });
    vi.restoreAllMocks();
  }

  return { ...program, ask, draw, capture, saveAgain, files: () => readdirSync(folder).sort() };
}

test("only a picture that follows an edit discards the variants, and only that preset's", async () => {
  const { capture, files } = await openFolder('hymn.bg2-lyrics.jpg', 'hymn.clip1.mp4', 'hymn-1.clip1.mp4');

  // Neither capture says that the content changed, so the background and the clip survive a
  // redrawn main picture.
  await Promise.all([capture(), capture()]);
  expect(files()).toEqual(['hymn-1.clip1.mp4', 'hymn.bg2-lyrics.jpg', 'hymn.clip1.mp4', 'hymn.jpg']);

  await capture({ contentChanged: true });
  expect(files()).toEqual(['hymn-1.clip1.mp4', 'hymn.jpg']);
});

test('a background is reused without an oven until its preset is saved again', async () => {
  const { ask, capture, ovenWindows, saveAgain, library } = await openFolder();
  // The preset was saved a moment ago in `openFolder`. The pause makes the background's file time
  // later than that save, so that it counts as fresh.
  await new Promise((resolve) => setTimeout(resolve, 20));
  writeFileSync(join(library.files.thumbnailsDir, 'hymn.bg2-lyrics.jpg'), Buffer.alloc(200));

  // Nobody replies for the oven here, so this can only be answered from the file on disk.
  expect(await ask(BACKGROUND)).toMatchObject({
    url: expect.stringMatching(/^thumbnail:\/\/hymn\?variant=bg2-lyrics/),
  });
  expect(ovenWindows).toHaveLength(0);

  saveAgain();
  await capture(BACKGROUND);
  expect(ovenWindows).toHaveLength(1);
});

test('a design is copied at the size of its picture, unless it has a texture', async () => {
  const { capture, draw, mainWindow, ovenWindows } = await openFolder();
  const grainy = { nodes: [{ type: 'shape', texture: { type: 'grain' } }] };

  await capture();
  // `capture` is tied to the plain design, so the textured one is sent by hand.
  await Promise.all([mainWindow.invoke('preset:thumbnail:capture', 'hymn', grainy), draw()]);
  // The plain design is copied at 640 / 1920 = 1/3, the textured one at full size.
  expect(ovenWindows[0]?.webContents.capturePage.mock.calls.map(([, scale]) => scale)).toEqual([1 / 3, 1]);
});

test('what was drawn from an older save is dropped', async () => {
  const { ask, draw, nextRequest, saveAgain, files } = await openFolder();

  const overtaken = ask();
  // Once the request has reached the oven, the service has noted the save time it started from.
  // Saving any earlier would make the capture a fresh one.
  const { reply } = await nextRequest();
  saveAgain();
  reply('oven:render-ready');
  expect(await overtaken).toMatchObject({ error: 'stale capture' });
  expect(files()).toEqual([]);

  // Both start before any edit is counted. The main picture lands first and raises the count from
  // nothing to 1, so the background, drawn from the earlier state, is refused although the
  // preset's save time never moved.
  const answers = Promise.all([ask({ contentChanged: true }), ask(BACKGROUND)]);
  await draw();
  await draw();
  expect(await answers).toMatchObject([{ success: true }, { error: 'stale variant capture' }]);
  expect(files()).toEqual(['hymn.jpg']);
});

test("clean-ups take old backgrounds and numbered pictures, but never another preset's picture", async () => {
  const { thumbnails, library, png, files } = await openFolder(
    ...['hymn.bg-lyrics.jpg', 'hymn.bg2-lyrics.jpg', 'hymn.jpg', 'hymn_v3.png', 'hymn-2.png', 'hymn-1.png'],
  );

  // Between them the two calls remove `hymn.bg-lyrics.jpg`, `hymn.jpg`, `hymn_v3.png` and
  // `hymn-2.png`. `hymn-1.png` looks like a numbered picture of `hymn`, but stays because a preset
  // with that id exists.
  await thumbnails.initialize();
  await generateWithVersion(library.files, 'hymn', `data:image/png;base64,${png.toString('base64')}`);
  expect(files()).toEqual(['hymn-1.png', 'hymn.bg2-lyrics.jpg', 'hymn.png']);

  // A supplied picture keeps its 800 by 600 and its transparency, unlike a capture, which is
  // fitted to 640 by 360 as a JPEG.
  const picture = await sharp(join(library.files.thumbnailsDir, 'hymn.png')).metadata();
  expect(picture).toMatchObject({ width: 800, height: 600, hasAlpha: true });
});

test('content that changes elsewhere discards the variants, the one that is being drawn too', async () => {
  const { thumbnails, ask, nextRequest, files } = await openFolder('hymn.jpg', 'hymn.clip1.mp4');
  const background = ask(BACKGROUND);
  const { reply } = await nextRequest();

  // The answer is 1 because only the clip is a variant on disk: `hymn.jpg` is the main picture,
  // and the background is still being drawn.
  expect(await thumbnails.invalidateContentVariants('hymn')).toBe(1);
  reply('oven:render-ready');
  expect(await background).toMatchObject({ error: 'stale variant capture' });
  expect(files()).toEqual(['hymn.jpg']);
});

test('the clip channels answer an id that is none without failing', async () => {
  const { mainWindow } = await openFolder();

  // A valid id without a clip is no error. `a.b` is one, since a dot separates the id from the
  // variant in file names.
  expect(await mainWindow.invoke('preset:clip:url', 'hymn')).toEqual({ url: null });
  expect(await mainWindow.invoke('preset:clip:url', 'a.b')).toEqual({
    url: null,
    error: 'Missing or invalid presetId',
  });
  expect(await mainWindow.invoke('preset:clip:cancel', 7)).toBe(false);
  expect(await mainWindow.invoke('preset:clip:deleteFile', 7)).toBe(false);
});

test('the scheme serves only well-formed names, and forgets a picture that is gone', async () => {
  const { library } = await openFolder('Hymn_A.png', 'Hymn_A.jpg');
  const serve = async (address: string) =>
    webResponseOf(await createThumbnailProtocolHandler(library)(new Request(`thumbnail://${address}`)));
  // The row names a file that was never written, as if the picture had been deleted behind the
  // program's back.
  library.rows.setThumbnailPath('hymn', 'hymn.jpg');

  // With both a PNG and a JPEG on disk, the JPEG is served.
  expect((await serve('Hymn_A?v=0&t=5')).headers.get('content-type')).toBe('image/jpeg');
  // An empty variant is refused too, rather than read as a request for the main picture.
  for (const address of ['..', 'a.b', 'hymn?variant=', 'hymn?variant=../x']) {
    expect((await serve(address)).status).toBe(400);
  }

  expect((await serve('hymn')).status).toBe(404);
  // The row may be cleared after the 404 has been sent, hence the wait.
  await vi.waitUntil(() => !library.rows.getMetadata('hymn')?.thumbnailPath);
});

// Each row gives a channel, its arguments and a part of the expected message. A width of 640 needs
// a height of 360, so 362 fails on shape, while 16 by 9 passes it and lets those rows fail on what
// they are about.
test.each([
  ['preset:thumbnail:capture', ['../x', DESIGN], 'Missing or invalid presetId'],
  ['preset:thumbnail:capture', ['hymn', DESIGN, { verse: 3 }], 'content must be'],
  ['preset:thumbnail:capture', ['hymn', DESIGN, {}, { variant: 'BG' }], 'variant must match'],
  [
    'thumbnail:capture-buffer',
    [{ presetData: DESIGN, width: 640, height: 362 }],
    'must match the canvas shape',
  ],
  ['thumbnail:capture-buffer', [null], 'Missing payload'],
  [
    'thumbnail:capture-buffer',
    [{ presetData: DESIGN, width: 16, height: 9, format: 'png', quality: 80 }],
    'jpeg only',
  ],
  ['thumbnail:capture-buffer', [{ presetData: DESIGN, width: 4097, height: 360 }], 'width must be'],
  [
    'thumbnail:capture-buffer',
    [{ presetData: { canvasSize: null }, width: 16, height: 9 }],
    'canvasSize must be',
  ],
  [
    'thumbnail:save-image',
    [{ mimeType: 'image/jpeg', bytes: new Uint8Array(9) }],
    'not a picture of the given type',
  ],
])('%s refuses a bad request without an oven (%#)', async (channel, args, error) => {
  const { mainWindow, ovenWindows, shell } = await ovenProgram();
  shell.app.getPath.mockReturnValue('/downloads');

  expect(await mainWindow.invoke(channel, ...args)).toMatchObject({ error: expect.stringContaining(error) });
  expect(ovenWindows).toEqual([]);
});

test('a saved picture gets its extension, and replaces no file that the dialog has not asked about', async () => {
  const { mainWindow, shell, png } = await ovenProgram();
  const folder = tempFolder();
  const save = () => mainWindow.invoke('thumbnail:save-image', { bytes: png, mimeType: 'image/png' });
  const chosen = { canceled: false, filePath: join(folder, 'poster') };
  shell.app.getPath.mockReturnValue(folder);

  shell.dialogs.showSaveDialog.mockResolvedValueOnce(chosen);
  expect(await save()).toMatchObject({ saved: true, filePath: join(folder, 'poster.png') });

  // The dialog is answered with `poster`, but the file written would be `poster.png`, which now
  // exists and which the user was never asked about. That calls for a second dialog, and
  // cancelling it must leave the file alone.
  writeFileSync(join(folder, 'poster.png'), 'precious');
  shell.dialogs.showSaveDialog
    .mockResolvedValueOnce(chosen)
    .mockResolvedValueOnce({ canceled: true, filePath: '' });
  expect(await save()).toMatchObject({ success: true, saved: false });
  expect(readFileSync(join(folder, 'poster.png'), 'utf8')).toBe('precious');

  // Folders and the picture extension go, forbidden characters become spaces, leading spaces and
  // dots are trimmed, and an empty name falls back to `Picture`.
  const names = ['../Sunday:Post?.PNG', '   ...hidden', '', 'C:\\a\\b'].map(cleanSuggestedName);
  expect(names).toEqual(['Sunday Post', 'hidden', 'Picture', 'b']);
});
