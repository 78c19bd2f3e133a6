import { setTimeout as delay } from 'node:timers/promises';
import type { App } from '../../e2e/harness/App';
import { TestMedia } from '../../e2e/harness/testMedia';
import { importMedia, photoSlide, setService, videoSlide } from '../../e2e/support/liveService';
import { largestMib, pageProcessIds } from '../harness/pageMemory';

const MINUTE_MS = 60_000;
const SMALL = { width: 640, height: 360 };

/** A short clip and two pictures, each of which stays for as short a time as the program allows. */
async function startLoop({ page, home }: App): Promise<void> {
  const media = new TestMedia(home.path);
  const clip = await importMedia(page, await media.video('promo.mp4', { ...SMALL, seconds: 3, sound: true }));
  const pictures = [];
  for (const color of ['red', 'blue'])
    pictures.push(await importMedia(page, await media.picture(`${color}.png`, { ...SMALL, color })));

  await setService(page, [videoSlide(clip), ...pictures.map(photoSlide)]);
  await page.evaluate(() => {
    const { groups, updateGroupLoopSettings } = __unifiedStore().timeline;
    for (const id of groups.keys()) updateGroupLoopSettings(id, { durationMs: 2000 });
  });
  await page.keyboard.press('Space');
  await page.getByRole('button', { name: 'Loop', exact: true }).click();
}

/**
 * Has announcements loop by themselves, as before a service, and weighs the page after a minute and at the end. No test is
 * attached meanwhile, which would have the page keep what it has loaded.
 */
export async function weighAnnouncements(
  app: App,
  minutes: number,
): Promise<[before: number, after: number]> {
  await startLoop(app);
  const pids = await pageProcessIds(app);
  await app.desktop.disconnect();

  await delay(MINUTE_MS);
  const before = await largestMib(pids);
  await delay(minutes * MINUTE_MS);
  const after = await largestMib(pids);

  const page = await app.reconnect();
  await page.getByRole('button', { name: 'End loop' }).waitFor();
  return [before, after];
}
