/*
 * Walks through the posts screens and photographs them, without checking what they show. The long
 * walk is one test cut into named steps that share a page, so each starts from where the one
 * before left off. A step that fails is logged and the walk goes on, which means later pictures
 * may show an unexpected state. The second test photographs a church that has posts turned on but
 * no sample week.
 */
import { CHURCHES } from '@devcloud/churches';
import type { Page } from '@playwright/test';
import { test } from '../harness/test';
import { signInQuickly } from '../support/account';
import { chooseSettings } from '../support/settings';

const { teamId, name } = CHURCHES.grace;
test.setTimeout(600_000);

/**
 * Swallows the error after logging its first 900 characters, so a failed step does not fail the
 * test. The log is the place to look for FAILED.
 */
const step = async (label: string, work: () => Promise<unknown>) => {
  try {
    await work();
    console.log('ok', label);
  } catch (error) {
    console.log('FAILED', label, String(error).slice(0, 900));
  }
};
/**
 * Hidden elements are included because an open dialog can take the rest of the page out of what
 * getByRole finds.
 */
const postsButton = (page: Page) =>
  page.getByRole('button', { name: /^Davede Vevud/, includeHidden: true }).first();

test('look', async ({ app, cloud }) => {
  const { posts, sync, postWriter } = cloud.services;
  void postWriter;
  posts.addSampleWeek(teamId, name, 'America/Chicago', sync.seatOf(teamId, 'hall'));
  const page = await signInQuickly(app, cloud);
  // A missing button costs its step 15 seconds and not the whole ten minutes of the test.
  page.setDefaultTimeout(15_000);
  const shot = (label: string) => app.screenshot(`try-${label}`);
  await step('approval', async () => {
    await page.getByRole('button', { name: 'Not now' }).click();
    await shot('weeks');
  });
  await step('wait services', async () => {
    // Given longer than the default, as the services may still be on their way after the sign-in.
    await page.getByRole('button', { name: 'Make posts' }).first().waitFor({ timeout: 60_000 });
    await shot('weeks-services');
  });
  await step('menu', async () => {
    await page.getByRole('button', { name: "More for this week's posts" }).click();
    await shot('menu');
    await page.getByRole('menuitemradio', { name: 'A guest speaker spoke' }).click();
    // The fixed pauses here and below let the screen settle, as no expected outcome is waited for.
    await page.waitForTimeout(1500);
    // Opened a second time to photograph the menu with the new choice in it.
    await page.getByRole('button', { name: "More for this week's posts" }).click();
    await shot('menu-guest');
    await page.keyboard.press('Escape');
  });
  await step('week menu', async () => {
    await page
      .getByRole('button', { name: /^More for Sunday/ })
      .first()
      .click();
    await shot('week-menu');
    await page.getByRole('menuitem', { name: /Skip this week/ }).click();
    await page.waitForTimeout(1500);
    await shot('week-skipped');
  });
  await step('past', async () => {
    await page.getByRole('tab', { name: 'Earlier posts' }).click();
    await page.waitForTimeout(1000);
    await shot('past');
    await page
      .getByRole('button', { name: /^Show the posts/ })
      .first()
      .click();
    await page.waitForTimeout(600);
    await shot('past-open');
    await page
      .getByRole('button', { name: /^Bring back/ })
      .first()
      .click();
    await page.waitForTimeout(1500);
    await shot('past-brought');
    await page.getByRole('tab', { name: 'Posts', exact: true }).click();
    await page.waitForTimeout(1000);
    await shot('brought-back');
  });
  await step('make', async () => {
    // Holds the answer back for four seconds, so the series of pictures below catches the waiting
    // as well.
    cloud.faults.add('POST /design-social-posts', { delayMs: 4000 });
    await page.getByRole('button', { name: 'Make posts' }).first().click();
    await page.getByRole('checkbox', { name: /people who spoke at those services/ }).check();
    await page.getByRole('button', { name: 'Use earlier services' }).click();
    // Forty pictures with half a second between them cover at least 20 seconds. The padded number
    // keeps the files in order, 02 before 10.
    for (let i = 0; i < 40; i++) {
      await page.screenshot({ path: `.cache/screenshots/try-reveal-${String(i).padStart(2, '0')}.png` });
      await page.waitForTimeout(500);
    }
    await shot('made');
  });
  await step('accounts', async () => {
    await page.getByRole('tab', { name: 'Accounts' }).click();
    await shot('accounts');
    await page.getByRole('button', { name: 'Save' }).click();
    await shot('accounts-saved');
  });
  await step('options', async () => {
    await page.getByRole('tab', { name: 'Options' }).click();
    await shot('options');
  });
  await step('light', async () => {
    // Leaves the posts first, as the settings are reached from outside them; the button then leads
    // back in.
    await page.keyboard.press('Escape');
    await chooseSettings(page, 'Light');
    await postsButton(page).click();
    await page.waitForTimeout(1000);
    await shot('light-weeks');
    await page.getByRole('tab', { name: 'Accounts' }).click();
    await shot('light-accounts');
  });
  await step('empty', async () => {
    const { book } = posts.churchOf(teamId);
    // Posts that already went out are kept; the others are removed from the book.
    for (const { id, createdAt, status } of book.list({}).posts)
      if (status !== 'posted') book.remove(id, createdAt);
  });
});

test('empty', async ({ app, cloud }) => {
  const { posts } = cloud.services;
  // Turned on straight in the cloud, which skips the agreements, and no post is added.
  posts.churchOf(teamId).settings.turnOn('America/Chicago');
  const page = await signInQuickly(app, cloud);
  await postsButton(page).click();
  await page.waitForTimeout(3000);
  await app.screenshot('try-empty');
  await page.getByRole('tab', { name: 'Accounts' }).click();
  await page.waitForTimeout(500);
  await app.screenshot('try-empty-accounts');
});
