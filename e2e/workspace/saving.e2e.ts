import { mkdirSync, renameSync, rmdirSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from '../harness/test';
import { addSlides, SAMPLE_TITLES, savedItemCount, serviceTitles } from '../support/workspace';

test('a fresh data folder opens on the sample service, which is not seeded again once emptied', async ({
  app,
  page,
}) => {
  expect(await serviceTitles(page)).toEqual(SAMPLE_TITLES);

  await page.evaluate(() => {
    const { removeMultiple, timelineOrder } = __unifiedStore().timeline;
    removeMultiple([...timelineOrder]);
  });

  expect(await serviceTitles(await app.relaunch())).toEqual([]);
});

test('quick edits make one save, and work survives both a kill and a prompt quit', async ({ app, page }) => {
  const notices = Array.from({ length: 10 }, (_, index) => `Notice ${index + 1}`);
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

  await addSlides(page, notices);
  await expect.poll(() => savedItemCount(app)).toBe(SAMPLE_TITLES.length + notices.length);
  expect(await saves.jsonValue()).toEqual({ count: 1 });

  await app.kill();
  const recovered = await app.launch();
  await expect(recovered.getByText('Your work was restored')).toBeVisible();

  await addSlides(recovered, ['Last minute']);
  expect(await serviceTitles(await app.relaunch())).toEqual([...SAMPLE_TITLES, ...notices, 'Last minute']);
});

test('edits 300 ms apart undo as one step, 600 ms apart as two', async ({ page }) => {
  await addSlides(page, ['First', 'Second'], 600);
  await addSlides(page, ['Third', 'Fourth'], 300);

  for (const left of [['First', 'Second'], ['First'], []]) {
    await page.keyboard.press('ControlOrMeta+z');
    expect(await serviceTitles(page)).toEqual([...SAMPLE_TITLES, ...left]);
  }
});

test('a saved service that cannot be opened comes back on "Try again", with what was added meanwhile', async ({
  app,
}) => {
  await app.launch();
  await app.quit();

  const file = join(app.dataFolder, 'timeline.db');
  renameSync(file, `${file}.away`);
  mkdirSync(file);
  app.problems.expect(/timeline/i);

  const page = await app.launch();
  const tryAgain = page
    .getByRole('alert')
    .filter({ hasText: "We couldn't open your saved service" })
    .getByRole('button', { name: 'Try again' });
  await addSlides(page, ['Added meanwhile']);

  // Saves try the file by themselves; once they have given up, only the button is left to do it.
  await page.waitForFunction(() => getRecentLogs().some((line) => line.includes('Failed to save after')));
  await tryAgain.click();
  await app.screenshot('workspace-saved-service-notice');

  rmdirSync(file);
  renameSync(`${file}.away`, file);
  await tryAgain.click();

  await expect(page.getByText('The slides you added are at the end.')).toBeVisible();
  expect(await serviceTitles(await app.relaunch())).toEqual([...SAMPLE_TITLES, 'Added meanwhile']);
});
