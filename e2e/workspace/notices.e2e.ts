/*
 * Covers what the user is told when something goes wrong: a warning held back during a show, and
 * parts of the interface that fail to load the first time. Both tests cause the fault themselves,
 * one by an error in the main process, the other by aborting a script request.
 */
import { LAPTOP, PROJECTOR } from '../harness/displays';
import { expect, test } from '../harness/test';
import { notice } from '../support/browser';
import { openPresetManager } from '../support/editor';
import { letShowEnd, openOutputs } from '../support/live';
import { pickRole } from '../support/screens';
import { openSettings } from '../support/settings';

test.use({ setup: { displays: [LAPTOP, PROJECTOR] } });

test('a warning raised while live stays hidden until the presentation ends', async ({ app, page }) => {
  const notices = page.locator('#notification-root');
  await openOutputs(app, ['MAIN']);
  await page.keyboard.press('Home');
  await page.waitForFunction(() => sessionStorage.getItem('orvane-show')?.includes('shownAt'));

  app.throwInMainProcess();
  // The log line proves that the warning was raised; without this wait the empty check could pass
  // simply because nothing had happened yet.
  await page.waitForFunction(() => getRecentLogs().some((line) => line.includes('Orvane hit a problem')));
  await expect(notices).toBeEmpty();

  const settings = await openSettings(page, 'Displays');
  await pickRole(settings.getByRole('listitem', { name: 'Screen 2' }), 'Not in use');
  await letShowEnd(page);
  await expect(notices.getByRole('alert')).toContainText('Orvane hit a problem');
  await notices.getByRole('button', { name: 'Dismiss notification' }).click();
  await expect(notices).toBeEmpty();
});

test('a dialog and a settings tab whose code could not be read are read anew when they are opened again', async ({
  page,
}) => {
  // Aborts a single request and lets later ones through. It has to be set before the part is first
  // opened, since a script that is already loaded sends no request.
  const failOnce = (file: string) => page.route(file, (route) => route.abort(), { times: 1 });

  await failOnce('**/PresetManager-*.js');
  await page.getByRole('button', { name: 'Manage Presets' }).click();
  await expect(notice(page, 'Couldn’t open this window. Try again.')).toBeVisible();
  await openPresetManager(page);
  // A button inside the dialog shows that its content arrived, not just its frame.
  await expect(
    page.getByRole('dialog', { name: 'Preset manager' }).getByRole('button').first(),
  ).toBeVisible();
  await page.keyboard.press('Escape');

  await failOnce('**/DisplaysSettingsPanel-*.js');
  const settings = await openSettings(page, 'Displays');
  await settings.getByRole('button', { name: 'Try again' }).click();
  await expect(settings.getByRole('listitem', { name: 'Screen 2' })).toBeVisible();
});
