/*
 * Runs two copies of the program against one local cloud to check who holds a seat, the place of
 * one computer in a church. The tests act through the pages and compare what these show with the
 * cloud's own records: the holder's connection, its presence entry and the stored seat settings.
 * They also play the cloud's part, by ejecting a holder or writing a presence entry themselves.
 * Each step starts from the seat and the slide that the step before it left, so the order matters.
 */
import type { Page } from '@playwright/test';
import { LAPTOP, PROJECTOR } from '../harness/displays';
import { expect, test } from '../harness/test';
import { signInQuickly } from '../support/account';
import { letShowEnd, openOutputs } from '../support/live';
import { closeSettings, expectSoundScreen, openSettings } from '../support/settings';
import { slideCard } from '../support/timeline';

const HALL = 'teams/grace-chapel/seats/hall';
const YOUTH = 'teams/grace-chapel/seats/youth';

/**
 * The current seat's name is the label of the button that opens the menu, so the first seat must
 * be the one that the page shows now. It returns right after the click, and callers wait for the
 * outcome themselves, be it a notice, a question or a refusal.
 */
async function switchSeat(page: Page, from: string, to: string): Promise<void> {
  await page.getByRole('button', { name: from }).click();
  await page.getByRole('menu', { name: 'Switch computer' }).getByText(to).click();
}

test.describe('with a projector', () => {
  test.use({ setup: { displays: [LAPTOP, PROJECTOR] } });

  test('nobody takes the seat of a computer that presents, and whoever does later has no slide taken down', async ({
    cloud,
    app,
    addComputer,
  }) => {
    const first = await signInQuickly(app, cloud);
    const [projector] = await openOutputs(app, ['MAIN']);
    await slideCard(first, /Psalm 121/).click();
    await expect(projector.getByText('I will lift up mine eyes').first()).toBeVisible();
    // The cloud has to know that this computer presents before the second one asks for the seat,
    // or the answer might be the question of a takeover instead of the refusal.
    await expect.poll(() => cloud.services.seats.holderOf(HALL)?.isPresenting).toBe(true);

    const other = await addComputer();
    const second = await signInQuickly(other, cloud, { person: 'operator', seat: 'youth' });
    await second.getByRole('button', { name: 'Youth room' }).click();
    await expect(second.getByText('Main hall')).toBeVisible();
    await expectSoundScreen(second, 'seat menu');
    await other.screenshot('seat-menu');
    await second.getByText('Main hall').click();
    const refusal = second.getByRole('dialog', { name: 'That computer is presenting' });
    await refusal.getByRole('button', { name: 'OK' }).click();

    // The first computer loses its seat in the middle of its show. The next slide must still reach
    // the projector, though no seat is held.
    cloud.services.seats.eject(HALL);
    await expect(first.getByText('Another computer took over.')).toBeVisible();
    await app.screenshot('seat-ejected');
    await slideCard(first, /Matthew 11:28/).click();
    await expect(projector.getByText('Come unto me').first()).toBeVisible();

    // The operator can have the seat back without waiting for the end of the show.
    await switchSeat(first, 'Main hall', 'Main hall');
    // The entry is looked up by the connection that holds the hall at that moment, so each poll
    // follows a change of holder. It shows that the returning computer is present again, not just
    // named as the holder.
    const ownRecord = () => {
      const { connectionId } = cloud.services.seats.holderOf(HALL) ?? {};
      return cloud.state.presence.get(`presence/grace-chapel/hall/${connectionId}`);
    };
    await expect.poll(ownRecord).not.toBeNull();
    await expect(projector.getByText('Come unto me').first()).toBeVisible();

    // This time the seat is lost and the show ends as well, after which the page asks for a choice
    // of computer.
    cloud.services.seats.eject(HALL);
    await expect(first.getByText('Another computer took over.')).toBeVisible();
    await app.unplug(PROJECTOR);
    await letShowEnd(first);
    await first.getByRole('button', { name: 'Select Main hall' }).click();
    await first.getByRole('button', { name: 'Continue' }).click();
    // The name must match exactly, since a part of it would also fit the button Select Main hall.
    await expect(first.getByRole('button', { name: 'Main hall', exact: true })).toBeVisible();

    // The first computer holds the hall but no longer presents, so the second is offered the
    // takeover that it was refused before.
    await switchSeat(second, 'Youth room', 'Main hall');
    await second.getByRole('button', { name: 'Use it here' }).click();
    // The seat's service may arrive at once, and its notice takes the place of the one of the switch.
    await expect(second.getByRole('banner').getByRole('button', { name: 'Main hall' })).toBeVisible();
    await expect(first.getByText('Which computer is this?')).toBeVisible();
  });
});

test('a computer keeps its new seat through a lost connection, and the seat its settings', async ({
  cloud,
  app,
  addComputer,
}) => {
  const page = await signInQuickly(app, cloud);
  await switchSeat(page, 'Main hall', 'Youth room');
  await expect(page.getByText('Switched to Youth room')).toBeVisible();
  // An empty path reads as null, and Object() turns that into an object without keys, so a seat
  // that nobody attends gives an empty list instead of an error.
  const presence = () => Object.keys(Object(cloud.state.presence.get('presence/grace-chapel/youth')));
  const holder = () => cloud.services.seats.holderOf(YOUTH)?.connectionId;
  await expect.poll(presence).toEqual([holder()]);
  expect(cloud.state.presence.get('presence/grace-chapel/hall')).toBeNull();
  await expect.poll(() => cloud.state.documents.read(YOUTH).seatSettings).toBeTruthy();

  const phone = {
    deviceType: 'mobile',
    deviceName: "Sam's phone",
    micActive: false,
    lastHeartbeat: Date.now(),
  };
  cloud.state.presence.set('presence/grace-chapel/youth/phone', phone);
  await expect(page.getByText("Sam's phone")).toBeVisible();
  await app.screenshot('seat-phone');
  // The phone's entry was written by the test and doesn't hang on the computer's connection. It
  // has to go before the network does, since the check after that expects no entries at all.
  cloud.state.presence.set('presence/grace-chapel/youth/phone', null);
  await expect(page.getByText("Sam's phone")).toHaveCount(0);

  await app.goOffline();
  await expect.poll(presence).toEqual([]);
  // The setting is changed while the cloud can't hear of it, so its arrival there later proves
  // that the change was kept and sent on.
  const settings = await openSettings(page, 'Displays');
  await settings.getByRole('button', { name: 'Advanced' }).click();
  await settings.getByRole('switch', { name: 'Show labels' }).click();
  await closeSettings(page);

  await app.comeOnline();
  await expect.poll(presence, { timeout: 60_000 }).toEqual([holder()]);
  await expect
    .poll(() => cloud.state.documents.read(YOUTH).seatSettings, { timeout: 60_000 })
    .toMatchObject({ values: { showScreenLabels: false } });
  await expect(page.getByRole('button', { name: 'Youth room' })).toBeVisible();

  // This sign-in meets no question, because the first computer left the hall when it moved to the
  // youth room.
  const second = await signInQuickly(await addComputer(), cloud, { person: 'operator' });
  await switchSeat(second, 'Main hall', 'Youth room');
  await second.getByRole('button', { name: 'Use it here' }).click();
  // The switch was turned off on the first computer only. Finding it off here shows that the
  // settings belong to the seat and come with it.
  await expect
    .poll(() => second.evaluate(() => globalThis.__unifiedStore().settings.screenLabels.show))
    .toBe(false);
});
