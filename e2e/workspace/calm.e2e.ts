/*
 * Checks that the frame-rate question stays away while a show is running and appears once the
 * projector has been off long enough. The page is crashed first, then its clock is faked, so the
 * minutes of waiting pass at once.
 */
import { LAPTOP, PROJECTOR } from '../harness/displays';
import { expect, test } from '../harness/test';
import { openOutputs, outputOf } from '../support/live';
import { addToLibrary, fastClip } from '../video/videoLibrary';

const MINUTE_MS = 60_000;

test.use({ setup: { displays: [LAPTOP, PROJECTOR] } });

test('a video’s question waits for the end of the show, also over a crash, and neither imports nor keys wait for it', async ({
  app,
  media,
}) => {
  await app.launch();
  await openOutputs(app, ['MAIN']);
  await app.page.keyboard.press('Home');
  await outputOf(app, 'MAIN');
  // The crash must come after this record is stored, or there would be no running show to
  // remember.
  await app.page.waitForFunction(() => sessionStorage.getItem('orvane-show')?.includes('shownAt'));

  const page = await app.crashPage();
  await outputOf(app, 'MAIN');
  await page.clock.install();
  const question = page.getByRole('dialog', { name: 'This video is 60 frames per second' });
  // Different lengths give the clips different content, so the second is not the same media as the
  // first.
  for (const [name, seconds] of [
    ['rain.mp4', 1],
    ['waves.mp4', 2],
  ] as const)
    await addToLibrary(app, await fastClip(media, name, { seconds }));
  await expect(page.getByText('Imported 1 file.')).toBeVisible();
  await expect(question).toBeHidden();
  await page.keyboard.press('Space');
  await page.waitForFunction(() => __unifiedStore().live.current);

  async function switchOff() {
    await app.unplug(PROJECTOR);
    await page.waitForFunction(() => __unifiedStore().outputs.registeredLocalOutputs.size === 0);
  }
  // The projector restarts, and is then switched off.
  await switchOff();
  await page.clock.fastForward(4 * MINUTE_MS);
  await app.plugIn(PROJECTOR);
  await outputOf(app, 'MAIN');
  // Eight minutes have passed since the first switch-off, yet the question stays hidden: the
  // projector's return after four must have ended that countdown.
  await page.clock.fastForward(4 * MINUTE_MS);
  await expect(question).toBeHidden();

  await switchOff();
  await page.clock.fastForward(5 * MINUTE_MS);
  await expect(question).toContainText('rain.mp4');
  await question.getByRole('button', { name: 'Keep 60' }).click();
  await expect(question).toContainText('waves.mp4');
});
