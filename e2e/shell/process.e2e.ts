/*
 * Follows the program's process through quitting, being killed, losing its browser and being
 * started twice, and checks that the harness notices page errors and outside requests.
 */
import { hasSessionLock } from '../boot/bootLog';
import { expect, test } from '../harness/test';

test('keeps local storage over a quit, and starts again at once after a kill', async ({ app, page }) => {
  await page.evaluate(() => localStorage.setItem('kept', 'yes'));
  await app.quit();
  expect(await app.exitStatus).toBe(0);

  await app.launch();
  // Unlike the quit above, a kill leaves no time to tidy up, and the launch that follows must
  // succeed all the same.
  await app.kill();
  await app.launch();

  expect(await app.page.evaluate(() => localStorage.getItem('kept'))).toBe('yes');
});

test('ends as a crash does when its browser dies', async ({ app, page }) => {
  // The session is with the browser as a whole, not a page, because only there can the list of
  // processes be asked for.
  const session = await page.context().browser()?.newBrowserCDPSession();
  const processes = await session?.send('SystemInfo.getProcessInfo');
  const browser = processes?.processInfo.find(({ type }) => type === 'browser');
  if (!browser) throw new Error('The browser did not name its process');

  process.kill(browser.id, 'SIGKILL');

  await app.ended();
  // The lock left behind tells this ending from an orderly quit.
  expect(hasSessionLock(app)).toBe(true);
});

test('a second launch hands over to the first and ends', async ({ app, page }) => {
  await page.evaluate(() => window.appAPI?.windowControls.minimize());
  const session = await page.context().newCDPSession(page);
  // Asks the browser for the window's state, so a restored window is noticed without relying on
  // the page.
  const state = async () => (await session.send('Browser.getWindowForTarget')).bounds.windowState;
  await expect.poll(state).toBe('minimized');

  await app.launchAgain();

  await expect.poll(state).toBe('normal');
});

test('notices an uncaught error in a page and a request that leaves this computer', async ({ app, page }) => {
  // Aborting the request keeps it from reaching the network; the harness should still report it.
  await page.route('https://example.com/', (route) => route.abort());
  await page.evaluate(() => {
    setTimeout(() => JSON.parse('{'));
    new Image().src = 'https://example.com/';
  });

  await expect.poll(() => app.problems.unexpected().join()).toContain('Uncaught in a page');
  await expect.poll(() => app.problems.unexpected().join()).toContain('requested https://example.com/');
  // Declared only now, because the polls above need both problems to be listed as unexpected
  // first.
  app.problems.expect(/JSON|example\.com/);
});
