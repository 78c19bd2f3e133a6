/*
 * Kills the page or throws in the main process, then checks what the operator gets back. A killed
 * page is brought back by the running program, up to a limit, while a fault in the main process
 * leads to a relaunch unless a screen is live or a relaunch has just taken place. The tests judge
 * this by the notices on the page, the service's titles and the lines in the log.
 */
import type { Page } from '@playwright/test';
import { LAPTOP, PROJECTOR } from '../harness/displays';
import { expect, test } from '../harness/test';
import { openOutputs, outputOf, shownLayer } from '../support/live';
import { lyricSlide, saveSongPreset, setService } from '../support/liveService';
import { addVerse, serviceTitles } from '../support/workspace';
import { hasSessionLock, linesWith, logged } from './bootLog';

test.use({ setup: { displays: [LAPTOP, PROJECTOR] } });

/**
 * Gives false when the request fails and undefined when there is no record yet. Neither equals a
 * count, so a poll on it goes on.
 */
const airedSlides = (page: Page) =>
  page.evaluate(async () => {
    const reply = await window.serviceRecordAPI.list({ limit: 1 });
    return reply.ok && reply.records[0]?.aired.length;
  });

test('a killed page comes back, and its editor no longer holds the quit', async ({ app, page }) => {
  const titles = await serviceTitles(page);
  // The page that reported the unsaved editor dies next and can never withdraw the report, which
  // would otherwise hold the quit below.
  await page.evaluate(() => window.appAPI.notifyPresetEditorDirty(true));

  const recovered = await app.crashPage();

  await expect(recovered.getByText('Orvane recovered')).toBeVisible();
  await expect.poll(() => serviceTitles(recovered)).toEqual(titles);
  await app.quit();
  expect(hasSessionLock(app)).toBe(false);
});

test('after a crash in the middle of a song, the first key shows the slide that was on the screens', async ({
  app,
  page,
}) => {
  await saveSongPreset(page, 'red', { fill: '#C00000' });
  await openOutputs(app, ['MAIN']);
  const lines = ['Amazing grace', 'How sweet the sound', 'That saved a wretch'];
  await setService(
    page,
    lines.map((line) => lyricSlide(line, 'red')),
  );
  // A crash leaves the page no time to save, so the slides are stored beforehand.
  await page.evaluate(() => __unifiedStore().timeline.saveTempSlides());
  // Stops at the second of three lines, so that starting over or moving on after the crash would
  // each show a different text.
  for (const line of lines.slice(0, 2)) {
    await page.keyboard.press('Space');
    await expect(shownLayer(await outputOf(app, 'MAIN'))).toHaveText(line);
  }
  // The record has to hold both slides before the crash, or the second could be lost with the
  // page.
  await expect.poll(() => airedSlides(page)).toBe(2);

  const recovered = await app.crashPage();
  await expect(recovered.getByText('Press Space to show the slide that was on your screens.')).toBeVisible();
  const main = await outputOf(app, 'MAIN');
  await recovered.keyboard.press('Space');
  await expect(shownLayer(main)).toHaveText('How sweet the sound');
});

test('a page that dies for the fourth time in a minute is left for the operator', async ({ app }) => {
  await app.launch();
  for (let deaths = 0; deaths < 3; deaths++) {
    // Taken before the crash, which makes the difference below negative: after a return of 8
    // seconds the clock is moved by -8000 ms.
    const startedAt = Date.now();
    await app.crashPage();
    // The minute stands still while the workspace returns, however long that takes on this machine.
    app.advanceClock(startedAt - Date.now());
  }

  // The harness's crashPage hands back a recovered page, and this time none comes. The command is
  // not awaited, since the page dies before it can answer, and its rejection is dropped.
  const session = await app.desktop.context.newCDPSession(app.page);
  session.send('Page.crash').catch(() => {});

  await logged(app, 'Renderer crash reload cap reached');
  // Four deaths, but three reloads.
  expect(linesWith(app, 'Reloading control window')).toHaveLength(3);
  expect(app.isRunning).toBe(true);
});

test('a fault in the main process leaves a live screen up', async ({ app, page }) => {
  const [output] = await openOutputs(app, ['MAIN']);

  app.throwInMainProcess();

  await expect(page.getByText('Your screens are still showing')).toBeVisible();
  // The number comes from the main process, so it still serves the output after the fault.
  expect(await output.evaluate(() => window.appAPI.system.getMemory())).toEqual(expect.any(Number));
});

test('a fault in an idle main process saves and relaunches, but only once', async ({ app, page }) => {
  await addVerse(page, 'John 3:16');

  app.throwInMainProcess();
  const relaunched = await app.restarted();

  await expect(relaunched.getByText('Your work was restored')).toBeVisible();
  expect(await serviceTitles(relaunched)).toContain('John 3:16');

  // Hits the program that has just relaunched. The count of restarts must stay at one and the page
  // must still answer.
  app.throwInMainProcess();

  await logged(app, 'stay-relaunch-loop');
  expect(linesWith(app, 'Restarting after a main-process error')).toHaveLength(1);
  expect(await serviceTitles(relaunched)).toContain('John 3:16');
});
