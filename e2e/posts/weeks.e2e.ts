import { CHURCHES } from '@devcloud/churches';
import type { Page } from '@playwright/test';
import { expect, test } from '../harness/test';
import { signInQuickly } from '../support/account';

const { teamId, name } = CHURCHES.grace;
const TIME_ZONE = 'America/Chicago';

test.slow();

const postsButton = (page: Page) =>
  page.getByRole('button', { name: /^Davede Vevud/, includeHidden: true }).first();

test('the owner turns the posts on with both agreements, and an operator is sent to them', async ({
  app,
  cloud,
}) => {
  await signInQuickly(app, cloud, { person: 'operator' });
  await postsButton(app.page).click();
  const dialog = app.page.getByRole('dialog');
  await expect(dialog).toContainText("Ask your church's owner to turn it on.");
  await dialog.getByRole('button', { name: 'OK' }).click();

  const page = await signInQuickly(app, cloud);
  await postsButton(page).click();
  const agree = page.getByRole('button', { name: 'Agree and turn on' });
  await page.getByRole('checkbox', { name: /I agree/ }).check();
  await expect(agree).toBeDisabled();
  await page.getByRole('checkbox', { name: /has permission/ }).check();
  await agree.click();

  await expect(page.getByText('No posts yet')).toBeVisible();
  expect(cloud.services.posts.churchOf(teamId).settings.isOn).toBe(true);
});

test('a post that reached Facebook alone asks for attention until it is sent again', async ({
  app,
  cloud,
}) => {
  const { posts } = cloud.services;
  posts.addSampleWeek(teamId, name, TIME_ZONE);
  const { book, refusals } = posts.churchOf(teamId);
  refusals.set('instagram', 'meta_refused');
  const [sent, ...others] = book.list({}).posts.filter(({ status }) => status === 'draft');
  const checked = book.list({}).posts.filter(({ status }) => status === 'needs_check');
  const { id = '', rev = 0 } = sent ?? {};
  book.change(id, { baseRev: rev, status: 'scheduled', postNow: true });
  for (const post of [...others, ...checked]) book.change(post.id, { baseRev: post.rev, status: 'skipped' });
  await expect.poll(() => book.find(id).status).toBe('failed');

  const page = await signInQuickly(app, cloud);
  await expect(postsButton(page)).toHaveAccessibleName('Davede Vevud, something needs you');
  await postsButton(page).click();
  await expect(page.getByText(/^A post didn't go out on/)).toBeVisible();
  await expect(page.getByText('Posted to Facebook only')).toBeVisible();
  await app.screenshot('posts-need-you');

  refusals.clear();
  await page.getByRole('button', { name: 'Try again' }).click();
  await expect.poll(() => book.find(id).status).toBe('posted');
});

test('an earlier service is taken up once the church has agreed to it', async ({ app, cloud }) => {
  const { posts, sync } = cloud.services;
  posts.addSampleWeek(teamId, name, TIME_ZONE, sync.seatOf(teamId, 'hall'));
  const { settings } = posts.churchOf(teamId);

  const page = await signInQuickly(app, cloud);
  await page.getByRole('button', { name: 'Not now' }).click();
  const make = page.getByRole('button', { name: 'Make posts' }).first();
  // The church's services arrive on this computer only after the sign-in.
  await expect(async () => {
    await page.getByRole('tab', { name: 'Accounts' }).click();
    await page.getByRole('tab', { name: 'Posts', exact: true }).click();
    await make.click({ timeout: 8000 });
  }).toPass({ timeout: 90_000 });
  await page.getByRole('checkbox', { name: /people who spoke at those services/ }).check();
  await app.screenshot('earlier-services');
  await page.getByRole('button', { name: 'Use earlier services' }).click();

  await expect(page.getByText('Getting the service ready')).toBeVisible();
  await expect.poll(() => settings.shown()).toMatchObject({ pastServices: { allowed: true } });
});
