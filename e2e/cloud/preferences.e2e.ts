/*
 * Checks which choices travel between computers and which stay where they were made. Preferences
 * of the design editor follow the person, even to a different seat. Designs and transitions belong
 * to the seat, while theme and layout remain with the computer. Each test also makes a change
 * around an outage, and expects both sides to agree once the connection is back.
 */
import { CHURCHES } from '@devcloud/churches';
import type { Locator, Page } from '@playwright/test';
import { expect, test } from '../harness/test';
import { signInQuickly } from '../support/account';
import {
  chooseOnPreset,
  closePresetManager,
  createLook,
  openPresetManager,
  presetCard,
} from '../support/editor';
import { chooseSettings, openSettings } from '../support/settings';

async function transitionSpeed(page: Page): Promise<Locator> {
  await page.getByRole('button', { name: 'Transitions' }).click();
  return page.getByRole('slider', { name: 'Transition speed' });
}

/**
 * The canvas settings belong to an open design, so a look is created first. The menu stays open,
 * which lets the returned switch be watched while the other computer changes it.
 */
async function openGridSwitch(page: Page): Promise<Locator> {
  await openPresetManager(page);
  await createLook(page, 'Song lyrics');
  await page.getByRole('button', { name: 'Canvas settings' }).click();
  await page.getByRole('button', { name: 'View' }).click();
  return page.getByRole('switch', { name: 'Show grid' });
}

test("the design editor's preferences follow a person to another computer, through an outage", async ({
  cloud,
  app,
  addComputer,
}) => {
  const other = await addComputer();
  const grid = await openGridSwitch(await signInQuickly(app, cloud));
  const otherGrid = await openGridSwitch(await signInQuickly(other, cloud, { seat: 'youth' }));

  await grid.click();
  await expect(otherGrid).toBeChecked();

  await app.goOffline();
  await otherGrid.click();
  // Offline, the first computer keeps the value it last heard. It turns off after the reconnect
  // without a click here.
  await expect(grid).toBeChecked();
  await app.comeOnline();
  await expect(grid).not.toBeChecked();
});

test('a seat takes its designs and transitions to another computer, which keeps its own theme and layout', async ({
  cloud,
  app,
  addComputer,
}) => {
  const office = await signInQuickly(app, cloud);
  await openPresetManager(office);
  await chooseOnPreset(office, 'Night Sky', 'Duplicate');
  await chooseOnPreset(office, 'Night Sky Copy', 'Set as default for songs');
  await closePresetManager(office);
  await chooseSettings(office, 'Dark', 'Grid');

  // Without internet the choice stays, and it reaches the seat by itself once that is back.
  const seat = () => cloud.state.documents.read(`teams/${CHURCHES.grace.teamId}/seats/hall`);
  await expect.poll(seat).toMatchObject({ transitions: { durationMs: 300 } });
  await app.goOffline();
  const slider = await transitionSpeed(office);
  // Listening starts before the key press, because the request may fail before a later line could
  // begin to wait.
  const refused = office.waitForEvent('requestfailed', (request) => request.url().endsWith('/transitions'));
  // One step to the left takes the duration from 300 to 0 ms, which the seat's document confirms
  // after the reconnect.
  await slider.press('ArrowLeft');
  await refused;
  await expect(slider).toHaveAttribute('aria-valuenow', '0');
  await app.comeOnline();
  await expect.poll(seat).toMatchObject({ transitions: { durationMs: 0 } });
  await expect(slider).toHaveAttribute('aria-valuenow', '0');
  // Quitting leaves the seat free for the next computer, which signs in to the same one.
  await app.quit();

  const booth = await signInQuickly(await addComputer(), cloud);
  await expect(await transitionSpeed(booth)).toHaveAttribute('aria-valuenow', '0');
  // Closes the transitions panel before the next one is opened.
  await booth.keyboard.press('Escape');
  await openPresetManager(booth);
  await expect(presetCard(booth, 'Night Sky Copy')).toContainText('Default for songs');
  await closePresetManager(booth);

  const settings = await openSettings(booth);
  // The office chose Dark and Grid. This computer still has neither, though it received the design
  // and the speed.
  await expect(settings.getByRole('button', { name: 'Dark' })).toHaveAttribute('aria-pressed', 'false');
  await expect(settings.getByRole('button', { name: 'Timeline' })).toHaveAttribute('aria-pressed', 'true');
  await settings.getByRole('button', { name: 'Restore defaults' }).click();
  await expect(
    settings.getByText('also change on any other computer that is used as “Main hall”'),
  ).toBeVisible();
});
