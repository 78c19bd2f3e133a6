/*
 * Ends the program by closing its window, by SIGTERM and by a kill, and checks that the work
 * survives. The session lock tells the endings apart: an orderly quit removes it, a kill leaves it
 * behind. Launching again then shows what had been saved.
 */
import type { App } from '../harness/App';
import { LAPTOP, PROJECTOR } from '../harness/displays';
import { expect, test } from '../harness/test';
import { openOutputs } from '../support/live';
import { addVerse, savedItemCount, serviceTitles } from '../support/workspace';
import { hasSessionLock, logged } from './bootLog';

test.use({ setup: { displays: [LAPTOP, PROJECTOR] } });

const terminate = (app: App) => process.kill(app.pid, 'SIGTERM');

test('asks before ending a presentation, stays on Cancel, and keeps the last edit on Quit', async ({
  app,
  page,
}) => {
  const [output] = await openOutputs(app, ['MAIN']);

  // Both ways of quitting must ask. Cancel leaves the page, the output and the lock as they were,
  // so the second round starts like the first.
  for (const askToQuit of [() => app.desktop.close(page), () => terminate(app)]) {
    await askToQuit();
    await expect(
      (await app.desktop.dialog()).getByText('End the presentation and quit Orvane?'),
    ).toBeVisible();
    await app.desktop.answer('Cancel');
    expect([page.isClosed(), output.isClosed(), hasSessionLock(app)]).toEqual([false, false, true]);
  }

  await app.desktop.close(page);
  await app.desktop.dialog();
  // Edited while the question is open and answered straight after, so that the quit itself has to
  // save the verse.
  await addVerse(page, 'John 3:16');
  await app.desktop.answer('Quit');
  await app.ended();

  expect(hasSessionLock(app)).toBe(false);
  expect(await serviceTitles(await app.launch())).toContain('John 3:16');
});

test('keeps the last edit on SIGTERM', async ({ app, page }) => {
  await addVerse(page, 'John 3:16');
  terminate(app);
  await app.ended();

  expect(hasSessionLock(app)).toBe(false);
  expect(await serviceTitles(await app.launch())).toContain('John 3:16');
});

test('brings the work back after a kill', async ({ app, page }) => {
  await addVerse(page, 'John 3:16');
  const titles = await serviceTitles(page);
  // A kill gives no chance to save, so the items must have been stored before it.
  await expect.poll(() => savedItemCount(app)).toBe(titles.length);
  await app.kill();
  expect(hasSessionLock(app)).toBe(true);

  await app.launch();

  await expect(app.page.getByText('Your work was restored')).toBeVisible();
  expect(await serviceTitles(app.page)).toEqual(titles);
});

test('gives up on a page that never saves, and comes back if opened again meanwhile', async ({
  app,
  page,
}) => {
  await page.evaluate(() => {
    window.appAPI.onFlushBeforeQuit(() => {
      // Never returns, which blocks the page's thread and keeps it from reporting that it has
      // saved.
      for (;;);
    });
  });
  await addVerse(page, 'John 3:16');

  terminate(app);
  // Comes while the first instance is still waiting for the page, and has to lead to a new window
  // once that one has ended.
  await app.launchAgain();
  const reopened = await app.restarted();
  await expect(reopened.getByText('Your work was restored')).toBeHidden();

  await logged(app, 'Renderer flush timeout after 5s');
});
