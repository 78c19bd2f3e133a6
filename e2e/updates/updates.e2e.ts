/*
 * Follows one release through two starts: the first installs it by itself from the splash window,
 * the second opens the workspace and installs only when asked. The supplied updater merely logs
 * each installation, so the tests count log lines.
 */
import { expect, test } from '../harness/test';
import { chooseSettings, closeSettings, openSettings } from '../support/settings';
import { SUPPLIED_UPDATER } from '../support/updates';

/** Without accounts the workspace opens at once. */
const UPDATING = { env: { OV_FIREBASE_API_KEY: '', ORVANE_UPDATER: SUPPLIED_UPDATER } };

test('a newer release installs before the program opens, once by itself and then when asked', async ({
  cloud,
  app,
}) => {
  // A function, because the log grows; it spans both starts, hence two lines at the end.
  const installs = () => app.log.filter((line) => line.startsWith('[install]'));
  const { promise: released, resolve: release } = Promise.withResolvers<void>();
  cloud.services.releases.publish('9.0.0');
  // Holds the download back until release is called, so the splash stays long enough to be checked
  // and photographed.
  cloud.faults.add('GET /releases/Orvane-9.0.0.zip', { until: released });

  await app.start(UPDATING);
  const splash = await app.desktop.window('splash.html');
  await expect(splash.getByText('Downloading update…')).toBeVisible({ timeout: 60_000 });
  await app.screenshot('update-splash', splash);
  release();
  await app.ended();
  expect(installs()).toEqual(['[install] 9.0.0']);

  // This installer has changed nothing, so the next start finds the old version.
  const page = await app.launch(UPDATING);
  await expect(page.getByText('The update didn’t finish installing')).toBeVisible();
  await expect(page.locator('[data-tour="topbar.settings"]')).toHaveAttribute('data-tooltip', /update ready/);
  // Still one: the second start must not try the same version again by itself, or it would never
  // get past the splash.
  expect(installs()).toHaveLength(1);

  await openSettings(page, 'Account');
  await app.screenshot('update-about-light');
  await closeSettings(page);
  await chooseSettings(page, 'Dark');
  const settings = await openSettings(page, 'Account');
  await settings.getByText('Version 9.0.0 is ready.').scrollIntoViewIfNeeded();
  await app.screenshot('update-about-dark');
  await settings.getByRole('button', { name: 'Restart and update' }).click();
  await app.ended();
  expect(installs()).toHaveLength(2);
});
