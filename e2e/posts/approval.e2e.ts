/*
 * Checks the approval of a week's drafts from the window down to the cloud's own book of posts.
 * The sample week is first cut down to three drafts, so the counts on the screen are known
 * beforehand. One test approves two and skips one, then pauses and resumes. The other puts the
 * question off, reloads, and finds the same three again through the menu.
 */
import type { DevCloud } from '@devcloud/DevCloud';
import { expect, test } from '../harness/test';
import { signInQuickly } from '../support/account';

const CHURCH = 'grace-chapel';

/** Leaves three of the sample week's posts to decide on. */
function leaveThreeDrafts(cloud: DevCloud) {
  cloud.services.posts.addSampleWeek(CHURCH, 'Grace Chapel', 'America/Chicago');
  const { book } = cloud.services.posts.churchOf(CHURCH);
  const waiting = () =>
    book.list({ order: 'asc' }).posts.filter(({ status }) => /draft|needs_check/.test(status));
  // Both lists are taken before the loop changes a status, so slice(3) counts from the full row of
  // drafts.
  const checked = waiting().filter(({ status }) => status === 'needs_check');
  const others = waiting().filter(({ status }) => status === 'draft');
  // With five drafts, say, the fourth and fifth are skipped along with those that need a check,
  // and three stay.
  for (const { id, rev } of [...checked, ...others.slice(3)])
    book.change(id, { baseRev: rev, status: 'skipped' });
  return { book, waiting };
}

test('a new week asks to be approved, and takes what is ticked', async ({ app, cloud }) => {
  const { book, waiting } = leaveThreeDrafts(cloud);
  // The book lists in ascending order, so the first id has to belong to the first checkbox in the
  // region.
  const [first, ...others] = waiting().map(({ id }) => id);
  const page = await signInQuickly(app, cloud);

  const approval = page.getByRole('region', { name: "Approve this week's posts" });
  await expect(approval.getByRole('listitem')).toHaveCount(3);
  await app.screenshot('week-approval');
  await approval.getByRole('checkbox').first().uncheck();
  await approval.getByRole('button', { name: 'Approve 2, skip 1' }).click();

  await expect(page.getByText('2 posts approved. 1 skipped.')).toBeVisible();
  await expect(approval).toBeHidden();
  expect(book.find(first ?? '').status).toBe('skipped');
  expect(others.map((id) => book.find(id).status)).toEqual(['scheduled', 'scheduled']);

  await page.getByRole('button', { name: 'Pause all posts' }).click();
  await expect(page.getByText('Posts are paused. Nothing goes out until you resume.')).toBeVisible();
  await page.getByRole('button', { name: 'Resume posts' }).click();
  await expect(page.getByRole('button', { name: 'Pause all posts' })).toBeVisible();
});

test('a week that was put off is not brought up again', async ({ app, cloud }) => {
  leaveThreeDrafts(cloud);
  const page = await signInQuickly(app, cloud);
  await page.getByRole('button', { name: 'Not now' }).click();
  await page.keyboard.press('Escape');

  await page.reload();
  const button = page.getByRole('button', { name: /posts to review/ });
  await expect(button).toBeVisible();
  // Looked at only once the button is there, as a page still loading has no dialog either.
  await expect(page.getByRole('dialog')).toBeHidden();

  await button.click();
  await page.getByRole('button', { name: "More for this week's posts" }).click();
  await page.getByRole('menuitem', { name: "Review this week's posts" }).click();
  await expect(page.getByRole('list', { name: 'Posts to approve' }).getByRole('listitem')).toHaveCount(3);
});
