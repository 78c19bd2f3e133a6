/*
 * Checks that AutoPilot reaches its server when the certificate is known only to the system, and
 * that it says so plainly when the server cannot be reached. Both happen in one launch, the
 * failure after a session that worked.
 */
import { join } from 'node:path';
import { expect, test } from '../harness/test';
import { signInQuickly } from '../support/account';

const SOON = { timeout: 30_000 };

test('AutoPilot connects where only the computer itself trusts the network', async ({ app, cloud }) => {
  // As an antivirus leaves it: the certificate is among the system's, and not among Node's own.
  await app.launch({ env: { NODE_EXTRA_CA_CERTS: '', SSL_CERT_FILE: join(app.home.path, 'cloud.pem') } });
  const page = await signInQuickly(app, cloud);
  const panel = page.getByRole('region', { name: 'AutoPilot' });
  const start = panel.getByRole('button', { name: 'Click to start' });

  await start.click();
  await expect(panel.getByText('Listening…')).toBeVisible(SOON);
  await expect.poll(() => cloud.services.listening.streams[0]?.audioChunks, SOON).toBeGreaterThan(0);
  await panel.getByRole('button', { name: 'Listening...' }).click();

  // Added only after the first session was stopped, so it is the second start that fails.
  cloud.faults.add('GET /api/companion/mic-stream', { instead: 'hang-up' });
  await start.click();
  await expect(page.getByText("AutoPilot can't reach the server")).toBeVisible(SOON);
  await expect(start).toBeVisible();
  await app.screenshot('autopilot-unreachable');
});
