/*
 * Checks what becomes of a sign-in when the cloud stalls, fails, refuses a token or can't be
 * reached. Faults on single routes of the local cloud hold an answer back or put another in its
 * place. The tests then look at the page, the projector and the cloud's list of requests, which
 * tells what was sent and how it was answered.
 */
import { LAPTOP, PROJECTOR } from '../harness/displays';
import { expect, test } from '../harness/test';
import { signInQuickly } from '../support/account';
import { pressOnNotice } from '../support/browser';
import { letShowEnd, openOutputs, watchForBlanks, whenServiceLoaded } from '../support/live';
import { openSettings } from '../support/settings';
import { expectLive, slideCard } from '../support/timeline';

test.describe('with a projector', () => {
  test.use({ setup: { displays: [LAPTOP, PROJECTOR] } });

  test('whoever goes live while the cloud stalls, and then refuses them, keeps every slide and the controls', async ({
    cloud,
    app,
  }) => {
    const page = await signInQuickly(app, cloud);
    await openOutputs(app, ['MAIN']);
    await page.getByRole('banner').getByRole('button', { name: 'Main hall' }).waitFor();

    // The lookup of the account hangs on this promise until answer() is called. The fault is set
    // before the reload, so the new page goes live without knowing whether its user is accepted.
    const { promise: until, resolve: answer } = Promise.withResolvers<void>();
    cloud.faults.add('POST /identitytoolkit.googleapis.com/v1/accounts:lookup', { until });
    // Without her user document Ruth belongs to no church, which is why she is refused once the
    // lookup gets its answer.
    cloud.state.documents.commit({ 'users/ruth': null });
    await page.reload();
    await whenServiceLoaded(page);
    const projector = await app.output(PROJECTOR);
    await slideCard(page, /Matthew 11:28/).click();
    await expect(projector.getByText('Come unto me').first()).toBeVisible();
    // The watch begins once a slide is up, so the dark screen before it doesn't count. It spans
    // the refusal and the change to the next slide.
    const blankFrames = await watchForBlanks(projector);

    answer();
    // The stored user turns null when the refusal has taken hold. Without this wait the next slide
    // could come before it and prove nothing.
    await page.waitForFunction(() => localStorage.getItem('kesrin-auth')?.includes('"currentUser":null'));
    await slideCard(page, /Psalm 121/).click();
    await expect(projector.getByText('I will lift up mine eyes').first()).toBeVisible();
    expect(await blankFrames()).toBe(0);

    await app.unplug(PROJECTOR);
    await letShowEnd(page);
    await pressOnNotice(page, 'Audience screen was disconnected', 'Dismiss notification');
    await expect(page.getByText("ruth@grace.example isn't a member of a church")).toBeVisible();
    await expect(page.getByRole('button', { name: 'Sign in', exact: true })).toBeVisible();
  });
});

test('a refused token is renewed by the page, and a sign-out without a network leaves none behind', async ({
  cloud,
  app,
}) => {
  const page = await signInQuickly(app, cloud);
  // An acceptance is counted by its 204, so it serves to show whether the program can reach the
  // cloud as a signed-in user.
  const accept = (doc: 'tos' | 'mic-disclosure') =>
    page.evaluate(
      (doc) =>
        window.appAPI.legal.recordAcceptance({ doc, version: '1', acceptedAt: new Date().toISOString() }),
      doc,
    );
  // Paths are compared by their beginning, so "/" takes in the requests to every route.
  const countOf = (path: string, status: number) =>
    cloud.requests.filter((request) => request.path.startsWith(path) && request.status === status).length;
  const acceptances = () => countOf('/api/legal/acceptance', 204);

  cloud.state.accounts.withdrawIdTokens();
  await accept('tos');
  await expect.poll(acceptances).toBe(1);
  // Any request may be the one that found the token refused.
  expect(countOf('/', 401)).toBeGreaterThan(0);

  await app.goOffline();
  const dialog = await openSettings(page, 'Account');
  await expect(dialog.getByText('Main hall')).toBeVisible();
  await app.screenshot('account-settings');
  await dialog.getByRole('button', { name: 'Sign out' }).click();
  // The sign-out takes a second press on a button of the same name before the dialog closes.
  await dialog.getByRole('button', { name: 'Sign out' }).click();
  await expect(dialog).toHaveCount(0);
  await slideCard(page, /Psalm 121/).click();
  await expectLive(page, /Psalm 121/);

  await app.comeOnline();
  // Nobody is signed in now, so this acceptance has to wait. The count stays at 1 here and becomes
  // 2 only after the sign-in below.
  await accept('mic-disclosure');
  await openSettings(page, 'Account');
  await app.screenshot('account-settings-guest');
  expect(acceptances()).toBe(1);

  await dialog.getByLabel('Email').fill('ruth@grace.example');
  await dialog.getByLabel('Password').fill('hallelujah');
  await page.keyboard.press('Enter');
  await expect.poll(acceptances).toBe(2);
  await page.getByRole('button', { name: 'Select Main hall' }).click();
  await page.getByRole('button', { name: 'Continue' }).click();
  await expect(page.locator('[data-app-root]')).toBeVisible();
});

test('a sign-in service that fails, or something in its place, costs nobody their sign-in', async ({
  cloud,
  app,
}) => {
  await signInQuickly(app, cloud);
  const unavailable = { error: { code: 503, message: 'The service is currently unavailable.' } };

  // One answer is an open failure, the other is JSON without the account that was asked for.
  // Neither may be read as a refusal of the user.
  for (const instead of [{ status: 503, json: unavailable }, { json: { items: null } }]) {
    cloud.faults.add('POST /identitytoolkit.googleapis.com/v1/accounts:lookup', { instead, times: 1 });
    const page = await app.relaunch();
    await expect(page.getByRole('banner').getByRole('button', { name: 'Main hall' })).toBeVisible();
  }

  // The page falls back to offering a sign-in, but the account is kept: once the network returns,
  // the seat is back without a password being typed.
  cloud.faults.add('POST /api/companion/connect', { instead: { status: 503 }, times: 1 });
  const page = await app.relaunch();
  await expect(page.getByRole('button', { name: 'Sign in', exact: true })).toBeVisible();
  await app.goOffline();
  await app.comeOnline();
  await expect(page.getByRole('banner').getByRole('button', { name: 'Main hall' })).toBeVisible();
});
