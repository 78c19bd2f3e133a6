/*
 * Presses the start button in the page and then watches the cloud's side, where the listening
 * service must have received audio.
 */
import type { DevCloud } from '@devcloud/DevCloud';
import type { Page } from '@playwright/test';
import { waitFor } from '../harness/waitFor';

/** Has AutoPilot listen, and waits until the relay hears it. */
export async function startListening(page: Page, { services }: DevCloud): Promise<void> {
  const { streams } = services.listening;
  // With two streams already there, this is 2, and only the third counts as the new one.
  const before = streams.length;
  await waitFor('the relay to hear', async () => {
    const start = page.getByRole('button', { name: 'Click to start' });
    if (await start.isVisible()) await start.press('Enter');
    return (streams.at(before)?.audioChunks ?? 0) > 0;
  });
}
