import { LAPTOP, PROJECTOR } from '../harness/displays';
import { expect, test } from '../harness/test';
import { letShowEnd, openOutputs } from '../support/live';
import { pickRole } from '../support/screens';
import { openSettings } from '../support/settings';

test.use({ setup: { displays: [LAPTOP, PROJECTOR] } });

test('a warning raised while live stays hidden until the presentation ends', async ({ app, page }) => {
  const notices = page.locator('#notification-root');
  await openOutputs(app, ['MAIN']);
  await page.keyboard.press('Home');
  await page.waitForFunction(() => __unifiedStore().live.current);

  app.throwInMainProcess();
  await page.waitForFunction(() => getRecentLogs().some((line) => line.includes('Orvane hit a problem')));
  await expect(notices).toBeEmpty();

  const settings = await openSettings(page, 'Displays');
  await pickRole(settings.getByRole('listitem', { name: 'Screen 2' }), 'Not in use');
  await letShowEnd(page);
  await expect(notices.getByRole('alert')).toContainText('Orvane hit a problem');
  await notices.getByRole('button', { name: 'Dismiss notification' }).click();
  await expect(notices).toBeEmpty();
});
