/*
 * Checks how the app deals with the network itself: silence when no cloud is set, a malformed
 * address, a connection lost and regained, and waking from sleep. Both the page and the process
 * behind it are asked, since either could connect by itself.
 */
import { expect, test } from '../harness/test';

test('with no cloud set, neither process asks the network for anything or loads the cloud library', async ({
  app,
  page,
}) => {
  const loaded = await page.evaluate(() => performance.getEntriesByType('resource').map(({ name }) => name));
  const origin = new URL(page.url()).origin;

  // An empty list would pass the next check without proving anything.
  expect(loaded.length).toBeGreaterThan(0);
  expect(loaded.filter((address) => !address.startsWith(origin) || /openAuth|openDb/.test(address))).toEqual(
    [],
  );
  expect(app.connections).toEqual([]);
});

test('names a malformed setting, and opens without that service', async ({ app }) => {
  await app.launch({ env: { KESRIN_API_URL: 'http://insecure.example' } });

  expect(app.log.join('\n')).toContain('KESRIN_API_URL is not an https address');
  expect(app.connections).toEqual([]);
});

test('a computer can lose the network and get it back', async ({ cloud, app, page }) => {
  const ask = () =>
    page.evaluate(
      (address) =>
        fetch(address).then(
          ({ status }) => status,
          () => 'failed',
        ),
      `${app.line.address}/x`,
    );
  // The first answer is the browser's, the second comes through the app's own bridge. Both must
  // change together.
  const isOnline = () =>
    page.evaluate(async () => [navigator.onLine, await window.appAPI.connectivity.isOnline()]);
  // A 404 is a good sign here: something answered. Without a network the fetch is rejected and
  // becomes 'failed'.
  expect([await ask(), await isOnline()]).toEqual([404, [true, true]]);

  await app.goOffline();
  expect([await ask(), await isOnline()]).toEqual(['failed', [false, false]]);

  await app.comeOnline();
  expect([await ask(), await isOnline()]).toEqual([404, [true, true]]);
  expect(cloud.requests.length).toBeGreaterThan(1);
});

test('hears that the computer woke', async ({ app, page }) => {
  // The listener leaves a mark on the body, which the test can then wait for from outside.
  await page.evaluate(() =>
    window.appAPI.midi.onSystemWake(() => document.body.setAttribute('data-woke', '')),
  );

  app.advanceClock(60 * 60_000);
  await expect(page.locator('body')).toHaveAttribute('data-woke');
});
