/*
 * Leads a second computer by hand from sign-in to a seat that the first one holds, and checks that
 * the seat isn't taken without an answer to the question. A failed call on the way puts the step
 * off, so it is met again once the network is back.
 */
import { expect, test } from '../harness/test';
import { signInQuickly } from '../support/account';
import { expectSoundScreen } from '../support/settings';

test('a seat that another computer holds is taken only when the operator says so', async ({
  cloud,
  app,
  addComputer,
}) => {
  await signInQuickly(app, cloud);

  const other = await addComputer();
  const page = await other.launch();
  await page.emulateMedia({ colorScheme: 'dark' });
  await page.setViewportSize({ width: 1024, height: 640 });
  await page.getByLabel('Email').fill('sam@grace.example');
  await other.screenshot('account-sign-in-dark');
  await expectSoundScreen(page, 'sign-in, small');
  await page.getByLabel('Password').fill('hallelujah');
  await page.keyboard.press('Enter');

  await page.getByRole('button', { name: 'Select Main hall' }).click();
  await other.screenshot('account-seats-dark');
  await expectSoundScreen(page, 'seats, small');
  // The fault serves one call only. The next Continue reaches the cloud itself, which then finds
  // the seat in use.
  cloud.faults.add('POST /api/companion/connect', { instead: { status: 502 }, times: 1 });
  await page.getByRole('button', { name: 'Continue' }).click();
  await expect(page.getByText("You're signed in, but your church can't be reached yet")).toBeVisible();
  await expect(page.locator('[data-app-root]')).toBeVisible();
  await other.screenshot('account-put-off-dark');

  await other.goOffline();
  await other.comeOnline();
  await page.getByRole('button', { name: 'Continue' }).click();
  const question = page.getByRole('dialog', { name: 'That computer is in use' });
  await expect(question).toBeVisible();
  await other.screenshot('account-takeover');
  await question.getByRole('button', { name: 'Cancel' }).click();
  await expect(question).toHaveCount(0);

  // Cancelling leaves the step and its chosen seat in place, so pressing Continue again brings the
  // same question back.
  await page.getByRole('button', { name: 'Continue' }).click();
  await question.getByRole('button', { name: 'Use it here' }).click();
  await expect(page.locator('[data-app-root]')).toBeVisible();
});
