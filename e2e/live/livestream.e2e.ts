/*
 * Judges output windows by their pixels while keys and menus on the control page drive the
 * service. One test probes three points of the stream as a keying mixer would, with and without
 * words; the other compares a window before and after forced colours. Both wait for a known state
 * before they trust a picture.
 */
import type { Page } from '@playwright/test';
import { expect, test } from '../harness/test';
import { ALL_DISPLAYS, openOutputs, photograph, previewOf, shownLayer } from '../support/live';
import { lyricSlide, saveSongPreset, setService, skipSampleService } from '../support/liveService';

test.use({ setup: { displays: ALL_DISPLAYS } });
test.beforeEach(({ app }) => skipSampleService(app));

/** As a video mixer with a luma key sees it: whatever is darker than this lets the camera through. */
const KEY_CLIP = 0.2;

/**
 * White scores 1 and stays, while pure blue scores only 0.0722 and is keyed out despite its full
 * channel. A grey of 50 gives 0.196 and goes; one of 52 gives 0.204 and stays.
 */
async function isKeyedOut(stream: Page, x: number, y: number): Promise<boolean> {
  const [red = 0, green = 0, blue = 0] = (await photograph(stream)).colorAt(x, y);
  return (0.2126 * red + 0.7152 * green + 0.0722 * blue) / 255 < KEY_CLIP;
}

test('the band of a lower third survives the mixer with its words, and goes with them', async ({
  app,
  page,
}) => {
  const [main, stream] = await openOutputs(app, ['MAIN', 'STREAM']);
  const lines = ['Amazing grace', '', 'How sweet the sound'];
  await setService(
    page,
    lines.map((line) => lyricSlide(line, 'builtin-song')),
  );
  // Two points lie where the band belongs and the third above it, so [false, false, true] means a
  // band that leaves the middle to the camera.
  const hasCamera = () =>
    Promise.all([
      isKeyedOut(stream, 0.065, 0.8),
      isKeyedOut(stream, 0.5, 0.72),
      isKeyedOut(stream, 0.5, 0.5),
    ]);

  await page.keyboard.press('Space');
  await expect(shownLayer(stream)).toHaveText('Amazing grace');
  await expect.poll(hasCamera).toEqual([false, false, true]);
  await app.screenshot('livestream-band', stream);

  await page.keyboard.press('Space');
  await expect(shownLayer(main)).toHaveText('');
  await expect.poll(hasCamera).toEqual([true, true, true]);

  await page.keyboard.press('Space');
  // The band must be seen to return first. The empty slide already gave three times true, so the
  // last check could otherwise pass before the menu had any effect.
  await expect.poll(hasCamera).toEqual([false, false, true]);
  await previewOf(page, 'STREAM').getByRole('button', { name: 'Livestream', exact: true }).click();
  await page.getByRole('menuitemcheckbox', { name: 'Text' }).click();
  await expect.poll(hasCamera).toEqual([true, true, true]);
});

test("a contrast theme of the system leaves the design's colours alone", async ({ app, page }) => {
  await saveSongPreset(page, 'blue', { fill: '#0000C0' });
  const [main] = await openOutputs(app, ['MAIN']);
  await setService(page, [lyricSlide('Amazing grace', 'blue')]);
  await page.keyboard.press('Space');
  await expect(shownLayer(main)).toHaveText('Amazing grace');
  await expect.poll(async () => (await photograph(main)).brightestGreen).toBeGreaterThan(200);

  const before = await main.screenshot();
  for (const window of [page, main]) await window.emulateMedia({ forcedColors: 'active' });
  await expect.poll(() => main.evaluate(() => matchMedia('(forced-colors: active)').matches)).toBe(true);
  await app.screenshot('contrast-theme');
  // Compares the encoded pictures byte by byte, so the reference has to be taken before the forced
  // colours are switched on.
  expect(before.equals(await main.screenshot())).toBe(true);
});
