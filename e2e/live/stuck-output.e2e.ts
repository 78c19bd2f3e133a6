/*
 * Freezes the STREAM window and checks that MAIN still follows the operator's presses, and that
 * the operator's page reports the freeze and the recovery. `presses` holds the number of the line
 * MAIN should show.
 */
import { expect, test } from '../harness/test';
import { ALL_DISPLAYS, openOutputs, shownLayer } from '../support/live';
import { lyricSlide, saveSongPreset, setService, skipSampleService } from '../support/liveService';

test.use({ setup: { displays: ALL_DISPLAYS } });
test.beforeEach(({ app }) => skipSampleService(app));

test('a stuck livestream costs the other screens one short wait, whatever the operator presses', async ({
  app,
  page,
}) => {
  await saveSongPreset(page, 'red', { fill: '#C00000' });
  const [main, stream] = await openOutputs(app, ['MAIN', 'STREAM'], { fadeMs: 300 });
  const words = Array.from({ length: 30 }, (_, index) => `Line ${index + 1}`);
  await setService(
    page,
    words.map((line) => lyricSlide(line, 'red')),
  );
  await page.keyboard.press('Space');
  await expect(shownLayer(main)).toHaveText('Line 1');

  // Callbacks are dropped from here on, so frames stop while the page stays loaded. The handle
  // keeps the restoring function inside that window.
  const resume = await stream.evaluateHandle(() => {
    const working = window.requestAnimationFrame;
    window.requestAnimationFrame = () => 0;
    return () => Object.assign(window, { requestAnimationFrame: working });
  });

  // An operator who sees nothing happen goes on pressing.
  const stuck = page.getByText('Livestream is not responding');
  let presses = 1;
  while (!(await stuck.isVisible()) && presses < 20) {
    await page.keyboard.press('Space');
    presses += 1;
    await page.waitForTimeout(1000);
  }
  await expect(shownLayer(main)).toHaveText(`Line ${presses}`);
  await app.screenshot('live-stuck-output');

  for (const key of ['Space', 'PageDown', 'ArrowRight']) {
    await page.keyboard.press(key);
    presses += 1;
    await expect(shownLayer(main)).toHaveText(`Line ${presses}`);
  }
  await expect(stuck).toBeVisible();

  await resume.evaluate((restore) => void restore());
  await page.keyboard.press('Space');
  await expect(page.getByText('Livestream is back')).toBeVisible();
  await page.keyboard.press('Space');
  // Two presses since the last count: one before the recovery notice and one after it.
  await expect(shownLayer(stream)).toHaveText(`Line ${presses + 2}`);
});
