import { expect, test } from '../harness/test';
import { signInQuickly } from '../support/account';

test('the operator starts and stops listening, also offline', async ({ app, cloud }) => {
  const page = await signInQuickly(app, cloud);
  const panel = page.getByRole('region', { name: 'AutoPilot' });
  const { listening } = cloud.services;

  await panel.getByRole('button', { name: 'Start listening' }).click();
  await expect(panel.getByText('Listening…')).toBeVisible({ timeout: 30_000 });
  const [stream] = listening.streams;
  if (!stream) throw new Error('The relay has no stream');
  expect(stream.computer.frames[0]).toMatchObject({
    type: 'session_start',
    slides: expect.arrayContaining([expect.objectContaining({ verseRef: 'Matthew 11:28' })]),
  });
  await expect.poll(() => stream.audioChunks, { timeout: 30_000 }).toBeGreaterThan(10);
  await app.screenshot('autopilot-listening');

  await page.evaluate(() => window.dispatchEvent(new Event('offline')));
  await panel.getByRole('button', { name: 'Stop listening' }).click();
  await expect.poll(() => stream.computer.frames.at(-1)?.type).toBe('session_end');
  const heard = stream.audioChunks;

  // Started again, it is a session of its own.
  await page.evaluate(() => window.dispatchEvent(new Event('online')));
  await panel.getByRole('button', { name: 'Start listening' }).click();
  await expect.poll(() => listening.streams[1]?.audioChunks, { timeout: 30_000 }).toBeGreaterThan(0);
  expect(stream.audioChunks).toBe(heard);

  listening.shutOff();
  await expect(panel.getByRole('button', { name: 'Start listening' })).toBeVisible();
  await expect(page.getByText('Autopilot turned off')).toBeVisible();
});

test('a microphone that nobody answers for is turned off', async ({ app, cloud }) => {
  const page = await signInQuickly(app, cloud);
  const panel = page.getByRole('region', { name: 'AutoPilot' });
  const { listening } = cloud.services;
  await panel.getByRole('button', { name: 'Start listening' }).click();
  await expect(panel.getByText('Listening…')).toBeVisible({ timeout: 30_000 });

  listening.askIfInUse(60_000);
  await page.getByRole('button', { name: 'Keep going' }).click();
  const frames = listening.streams[0]?.computer.frames ?? [];
  await expect.poll(() => frames.map(({ type }) => type)).toContain('session_alive_ack');

  listening.askIfInUse(3000);
  await expect(page.getByText('Still using Autopilot?')).toBeVisible();
  await expect(panel.getByRole('button', { name: 'Start listening' })).toBeVisible();
  await expect(page.getByText('Still using Autopilot?')).toBeHidden();
  await expect.poll(() => frames.at(-1)?.type).toBe('session_end');
});
