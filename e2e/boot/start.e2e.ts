/*
 * Covers starting the program: the first launch, a launch over an older data folder, a second
 * launch beside a running one, and starts that fail or are cut short. The tests prepare the data
 * folder or the environment before launching, then compare the log, the lock and the service.
 * Several launch more than once within a test, because what one start leaves behind decides how
 * the next one goes.
 */
import { existsSync, mkdirSync, readFileSync, renameSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { RENDERER_READY_TIMEOUT_MS } from '@backend/application/launch/LaunchReveal';
import { expect, test } from '../harness/test';
import { waitFor } from '../harness/waitFor';
import { addVerse, serviceTitles } from '../support/workspace';
import { hasSessionLock, linesWith, logged, VERBOSE } from './bootLog';

test('a fresh launch walks through the splash’s steps, reveals once and logs no warning', async ({ app }) => {
  const page = await app.launch({
    env: { ...VERBOSE.env, TEST_LIFTED_LIMIT_MS: `${RENDERER_READY_TIMEOUT_MS}` },
  });
  // The steps are read from the log after this line has appeared, not while start-up is still
  // adding to them.
  await logged(app, 'Boot timing');

  // A line without a percentage gives NaN, which stays in the list and fails the comparison.
  const percents = linesWith(app, 'Start-up progress').map((line) =>
    Number(/"percent":(\d+)/.exec(line)?.[1]),
  );
  // 52 marks the page's load, which may end before start-up does.
  expect(percents.filter((percent) => percent !== 52)).toEqual([5, 14, 20, 34, 40, 46, 50, 55, 60, 70, 100]);
  expect(linesWith(app, 'Revealing main window (renderer ready)')).toHaveLength(1);

  // Loads the page a second time in the same window, which must neither report the boot timing
  // again nor reveal the window again.
  await page.reload();
  await expect(page.locator('[data-app-root]')).toBeVisible();
  expect(await page.evaluate(() => window.appAPI.system.getBootTiming())).toBeNull();
  await app.quit();

  // The shorter text also matches a reveal made for another reason than a ready renderer.
  expect(linesWith(app, 'Revealing main window')).toHaveLength(1);
  expect(app.log.filter((line) => /\[(WARN|ERROR|page)\]/.test(line))).toEqual([]);
});

test('finds the service in a data folder of the former name, and moves it', async ({ app, page }) => {
  await addVerse(page, 'John 3:16');
  const deviceId = await page.evaluate(() => window.appAPI.getDeviceId());
  await app.quit();
  // Renamed after the quit, when the program no longer uses the folder; the former name lies
  // beside the present one.
  const former = join(dirname(app.dataFolder), 'kesrin');
  renameSync(app.dataFolder, former);

  await app.launch();

  expect(await serviceTitles(app.page)).toContain('John 3:16');
  // The same id shows that more than the service has come along.
  expect(await app.page.evaluate(() => window.appAPI.getDeviceId())).toBe(deviceId);
  expect(existsSync(former)).toBe(false);
});

test('a second launch hands over its deep link or its packages, and the query is never logged', async ({
  app,
}) => {
  const page = await app.launch(VERBOSE);
  const link = 'orvane://auth?code=s3cret&state=1';
  const packages = ['a.ovv', 'b.ovi'].map((name) => join(app.home.path, name));
  // The handle refers to the live array in the page, so reading it later gives the links that have
  // arrived by then.
  const received = await page.evaluateHandle(() => {
    const links: string[] = [];
    window.authAPI.onDeepLink((url) => links.push(url));
    return links;
  });

  // With a link and packages in one launch, the link wins: the single package line counted at the
  // end belongs to the next launch.
  await app.launchAgain([link, ...packages]);
  await expect.poll(() => received.jsonValue()).toEqual([link]);

  // The switch is not taken for a file, so three arguments make 2 packages.
  await app.launchAgain([...packages, '--switch']);
  await logged(app, '2 package file(s) opened from the OS');

  const log = readFileSync(join(app.dataFolder, 'logs', 'main.log'), 'utf8');
  expect(log).toContain('Deep link received: orvane://auth (query redacted)');
  // Looks for the code from the query in both the log file and the captured output.
  expect(log + app.log.join()).not.toContain('s3cret');
  expect(linesWith(app, 'package file(s)')).toHaveLength(1);
});

test('opens, and keeps the service, when the library cannot be opened', async ({ app }) => {
  // A folder in the place of the database file makes opening it fail.
  mkdirSync(join(app.dataFolder, 'library.db'));
  app.problems.expect(/SongLibraryHandler|SlideLibraryHandler|could not start|step (failed|skipped)/);

  await addVerse(await app.launch(), 'John 3:16');
  await expect(app.page.evaluate(() => window.songLibraryAPI.getAll())).rejects.toThrow('No handler');

  expect(await serviceTitles(await app.relaunch())).toEqual(['John 3:16']);
});

test('a start that cannot show a window says so and ends, which lets the next one open', async ({ app }) => {
  app.problems.expect(/Fatal error during application startup/);
  const browser = join(app.home.path, 'bin', 'broken-browser');
  // Ends at once with status 1, as a browser that cannot run would; the mode makes the script
  // executable.
  writeFileSync(browser, '#!/bin/sh\nexit 1\n', { mode: 0o755 });

  await expect(app.start({ env: { ORVANE_BROWSER: browser } })).rejects.toThrow('ended while starting');
  expect(await app.exitStatus).toBe(1);
  await expect.poll(() => app.log.join('\n')).toContain('Orvane could not start');

  // Works only if the failed start has left nothing that holds off another.
  await app.launch();
});

test('a first launch that is ended on the splash is none, and the next one brings the sample service', async ({
  app,
}) => {
  // Before the databases are opened, and after.
  for (const percent of [5, 34]) {
    // The log runs on through both rounds, so a line from the first must not end the wait of the
    // second.
    const linesBefore = app.log.length;
    await app.start(VERBOSE);
    // The comma after the number keeps 5 from matching 50 or 55.
    await waitFor('the splash', () =>
      app.log.slice(linesBefore).some((line) => line.includes(`"percent":${percent},`)),
    );
    process.kill(app.pid, 'SIGTERM');
    await app.ended();
    expect([await app.exitStatus, hasSessionLock(app)]).toEqual([0, false]);
  }

  // The sample service still arrives, so neither of the two ended starts was counted as the first.
  expect(await serviceTitles(await app.launch())).not.toEqual([]);
});
