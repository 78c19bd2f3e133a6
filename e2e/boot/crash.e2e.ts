import { LAPTOP, PROJECTOR } from '../harness/displays';
import { expect, test } from '../harness/test';
import { openOutputs } from '../support/live';
import { addVerse, serviceTitles } from '../support/workspace';
import { hasSessionLock, linesWith, logged } from './bootLog';

test.use({ setup: { displays: [LAPTOP, PROJECTOR] } });

test('a killed page comes back, and its editor no longer holds the quit', async ({ app, page }) => {
  const titles = await serviceTitles(page);
  await page.evaluate(() => window.appAPI.notifyPresetEditorDirty(true));

  const recovered = await app.crashPage();

  await expect(recovered.getByText('Orvane recovered')).toBeVisible();
  await expect.poll(() => serviceTitles(recovered)).toEqual(titles);
  await app.quit();
  expect(hasSessionLock(app)).toBe(false);
});

test('a page that dies for the fourth time in a minute is left for the operator', async ({ app }) => {
  await app.launch();
  for (let deaths = 0; deaths < 3; deaths++) {
    const startedAt = Date.now();
    await app.crashPage();
    // The minute stands still while the workspace returns, however long that takes on this machine.
    app.advanceClock(startedAt - Date.now());
  }

  const session = await app.desktop.context.newCDPSession(app.page);
  session.send('Page.crash').catch(() => {});

  await logged(app, 'Renderer crash reload cap reached');
  expect(linesWith(app, 'Reloading control window')).toHaveLength(3);
  expect(app.isRunning).toBe(true);
});

test('a fault in the main process leaves a live screen up', async ({ app, page }) => {
  const [output] = await openOutputs(app, ['MAIN']);

  app.throwInMainProcess();

  await expect(page.getByText('Your screens are still showing')).toBeVisible();
  expect(await output.evaluate(() => window.appAPI.system.getMemory())).toEqual(expect.any(Number));
});

test('a fault in an idle main process saves and relaunches, but only once', async ({ app, page }) => {
  await addVerse(page, 'John 3:16');

  app.throwInMainProcess();
  const relaunched = await app.restarted();

  await expect(relaunched.getByText('Your work was restored')).toBeVisible();
  expect(await serviceTitles(relaunched)).toContain('John 3:16');

  app.throwInMainProcess();

  await logged(app, 'stay-relaunch-loop');
  expect(linesWith(app, 'Restarting after a main-process error')).toHaveLength(1);
  expect(await serviceTitles(relaunched)).toContain('John 3:16');
});
