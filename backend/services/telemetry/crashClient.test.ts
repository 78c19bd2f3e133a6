/*
 * Sends errors through a real crash client to a local test cloud and checks two things: that only
 * errors captured while it is enabled arrive, and that what arrives has personal details removed.
 */
import { startTestCloud } from '@devcloud/testing/startTestCloud';
import { createCrashClient } from '@shared/telemetry/createCrashClient';
import { expect, it } from 'vitest';

it('reports errors while it may, with nothing of who uses the program', async () => {
  const { cloud, line } = await startTestCloud();
  const { crashReports } = cloud.services;
  const client = createCrashClient({
    dsn: crashReports.dsn(line.address),
    version: '2.0.0',
    isPackaged: true,
    countsRun: true,
    fetch,
  });
  const capture = (message: string) =>
    client.capture({
      namespace: 'Songs',
      message,
      error: new Error(`${message} for ann@church.example`),
      recentLines: ['10:00:00.000 LIVE [Songs] Amazing Grace', 'x'.repeat(400)],
    });

  // Captured before the client is enabled, so it must be lost, not kept for later.
  capture('Too early');
  client.setEnabled(true);
  capture('Failed');
  // Waits for the first event to arrive before reports are switched off, so that switching off
  // cannot affect it.
  await expect.poll(() => crashReports.events.length).toBe(1);
  client.setEnabled(false);
  capture('Too late');
  client.setEnabled(true);
  capture('Failed again');
  await expect.poll(() => crashReports.events.length).toBe(2);

  const [event] = crashReports.events;
  // The breadcrumbs must match in number too: the line of 400 characters is left out, and the text
  // of the LIVE line is redacted.
  expect(event).toMatchObject({
    release: 'orvane@2.0.0',
    environment: 'production',
    tags: { logContext: 'Songs' },
    exception: { values: [{ type: 'Error', value: 'Failed for <email>' }] },
    breadcrumbs: [{ message: '10:00:00.000 LIVE [Songs] <redacted>' }],
  });
  expect(event).not.toHaveProperty('user');
  expect(event).not.toHaveProperty('server_name');
  expect(JSON.stringify(event)).toContain('crashClient.test');
  // One word covers both `Too early` and `Too late`.
  expect(JSON.stringify(crashReports.events)).not.toContain('Too');
  // The envelopes travel side by side, so the run's first may be the last to arrive.
  await expect
    .poll(() => crashReports.sessions)
    .toContainEqual(
      expect.objectContaining({ init: true, attrs: expect.objectContaining({ release: 'orvane@2.0.0' }) }),
    );
});
