import { globSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from '@playwright/test';
import type { ServiceRecord } from '@shared/serviceRecord/serviceRecord';
import type { App } from '../harness/App';
import { expect } from '../harness/test';
import { previewOf, shownLayer } from '../support/live';
import { slideCard } from '../support/timeline';

const VERSE = 'I will lift up mine eyes';
const LYRIC = 'Amazing grace, how sweet the sound';

export function storedRecords({ dataFolder }: App): ServiceRecord[] {
  const files = globSync(join(dataFolder, 'service-records', '*.json'));
  return files.map((file) => JSON.parse(readFileSync(file, 'utf8')));
}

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
