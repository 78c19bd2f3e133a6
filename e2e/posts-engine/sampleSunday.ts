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

  await goOnTo(page, LYRIC);
  await expect(shown).toContainText(LYRIC);
}

/** By the arrow key. Each press waits until the one before has shown, as one too many would go past the slide. */
export async function goOnTo(page: Page, words: string): Promise<void> {
  const liveSlide = () =>
    page.evaluate(() => {
      const slide = __unifiedStore().live.current;
      return { id: slide?.id, text: JSON.stringify(slide) };
    });

  for (let slide = await liveSlide(); !slide.text.includes(words); slide = await liveSlide()) {
    await page.keyboard.press('ArrowRight');
    await expect.poll(async () => (await liveSlide()).id).not.toBe(slide.id);
  }
}
