/*
 * Drives AutoPilot's listening from the operator's page while the test steers the other end
 * through the DevCloud. A step usually goes one way and is checked on the other: a click is judged
 * by the frames and audio chunks that a stream has gathered, and something the relay or phone does
 * is judged by what the panel shows. The computer's own microphone is read from the listening
 * streams, a phone's from the list of computers linked to it. Since both lists grow while a test
 * runs, most checks on them poll.
 */
import type { DevCloud } from '@devcloud/DevCloud';
import type {} from '@/stores/unifiedStore';
import { expect, test } from '../harness/test';
import { signInQuickly } from '../support/account';

/**
 * The presence key under which the phone is announced. The outage test clears the same key to make
 * the phone leave, so both uses must stay the same.
 */
const PHONE_PRESENCE = 'presence/grace-chapel/hall/phone';

/**
 * Makes a phone available in two places that have to agree: the listening service, where it can
 * speak, and the presence state, which says that its microphone is active. The heartbeat is
 * written once, with the time of the call.
 */
function lendPhone({ services, state }: DevCloud): void {
  services.listening.phones.turnOn('hall');
  state.presence.set(PHONE_PRESENCE, {
    deviceType: 'mobile',
    deviceName: "Sam's phone",
    micActive: true,
    lastHeartbeat: Date.now(),
  });
}

test('the operator starts and stops listening, also offline', async ({ app, cloud }) => {
  const page = await signInQuickly(app, cloud);
  const panel = page.getByRole('region', { name: 'AutoPilot' });
  const { listening } = cloud.services;

  await panel.getByRole('button', { name: 'Click to start' }).click();
  await expect(panel.getByText('Listening…')).toBeVisible({ timeout: 30_000 });
  const [stream] = listening.streams;
  if (!stream) throw new Error('The relay has no stream');
  // The session has to open with its start frame, which already lists the slides of the service.
  // Matching by part lets other fields and slides come along.
  expect(stream.computer.frames[0]).toMatchObject({
    type: 'session_start',
    slides: expect.arrayContaining([expect.objectContaining({ verseRef: 'Matthew 11:28' })]),
  });
  // More than ten chunks show that audio keeps flowing, where a single one could be just the
  // opening of the stream.
  await expect.poll(() => stream.audioChunks, { timeout: 30_000 }).toBeGreaterThan(10);
  await app.screenshot('autopilot-listening');
  await panel.getByRole('button', { name: 'Collapse panel' }).click();
  await expect(page.getByRole('button', { name: 'Stop listening' })).toBeVisible();
  await app.screenshot('autopilot-folded');
  await page.getByRole('button', { name: 'Expand panel' }).click();

  // This only fires the browser's event and cuts no connection, so the frame that ends the session
  // can still reach the relay.
  await page.evaluate(() => window.dispatchEvent(new Event('offline')));
  await panel.getByRole('button', { name: 'Listening...' }).click();
  await expect.poll(() => stream.computer.frames.at(-1)?.type).toBe('session_end');
  // Counted once the session has ended. The same number after the second start proves that the new
  // audio went to the second stream and not to this one.
  const heard = stream.audioChunks;

  // Started again, it is a session of its own.
  await page.evaluate(() => window.dispatchEvent(new Event('online')));
  await panel.getByRole('button', { name: 'Click to start' }).click();
  await expect.poll(() => listening.streams[1]?.audioChunks, { timeout: 30_000 }).toBeGreaterThan(0);
  expect(stream.audioChunks).toBe(heard);

  listening.shutOff();
  await expect(panel.getByRole('button', { name: 'Click to start' })).toBeVisible();
  await expect(page.getByText('Autopilot turned off')).toBeVisible();
});

test('a phone takes over, follows the song, and is turned off by holding its button', async ({
  app,
  cloud,
}) => {
  const page = await signInQuickly(app, cloud);
  const panel = page.getByRole('region', { name: 'AutoPilot' });
  const { phones } = cloud.services.listening;
  lendPhone(cloud);
  await expect(panel.getByText("Listening with Sam's phone…")).toBeVisible({ timeout: 30_000 });

  // Reads the list anew at each call, from the newest computer linked to a phone, and is empty as
  // long as there is none.
  const frames = () => phones.computers.at(-1)?.frames ?? [];
  // The line is sung only after the follower has sent its context, as before that there is nothing
  // to match it against.
  await expect
    .poll(() => frames().map(({ type }) => type), { timeout: 30_000 })
    .toContain('follower_context');
  phones.say('hall', 'Through many dangers, toils and snares');
  await expect
    .poll(() => page.evaluate(() => __unifiedStore().live.current?.content))
    .toContain('Through many dangers');
  await app.screenshot('autopilot-phone');

  await panel.getByRole('button', { name: 'Collapse panel' }).click();
  const button = page.getByRole('button', { name: 'Hold to turn off phone mic' });
  // A short click must leave the phone on: the next steps find the button under the same name,
  // also after a second click in the unfolded panel.
  await button.click();
  await app.screenshot('autopilot-folded-phone');
  await page.getByRole('button', { name: 'Expand panel' }).click();
  await button.click();
  // The mouse presses wherever the pointer is, so it has to be over the button first.
  await button.hover();
  await page.mouse.down();
  const start = panel.getByRole('button', { name: 'Click to start' });
  // The phone is off while the mouse is still down. Letting go then must not count as a click on
  // the start button that has appeared.
  await expect(start).toBeVisible();
  await page.mouse.up();
  await expect(start).toBeVisible();
  // Exactly one stop: neither the two clicks nor the release sent another.
  expect(frames().filter(({ type }) => type === 'mic_stop')).toHaveLength(1);
});

test('a phone is heard again after an outage, and lets the computer listen when it left during one', async ({
  app,
  cloud,
}) => {
  const page = await signInQuickly(app, cloud);
  const panel = page.getByRole('region', { name: 'AutoPilot' });
  lendPhone(cloud);
  // A locator is looked up again at each check, so this one serves before, during and after the
  // outage.
  const listening = panel.getByText("Listening with Sam's phone…");
  await expect(listening).toBeVisible({ timeout: 30_000 });

  await app.goOffline();
  await expect(page.getByText("AutoPilot can't reach the phone")).toBeVisible({ timeout: 60_000 });
  await expect(listening).toBeHidden();
  await app.screenshot('autopilot-phone-lost');
  await app.comeOnline();
  await expect(listening).toBeVisible({ timeout: 60_000 });

  // The phone leaves while the app is offline, so the page can learn of it only after coming back.
  await app.goOffline();
  cloud.services.listening.phones.hangUp('hall');
  cloud.state.presence.set(PHONE_PRESENCE, null);
  await app.comeOnline();
  await panel.getByRole('button', { name: 'Choose a microphone' }).click();
  await page.getByRole('menuitemradio', { name: 'This computer' }).click();
  await expect(panel.getByText('Listening…')).toBeVisible({ timeout: 60_000 });
});

test('a microphone that nobody answers for is turned off', async ({ app, cloud }) => {
  const page = await signInQuickly(app, cloud);
  const panel = page.getByRole('region', { name: 'AutoPilot' });
  const { listening } = cloud.services;
  await panel.getByRole('button', { name: 'Click to start' }).click();
  await expect(panel.getByText('Listening…')).toBeVisible({ timeout: 30_000 });

  // The first question gets a long time and is answered. The second, further down, gets a short
  // one and is left to run out.
  listening.askIfInUse(60_000);
  const keepGoing = page.getByRole('button', { name: 'Keep going' });
  await expect(keepGoing).toBeVisible();
  await app.screenshot('autopilot-still-in-use');
  await keepGoing.click();
  const frames = listening.streams[0]?.computer.frames ?? [];
  await expect.poll(() => frames.map(({ type }) => type)).toContain('session_alive_ack');

  // Without an answer the panel goes back to its start button, the question disappears, and the
  // session is properly ended at the relay.
  listening.askIfInUse(3000);
  await expect(page.getByText('Still using Autopilot?')).toBeVisible();
  await expect(panel.getByRole('button', { name: 'Click to start' })).toBeVisible();
  await expect(page.getByText('Still using Autopilot?')).toBeHidden();
  await expect.poll(() => frames.at(-1)?.type).toBe('session_end');
});
