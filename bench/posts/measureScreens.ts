/*
 * Measures how quickly the posts' dialog opens on a long history and how smoothly words are
 * dragged in its editor. The history is written into a local cloud before the app signs in. The
 * dialog is then opened and closed nine times, and opened once more to reach the editor. Both
 * measurements are timed inside the page, so messages between test and page do not count.
 */
import { CHURCHES } from '@devcloud/churches';
import { DevCloud } from '@devcloud/DevCloud';
import type { Page } from '@playwright/test';
import { App } from '../../e2e/harness/App';
import { signInQuickly } from '../../e2e/support/account';
import { skipSampleService } from '../../e2e/support/liveService';
import { median, percentile, report } from '../harness/measure';

const WEEKS = 27;
const OPENINGS = 9;
const FRAMES = 240;
const WEEK_MS = 7 * 86_400_000;

/** Half a year of posts, all like those of the sample week. */
function fillHistory(cloud: DevCloud): void {
  const { teamId, name } = CHURCHES.grace;
  const { posts } = cloud.services;
  posts.addSampleWeek(teamId, name, 'America/Chicago');

  const { book } = posts.churchOf(teamId);
  // The posts of the sample week, five at most, are the pattern for all the copies below.
  const { posts: sample } = book.list({ order: 'desc', limit: 5 });
  // Weeks 2 to 26 make 25 copies of each sample post, so five of them add 125.
  for (let week = 2; week < WEEKS; week++) {
    for (const [index, { dueAt, ...post }] of sample.entries()) {
      const dueMs = Date.parse(dueAt) - week * WEEK_MS;
      // The service's date is the due date less one day for each place in the list, in UTC: a post
      // at index 2 that is due on the 8th belongs to the service of the 6th.
      const serviceId = `service-${new Date(dueMs - index * 86_400_000).toISOString().slice(0, 10)}`;
      // The fields are named one by one, so that nothing else of the sample post, such as its own
      // id, gets into the copy.
      const { type, flags, caption, pictureText, altText, sourceNote, design } = post;
      book.create({
        ...{ type, flags, caption, pictureText, altText, sourceNote, design, serviceId },
        id: `${serviceId}-post-${index + 1}`,
        dueAt: new Date(dueMs).toISOString(),
      });
    }
  }
}

/** From the press of the button until the first card is painted. */
function openDialog(page: Page): Promise<number> {
  return page.evaluate(async () => {
    const start = performance.now();
    document.querySelector<HTMLElement>('[data-tour="topbar.sundayposts"]')?.click();
    while (!document.querySelector('[data-tour="sundayposts.card-open"]'))
      await new Promise(requestAnimationFrame);
    // The loop ends once the card is in the document, which can be before it is painted. The next
    // frame's callback comes after that paint.
    await new Promise(requestAnimationFrame);
    return performance.now() - start;
  });
}

async function closeDialog(page: Page): Promise<void> {
  await page.keyboard.press('Escape');
  // If the old dialog were still there, the next `openDialog` would find its card at once and
  // report far too short a time.
  await page.getByRole('dialog').waitFor({ state: 'detached' });
}

/** Leads the pointer in a circle, a step with every frame, and answers how long the frames took. */
async function dragWords(page: Page): Promise<number[]> {
  const box = await page.locator('[data-node-id$="-words"]').boundingBox();
  if (!box) throw new Error('There are no words to drag');
  const start = { x: box.x + box.width / 2, y: box.y + box.height / 2 };
  await page.mouse.move(start.x, start.y);
  // The button stays down through the loop below, whose moves are dispatched in the page itself
  // and need no round trip to the test.
  await page.mouse.down();

  const frames = await page.evaluate(
    async ({ start, count }) => {
      const frames: number[] = [];
      // Takes a first timestamp, so that the first frame measured has a beginning.
      let last = await new Promise(requestAnimationFrame);
      for (let frame = 0; frame < count; frame++) {
        // Each step is 1/20 radian, or 4.5 px on a circle of radius 90. The 240 steps make 12
        // radians, almost two rounds.
        const angle = frame / 20;
        const clientX = start.x + 90 * Math.cos(angle);
        const clientY = start.y + 90 * Math.sin(angle);
        window.dispatchEvent(new PointerEvent('pointermove', { pointerId: 1, clientX, clientY }));
        const now = await new Promise(requestAnimationFrame);
        frames.push(now - last);
        last = now;
      }
      return frames;
    },
    { start, count: FRAMES },
  );
  // Has to be asked before the button is released, while the drag is still going on. A drag that
  // never took hold would give fast frames that mean nothing.
  if (!(await page.locator('[data-owns-escape]').count())) throw new Error('The words were not dragged');
  await page.mouse.up();
  return frames;
}

/** The posts' dialog and editor, for a church that has had posts for half a year. */
export async function measureScreens(): Promise<void> {
  const cloud = await DevCloud.start();
  const app = new App();
  try {
    await app.joinCloud(cloud);
    fillHistory(cloud);
    skipSampleService(app);
    const page = await signInQuickly(app, cloud);

    // The new week asks to be approved.
    await page.getByRole('button', { name: 'Not now' }).click();
    await closeDialog(page);

    const openings: number[] = [];
    for (let opening = 0; opening < OPENINGS; opening++) {
      openings.push(await openDialog(page));
      await closeDialog(page);
    }
    report('the first opening of the dialog', openings[0] ?? 0, 'ms');
    // The slow first opening is among the nine, but a median of nine hardly moves for one outlier.
    report(`the dialog on ${WEEKS} weeks of posts, median`, median(openings), 'ms', { atMost: 300 });

    await openDialog(page);
    await page.locator('[data-tour="sundayposts.card-open"]').first().click();
    // Dragging starts only once the background's image is shown, so the words move over the photo.
    await page.locator('[data-node-id$="-background"] img').waitFor();
    report('dragging the words, p95 frame', percentile(await dragWords(page), 95), 'ms', { atMost: 33 });
  } finally {
    await app.dispose();
    await cloud.close();
  }
}
