/*
 * Tests the weekly posts across the window and the cloud: turning them on, a half-failed post,
 * skipping a week, making posts from an earlier service, and a refused option. Tests prepare the
 * cloud directly, by sample posts, refusals or faults, then sign in and work through the page.
 * What a click has done is read back from the book, the settings or the recorded requests. Where
 * the cloud works on in the background, that reading is polled.
 */
import { CHURCHES } from '@devcloud/churches';
import type { Page } from '@playwright/test';
import { expect, test } from '../harness/test';
import { signInQuickly } from '../support/account';
import { openPosts } from '../support/posts';
import { openSettings } from '../support/settings';

const { teamId, name } = CHURCHES.grace;
const TIME_ZONE = 'America/Chicago';

test.slow();

/**
 * Matches only the start of the name, as words are added to it when something needs attention.
 * Hidden buttons count too, since an open dialog can hide the page behind it.
 */
const postsButton = (page: Page) =>
  page.getByRole('button', { name: /^Davede Vevud/, includeHidden: true }).first();

test('the owner turns the posts on with both agreements, and an operator is sent to them', async ({
  app,
  cloud,
}) => {
  // The operator goes first, while the posts are still off, and is only told whom to ask. The
  // second sign-in below is by the owner.
  await signInQuickly(app, cloud, { person: 'operator' });
  await postsButton(app.page).click();
  const dialog = app.page.getByRole('dialog');
  await expect(dialog).toContainText("Ask your church's owner to turn it on.");
  await dialog.getByRole('button', { name: 'OK' }).click();

  const page = await signInQuickly(app, cloud);
  await openSettings(page, 'Davede Vevud');
  await page.getByRole('button', { name: 'Turn on' }).click();
  const agree = page.getByRole('button', { name: 'Agree and turn on' });
  await page.getByRole('checkbox', { name: /I agree/ }).check();
  // One tick of the two is not enough.
  await expect(agree).toBeDisabled();
  await page.getByRole('checkbox', { name: /has permission/ }).check();
  await agree.click();

  await expect(page.getByText('Nothing here yet.')).toBeVisible();
  expect(cloud.services.posts.churchOf(teamId).settings.isOn).toBe(true);
});

test('a post that reached Facebook alone asks for attention until it is sent again', async ({
  app,
  cloud,
}) => {
  const { posts } = cloud.services;
  posts.addSampleWeek(teamId, name, TIME_ZONE);
  const { book, refusals } = posts.churchOf(teamId);
  // Only Instagram refuses, so the post gets through to Facebook and ends up half sent.
  refusals.set('instagram', 'meta_refused');
  // One draft is sent and the other posts are skipped below, so nothing else can ask for
  // attention.
  const [sent, ...others] = book.list({}).posts.filter(({ status }) => status === 'draft');
  const checked = book.list({}).posts.filter(({ status }) => status === 'needs_check');
  const { id = '', rev = 0 } = sent ?? {};
  book.change(id, { baseRev: rev, status: 'scheduled', postNow: true });
  // These posts were listed before any change, and each is changed just once, so the revisions
  // still hold.
  for (const post of [...others, ...checked]) book.change(post.id, { baseRev: post.rev, status: 'skipped' });
  // Sending goes on in the background, so the failure is waited for before anyone signs in to see
  // it.
  await expect.poll(() => book.find(id).status).toBe('failed');

  const page = await signInQuickly(app, cloud);
  await expect(postsButton(page)).toHaveAccessibleName('Davede Vevud, something needs you');
  await postsButton(page).click();
  await expect(page.getByText(/^A post didn't go out on/)).toBeVisible();
  await expect(page.getByText('Posted to Facebook only')).toBeVisible();
  await app.screenshot('posts-need-you');

  // Must come before the new try, which would otherwise be refused in the same way.
  refusals.clear();
  await page.getByRole('button', { name: 'Try again' }).click();
  await expect.poll(() => book.find(id).status).toBe('posted');
});

test('a week is skipped as a whole, and brought back', async ({ app, cloud }) => {
  const { posts } = cloud.services;
  posts.addSampleWeek(teamId, name, TIME_ZONE);
  const { book } = posts.churchOf(teamId);
  // Reads the book anew at each call. In descending order the first five are the posts of the
  // newest week.
  const latest = () => book.list({ order: 'desc' }).posts.slice(0, 5);
  // Builds the expected row: all('skipped') is five times 'skipped', so one post left out fails
  // the comparison.
  const all = <Value>(value: Value) => Array.from({ length: 5 }, () => value);

  const page = await signInQuickly(app, cloud);
  await openPosts(page);
  await page.getByRole('button', { name: "More for this week's posts" }).click();
  await page.getByRole('menuitemradio', { name: 'A guest speaker spoke' }).click();
  await expect.poll(() => latest().map(({ flags }) => flags.guestSpeaker)).toEqual(all(true));

  await page.getByRole('button', { name: /^More for Sunday/ }).click();
  await page.getByRole('menuitem', { name: /Skip this week/ }).click();
  await expect(page.getByText('5 posts skipped.')).toBeVisible();
  // Read without polling, as the message above appears once the posts are skipped.
  expect(latest().map(({ status }) => status)).toEqual(all('skipped'));

  await page.getByRole('tab', { name: 'Earlier posts' }).click();
  const older = page.getByRole('button', { name: /^Show the posts/ });
  await older.click();
  // The week opened here is an older one that already went out; the skipped week is brought back
  // by the button below.
  await expect(page.getByRole('article').getByText('Posted')).toHaveCount(5);
  await page.getByRole('button', { name: /^Bring back posts/ }).click();
  await expect(page.getByText('5 posts are back to review.')).toBeVisible();
  // Any status but skipped will do, since a post may come back as a draft or as one that needs a
  // check.
  expect(latest().every(({ status }) => status !== 'skipped')).toBe(true);
});

test('an earlier service is taken up once the church has agreed to it', async ({ app, cloud }) => {
  const { posts, sync } = cloud.services;
  posts.addSampleWeek(teamId, name, TIME_ZONE, sync.seatOf(teamId, 'hall'));
  const { settings } = posts.churchOf(teamId);

  const page = await signInQuickly(app, cloud);
  await openPosts(page);
  await page.getByRole('tab', { name: 'Options' }).click();
  await page.getByRole('combobox', { name: 'Writing style' }).click();
  await page.getByRole('option', { name: 'Short and simple' }).click();

  const make = page.getByRole('button', { name: 'Make posts' }).first();
  // The church's services arrive on this computer only after the sign-in.
  await expect(async () => {
    // Each round leaves the tab and returns to it before trying the button for 8 seconds. Rounds
    // repeat for up to 90 seconds.
    await page.getByRole('tab', { name: 'Accounts' }).click();
    await page.getByRole('tab', { name: 'Posts', exact: true }).click();
    await make.click({ timeout: 8000 });
  }).toPass({ timeout: 90_000 });
  await page.getByRole('checkbox', { name: /people who spoke at those services/ }).check();
  await app.screenshot('earlier-services');
  await page.getByRole('button', { name: 'Use earlier services' }).click();

  await expect(page.getByText('Getting the service ready')).toBeVisible();
  await expect.poll(() => settings.shown()).toMatchObject({ pastServices: { allowed: true } });
  // The recorded requests are filtered again at each look, because they go out only after the
  // service has been made ready.
  const asked = () => cloud.requests.filter(({ path }) => path === '/design-social-posts');
  // Joins the bodies of the requests so far, and so proves that the style chosen under Options
  // reaches the writer.
  await expect
    .poll(
      () =>
        asked()
          .map(({ body }) => body)
          .join(),
      { timeout: 60_000 },
    )
    .toContain('"writingStyle":"short"');

  await expect(page.getByText(/^Made \d posts from that service/)).toBeVisible({ timeout: 60_000 });
  // Each post has taken the place that was kept for it.
  await expect(page.locator('[inert] article')).toHaveCount(0);
});

test('an option that is refused says so once, and takes those behind it along', async ({ app, cloud }) => {
  cloud.services.posts.addSampleWeek(teamId, name, TIME_ZONE);
  const detail = { code: 'INVALID_OPTIONS', field: 'postsPerWeek' };
  // Only the first request is refused, and a second late. That delay leaves time to click 6 and 7
  // while 5 is still unanswered.
  cloud.faults.add('PUT /api/teams/{teamId}/sunday-posts/options', {
    ...{ times: 1, delayMs: 1000, instead: { status: 422, json: { detail } } },
  });

  const page = await signInQuickly(app, cloud);
  await openPosts(page);
  await page.getByRole('tab', { name: 'Options' }).click();
  const perWeek = (count: string) =>
    page.getByRole('group', { name: 'Posts per week' }).getByRole('button', { name: count });
  for (const count of ['5', '6', '7']) await perWeek(count).click();

  await expect(page.getByText("Couldn't save posts per week")).toHaveCount(1);
  // Back at 3, the value from before the clicks, and not at 5 or 6, which were never accepted.
  await expect(perWeek('3')).toHaveAttribute('aria-pressed', 'true');
  // The choices made behind the refused one were dropped and not sent after it.
  expect(cloud.requests.filter(({ path }) => path.endsWith('/options'))).toHaveLength(1);
});
