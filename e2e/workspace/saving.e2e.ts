/*
 * Tests when work reaches the disk and what comes back after a restart, a kill or an unreadable
 * file. The service is compared by its titles, and the saved state is read from the data folder
 * while the program runs. Where timing decides the outcome, the page's clock is stopped and moved
 * by hand.
 */
import { globSync, mkdirSync, readFileSync, renameSync, rmdirSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from '../harness/test';
import { libraryCard, pressOnCard, searchTab } from '../support/browser';
import { whenServiceLoaded } from '../support/live';
import { chooseSettings } from '../support/settings';
import { selectItems, timelinePanel } from '../support/timeline';
import { addVerse, SAMPLE_TITLES, savedItemCount, serviceTitles } from '../support/workspace';

test('a fresh data folder opens on the sample service, which is not seeded again once emptied', async ({
  app,
  page,
}) => {
  expect(await serviceTitles(page)).toEqual(SAMPLE_TITLES);

  await page.keyboard.press('ControlOrMeta+a');
  await page.keyboard.press('Delete');
  await expect.poll(() => serviceTitles(page)).toEqual([]);

  // The relaunch follows straight after the deletion, so the empty service also has to be saved on
  // the way out.
  expect(await serviceTitles(await app.relaunch())).toEqual([]);
});

test('quick edits make one save, and work survives both a kill and a prompt quit', async ({ app, page }) => {
  // The sample must be on disk before the reload, which would otherwise have nothing saved to
  // load.
  await expect.poll(() => savedItemCount(app)).toBe(SAMPLE_TITLES.length);
  await page.clock.install();
  await page.reload();
  await whenServiceLoaded(page);
  await selectItems(page, 'Start here');

  // On a clock that stands still the presses are quick however busy the machine is.
  await page.clock.pauseAt(Date.now() + 60_000);
  // Wraps the page's own save function and still passes each call on. The handle points at the
  // live counter, so jsonValue later reads the count as it is then. It is put in place after the
  // clock has stopped and before the first press.
  const saves = await page.evaluateHandle(() => {
    const counter = { count: 0 };
    const { timelineAPI } = window;
    const { saveTimeline } = timelineAPI;
    timelineAPI.saveTimeline = (timeline) => {
      counter.count += 1;
      return saveTimeline(timeline);
    };
    return counter;
  });

  for (let copies = 0; copies < 10; copies++) await page.keyboard.press('ControlOrMeta+d');
  await page.clock.resume();
  // Each press duplicates one item, so ten more must reach the disk, and all ten in the single
  // save counted below.
  await expect.poll(() => savedItemCount(app)).toBe(SAMPLE_TITLES.length + 10);
  const titles = await serviceTitles(page);
  expect(await saves.jsonValue()).toEqual({ count: 1 });

  await app.kill();
  const recovered = await app.launch();
  await expect(recovered.getByText('Your work was restored')).toBeVisible();

  await addVerse(recovered, 'John 3:16');
  expect(await serviceTitles(await app.relaunch())).toEqual([...titles, 'John 3:16']);
});

test('edits 300 ms apart undo as one step, 600 ms apart as two', async ({ page }) => {
  await searchTab(page, 'Bible', 'John 3:16');
  await libraryCard(page, 'John 3:16').waitFor();
  const addedCount = async () => (await serviceTitles(page)).length - SAMPLE_TITLES.length;

  // The page's clock stands still between the presses, however long they take on this machine.
  await page.clock.install();
  await page.clock.pauseAt(Date.now() + 60_000);

  // The adds fall at 0, 600, 1200 and 1500 ms. The last two are 300 ms apart and form one step, so
  // the first undo takes the count from 4 to 2, and the next two take one each.
  for (const [index, gapMs] of [600, 600, 300, 0].entries()) {
    await pressOnCard(page, 'John 3:16', 'Add');
    await expect.poll(addedCount).toBe(index + 1);
    await page.clock.runFor(gapMs);
  }

  for (const left of [2, 1, 0]) {
    await timelinePanel(page).getByRole('button', { name: 'Undo' }).click();
    expect(await addedCount()).toBe(left);
  }
});

test('a saved service that cannot be opened comes back on "Try again", with what was added meanwhile', async ({
  app,
}) => {
  await app.launch();
  await app.quit();

  const file = join(app.dataFolder, 'timeline.db');
  // A folder in the file's place makes opening fail while the real data waits under another name.
  // The first launch and quit were needed to create that data.
  renameSync(file, `${file}.away`);
  mkdirSync(file);
  app.problems.expect(/timeline/i);

  const page = await app.launch();
  const tryAgain = page
    .getByRole('alert')
    .filter({ hasText: "We couldn't open your saved service" })
    .getByRole('button', { name: 'Try again' });
  await addVerse(page, 'John 3:16');

  // Saves try the file by themselves; once they have given up, only the button is left to do it.
  await page.waitForFunction(() => getRecentLogs().some((line) => line.includes('Failed to save after')));
  // The folder is still in the way, so this attempt fails and the button must remain for the next
  // one.
  await tryAgain.click();
  await app.screenshot('workspace-saved-service-notice');

  // rmdirSync refuses a folder that has something in it, so this also fails if anything was
  // written there. The folder must go before the file can take its name back.
  rmdirSync(file);
  renameSync(`${file}.away`, file);
  await tryAgain.click();

  await expect(page.getByText('The slides you added are at the end.')).toBeVisible();
  expect(await serviceTitles(await app.relaunch())).toEqual([...SAMPLE_TITLES, 'John 3:16']);
});

test('each setting reaches the disk soon, where a power cut leaves it', async ({ app, page }) => {
  const storage = join(app.dataFolder, 'browser-profile', 'Default', 'Local Storage', 'leveldb', '*.log');
  const lastTheme = () =>
    globSync(storage)
      .flatMap((file) => readFileSync(file, 'latin1').match(/"theme":\{"mode":"\w+"/g) ?? [])
      .at(-1);

  // The browser is patient with a page that writes again and again.
  for (const theme of ['Light', 'Dark', 'Light', 'Dark']) {
    await chooseSettings(page, theme);
    await expect.poll(lastTheme).toBe(`"theme":{"mode":"${theme.toLowerCase()}"`);
  }
});
