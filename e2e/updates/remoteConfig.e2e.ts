import type { Page } from '@playwright/test';
import { LAPTOP, PROJECTOR } from '../harness/displays';
import { expect, test } from '../harness/test';
import { openOutputs, shownLayer } from '../support/live';
import { lyricSlide, saveSongPreset, setService, skipSampleService } from '../support/liveService';
import { chooseSettings } from '../support/settings';
import { slideCard } from '../support/timeline';

test.use({ setup: { displays: [LAPTOP, PROJECTOR] } });
test.beforeEach(({ app }) => skipSampleService(app));

/** A cloud without accounts, so that the workspace opens at once. */
const AS_GUEST = { env: { OV_FIREBASE_API_KEY: '' } };
const CONFIG_ENDPOINT = 'GET /api/v1/config/kill-switch';

/**
 * Takes the page as an argument, since app.page has to be read afresh after each relaunch.
 */
const updateGate = (page: Page) =>
  page.getByRole('dialog', { name: 'This version needs an update before it can continue' });

test('a floor above this version covers the workspace, but never a live show, also after an offline restart', async ({
  cloud,
  app,
}) => {
  const page = await app.launch(AS_GUEST);
  await saveSongPreset(page, 'plain', { fill: '#14213D' });
  await expect(updateGate(page)).toBeHidden();

  cloud.services.remoteConfig.publish({ minSupportedAppVersion: '9.0.0' });
  await app.relaunch(AS_GUEST);
  await expect(updateGate(app.page)).toContainText('version 9.0.0 or newer is required');
  await app.screenshot('update-gate-light');

  const [output] = await openOutputs(app, ['MAIN']);
  await setService(app.page, [lyricSlide('Amazing grace', 'plain')]);
  await expect(updateGate(app.page)).toBeVisible();
  // Only a controller reaches the slides now; the gate keeps the pointer from them.
  await slideCard(app.page, 'Amazing grace').dispatchEvent('click');
  await expect(shownLayer(output)).toContainText('Amazing grace');
  await expect(updateGate(app.page)).toBeHidden();

  await chooseSettings(app.page, 'Dark');
  // With the network gone before the restart, the floor can come only from what the program kept.
  await app.goOffline();
  await app.relaunch(AS_GUEST);
  await expect(updateGate(app.page)).toBeVisible();
  await app.screenshot('update-gate-dark');
});

test('a tampered or older configuration changes nothing, and a newer one lifts the floor', async ({
  cloud,
  app,
}) => {
  const { publish } = cloud.services.remoteConfig;
  // Counts the requests that already have a status. The constant starts with the method, so it is
  // compared by its ending.
  const answered = () =>
    cloud.requests.filter(({ path, status }) => CONFIG_ENDPOINT.endsWith(path) && status);
  const floor = publish({ minSupportedAppVersion: '9.0.0' });
  await expect(updateGate(await app.launch(AS_GUEST))).toBeVisible();

  const config = { schemaVersion: 1, generatedAt: '2099-01-01T00:00:00.000Z' };
  // Keeps the other fields of the real answer but swaps its config for one with a later date and
  // no floor. Looking at the date alone would lift the gate.
  const lift = cloud.faults.add(CONFIG_ENDPOINT, { instead: { json: { ...floor, config } } });
  await app.relaunch(AS_GUEST);
  // One answer per start: the second belongs to this relaunch. Without the wait, the gate might be
  // seen before the altered answer had any chance to remove it.
  await expect.poll(() => answered().length).toBe(2);
  await expect(updateGate(app.page)).toBeVisible();
  lift();

  publish({ generatedAt: '2020-01-01T00:00:00.000Z' });
  await app.relaunch(AS_GUEST);
  await expect.poll(() => answered().length).toBe(3);
  await expect(updateGate(app.page)).toBeVisible();

  // Published without a minimum version, so taking it over both opens the workspace and shows the
  // announcement.
  publish({ announcement: { id: 'move', message: 'Orvane has a new address' } });
  await app.relaunch(AS_GUEST);
  await expect(updateGate(app.page)).toBeHidden();
  await expect(app.page.getByText('Orvane has a new address')).toBeVisible();
});
