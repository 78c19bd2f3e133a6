import type { Page } from '@playwright/test';
import { expect } from '../harness/test';
import { previewOf, shownLayer } from '../support/live';
import { slideCard } from '../support/timeline';

const VERSE = 'I will lift up mine eyes';
const LYRIC = 'Amazing grace, how sweet the sound';

/** Shows the sample service from its psalm to the first words of its song. */
export async function presentPsalmAndSong(page: Page): Promise<void> {
  const shown = shownLayer(previewOf(page, 'MAIN'));
  await slideCard(page, 'Psalm 121:1-2').click();
  await expect(shown).toContainText(VERSE);

  await expect(async () => {
    await page.keyboard.press('ArrowRight');
    await expect(shown).toContainText(LYRIC, { timeout: 500 });
  }).toPass({ timeout: 15_000 });
}
