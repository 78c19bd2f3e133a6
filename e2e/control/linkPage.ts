/*
 * Operates the settings pages of the control link for the tests, from opening a page to handing
 * back a paired client. The helpers pass the settings dialog along, and the port and code are read
 * from its visible text, so the link has to be on before either is asked for.
 */
import type { Locator, Page } from '@playwright/test';
import { closeSettings, openSettings } from '../support/settings';
import { LinkClient } from './LinkClient';

export async function openAdvancedPage(
  page: Page,
  name: 'Stream Deck' | 'External control',
): Promise<Locator> {
  const dialog = await openSettings(page);

  await dialog.getByRole('button', { name: 'Advanced' }).click();
  await dialog.getByRole('button', { name: `Set up ${name}` }).click();
  return dialog;
}

export const linkSwitch = (dialog: Locator) => dialog.locator('[data-tour="settings.control-link-enable"]');

export async function shownPort(dialog: Locator): Promise<number> {
  return Number(/port (\d+)/.exec(await dialog.getByText(/on port \d+/).innerText())?.[1]);
}

export async function askForCode(dialog: Locator): Promise<string> {
  await dialog.getByRole('button', { name: 'Pair a device' }).click();
  // The code is shown in two groups, so "123 456" becomes "123456", the form that is sent.
  return (await dialog.getByText(/^\d{3} \d{3}$/).innerText()).replace(' ', '');
}

/** Turns the link on and pairs a client, as an operator would. */
export async function pairedClient(page: Page) {
  const dialog = await openAdvancedPage(page, 'Stream Deck');
  await linkSwitch(dialog).click();

  const [port, code] = [await shownPort(dialog), await askForCode(dialog)];
  const client = await LinkClient.connect(port);
  const device = await client.pair(code);

  // Commands are refused until the link reports ready, so callers get a client that can be used at
  // once.
  await client.whenReady();
  await closeSettings(page);
  return { client, port, ...device };
}
