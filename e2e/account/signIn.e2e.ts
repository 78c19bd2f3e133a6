/*
 * Takes a computer through three ways of signing in: the browser, an e-mail with a password, and a
 * code approved on a phone. A plain HTTP client plays the browser and posts the form to the
 * address that the program opened, while the cloud plays the phone. The first test also checks
 * that the sign-in and the seat outlast a restart.
 */
import { request } from '@playwright/test';
import { expect, test } from '../harness/test';
import { waitFor } from '../harness/waitFor';
import { expectSoundScreen } from '../support/settings';

const RUTH = { email: 'ruth@grace.example', password: 'hallelujah' };

test('a new computer waits for a network, is signed in from the browser, and knows its place from then on', async ({
  cloud,
  app,
}) => {
  await app.goOffline();
  const page = await app.launch();
  await expect(page.getByText('Connect to the internet to set up Orvane.')).toBeVisible();
  await app.screenshot('account-offline');
  await page.getByRole('button', { name: 'Try again' }).click();
  await expect(page.getByText('Still no connection.')).toBeVisible();

  await app.goOffline();
  await app.comeOnline();
  await page.getByRole('button', { name: 'Sign in', exact: true }).click();
  await expect(page.getByText('Finish signing in in your browser.')).toBeVisible();
  await app.screenshot('account-browser');

  // The address appears some time after the press, so it is waited for, and the last one opened is
  // the one that counts.
  const address = await waitFor('the browser to open', () => app.home.opened().at(-1));
  // The local cloud shows a certificate of its own, which this client has no reason to accept.
  const browser = await request.newContext({ ignoreHTTPSErrors: true });
  // The program listens on this port of the same computer for the browser to come back.
  const port = new URL(address).searchParams.get('port');

  // Neither a stray request nor a link that nobody asked for changes anything.
  expect((await browser.get(`http://127.0.0.1:${port}/callback?state=guess&code=1`)).status()).toBe(400);
  await app.launchAgain(['orvane://auth?state=guess&code=1']);
  await expect(page.getByText('Finish signing in in your browser.')).toBeVisible();

  // The two guesses above must not have used up the sign-in that is under way, so the address
  // still works.
  expect(await (await browser.post(address, { form: RUTH })).text()).toContain("You're signed in.");
  await page.getByRole('button', { name: 'Select Youth room' }).click();
  await expectSoundScreen(page, 'seats');
  await app.screenshot('account-seats');
  await page.getByRole('button', { name: 'Continue' }).click();
  await expect(page.locator('[data-app-root]')).toBeVisible();

  await app.quit();
  // Quitting gives the seat up in the cloud, yet the computer remembers which one it had and takes
  // it again at the next start.
  expect(cloud.services.seats.holderOf('teams/grace-chapel/seats/youth')).toBeUndefined();
  const again = await app.launch();
  await expect(again.getByRole('banner').getByRole('button', { name: 'Youth room' })).toBeVisible();
});

test('signs in with an e-mail and password, or with a code typed into a phone', async ({
  cloud,
  app,
  page,
}) => {
  await page.getByRole('button', { name: 'Forgot password?' }).click();
  await expect(page.getByText('Type your email above first')).toBeVisible();
  await page.getByLabel('Email').fill(RUTH.email);
  await page.getByRole('button', { name: 'Forgot password?' }).click();
  await expect(page.getByText('Check your email')).toBeVisible();
  // A single entry shows that the first press, made without an address, sent nothing.
  expect(cloud.services.firebase.passwordResets).toEqual([RUTH.email]);

  await page.getByLabel('Password').fill('wrong');
  await page.getByRole('button', { name: 'Sign in with email' }).click();
  await expect(page.getByRole('alert')).toContainText("We couldn't find an account");
  await expectSoundScreen(page, 'sign-in');
  await app.screenshot('account-sign-in');

  await page.getByRole('button', { name: 'More ways to sign in' }).click();
  await page.getByRole('button', { name: /Use your phone/ }).click();
  const code = page.locator('[data-tour="signin.phone-code"]');
  // The code has two groups of four, such as AB12-CD34. Waiting for that form ensures that a whole
  // code is read for the phone.
  await expect(code).toHaveText(/^\w{4}-\w{4}$/);
  await app.screenshot('account-phone');
  // Ruth's address was typed above, but Sam approves the code, so the name that appears must come
  // from the phone's side.
  cloud.services.signIn.approveOnPhone(await code.innerText(), 'sam@grace.example');
  await expect(page.getByText('Sam Lindqvist')).toBeVisible();

  // Whoever has signed in here before may open the program as a guest.
  await page.getByRole('button', { name: 'Sign out', exact: true }).click();
  await expect(page.locator('[data-app-root]')).toBeVisible();
});
