import { existsSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import sharp from 'sharp';
import type { App } from './harness/App';
import { expect, test } from './harness/test';
import { waitFor } from './harness/waitFor';
import { importMedia, skipSampleService } from './support/liveService';
import { captureStill, designOver, ovenWindows } from './support/thumbnails';

test.beforeEach(({ app }) => skipSampleService(app));

const fileOf = (app: App, name: string) => join(app.dataFolder, 'presets', 'thumbnails', name);

/** A picture's size, the colour of its top-left corner, and whether white words are written on it. */
async function describePicture(picture: string | Uint8Array) {
  const bytes = typeof picture === 'string' ? readFileSync(picture) : picture;
  const { data, info } = await sharp(bytes).removeAlpha().raw().toBuffer({ resolveWithObject: true });
  const channels = ['red', 'green', 'blue'].filter((_, channel) => (data[channel] ?? 0) > 100);

  return {
    size: `${info.width}x${info.height}`,
    color: channels.join('+') || 'black',
    hasWords: data.some((_, at) => at % 3 === 0 && Math.min(...data.subarray(at, at + 3)) > 220),
  };
}

test('a killed oven and a missing background each fail one capture, and the next one works', async ({
  app,
  page,
  media,
}) => {
  expect(ovenWindows(app)).toEqual([]);
  const overPhoto = designOver({
    src: await importMedia(page, await media.picture('blue.jpg', { color: 'blue' })),
  });
  await captureStill(page, 'warm-up', designOver({ fill: '#FF0000' }));

  // The picture never arrives, which holds the capture open until the page is killed.
  const oven = await waitFor('the oven', () => ovenWindows(app)[0]);
  const session = await app.desktop.context.newCDPSession(oven);
  await oven.route('**/media-library/**', () => void session.send('Page.crash').catch(() => {}));
  expect(await captureStill(page, 'killed', overPhoto)).toMatchObject({
    error: 'Oven renderer process gone',
  });

  const missing = designOver({ src: `media-library/${'0'.repeat(32)}/original.jpg` });
  expect(await captureStill(page, 'missing', missing)).toMatchObject({
    error: expect.stringContaining('refusing'),
  });
  expect(['killed.jpg', 'missing.jpg'].filter((name) => existsSync(fileOf(app, name)))).toEqual([]);

  expect(await captureStill(page, 'next', overPhoto)).toMatchObject({ success: true });
  expect(await describePicture(fileOf(app, 'next.jpg'))).toEqual({
    size: '640x360',
    color: 'blue',
    hasWords: true,
  });
});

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
      return btoa(Array.from(answer.bytes, (byte) => String.fromCharCode(byte)).join(''));
    },
    { presetData, ...size },
  );

  const picture = Buffer.from(base64, 'base64');
  expect(await describePicture(picture)).toEqual({ size: '1080x1350', color: 'red', hasWords: true });
  const farCorner = await sharp(picture).rotate(180).toBuffer();
  expect(await describePicture(farCorner)).toMatchObject({ color: 'red' });

  await captureStill(page, 'wide', designOver({ fill: '#0000FF' }));
  const wide = await sharp(fileOf(app, 'wide.jpg')).rotate(180).toBuffer();
  expect(await describePicture(wide)).toEqual({ size: '640x360', color: 'blue', hasWords: true });
});
