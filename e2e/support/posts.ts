import { globSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { CHURCHES } from '@devcloud/churches';
import type { DevCloud } from '@devcloud/DevCloud';
import type { Page } from '@playwright/test';
import type { ServiceRecord } from '@shared/serviceRecord/serviceRecord';
import { WEEKDAYS, zonedParts } from '@shared/utils/zonedTime';
import type { App } from '../harness/App';

const { teamId, name } = CHURCHES.grace;

/** Turns the posts of Grace Chapel on, and has it meet today. */
export function turnOnPosts(cloud: DevCloud, { timeZone = 'UTC', hasStories = false } = {}) {
  const { posts } = cloud.services;
  const church = posts.churchOf(teamId);
  posts.connectAccounts(teamId, name);
  church.settings.turnOn(timeZone);
  const day = WEEKDAYS[new Date(Date.UTC(...dateIn(timeZone))).getUTCDay()] ?? 'sun';
  church.settings.changeOptions({
    servicesScope: 'church',
    services: [
      { day, part: 'morning' },
      { day, part: 'evening' },
    ],
    more: { storySize: hasStories },
  });
  return { church, postsOf: () => church.book.list({}).posts };
}

function dateIn(timeZone: string): [number, number, number] {
  const { year, month, day } = zonedParts(Date.now(), timeZone);
  return [year, month - 1, day];
}

/** Opens the posts, once the question about the new week is put off, which closes the window behind it too. */
export async function openPosts(page: Page): Promise<void> {
  await page.getByRole('button', { name: 'Not now' }).click();
  await page.locator('[data-tour="topbar.sundayposts"]').click();
}

/** What each service has left on this computer. */
export function storedRecords({ dataFolder }: App): ServiceRecord[] {
  const files = globSync(join(dataFolder, 'service-records', '*.json'));
  return files.map((file) => JSON.parse(readFileSync(file, 'utf8')));
}
