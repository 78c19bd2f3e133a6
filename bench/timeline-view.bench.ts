/*
 * Checks that a timeline of 1,000 slides stays smooth, in both of its layouts. For each layout it
 * counts the cards that one step renders anew, then records frames during a drag and during a
 * scroll. The service is built once and serves both, so each pass has to leave it in its first
 * order.
 */
import type { Page } from '@playwright/test';
import type {} from '@/stores/unifiedStore';
import { App } from '../e2e/harness/App';
import { skipSampleService } from '../e2e/support/liveService';
import { chooseSettings } from '../e2e/support/settings';
import { itemHeader, letGo, liveCard, pickUp, timelinePanel } from '../e2e/support/timeline';
import { percentile, report } from './harness/measure';

const FRAMES = 240;
const SCROLL_PX_PER_FRAME = 40;

/** 1,000 slides: 100 open songs of ten. No two slides have the same words, so none reuses a fitted text. */
function buildService(page: Page): Promise<void> {
  return page.evaluate(async () => {
    const { createSongGroup, expandGroup } = __unifiedStore().timeline;

    // Nine slides are passed for each song. The page shows a card with the title ahead of them,
    // which the waits for `Hymn 0` and then `Amazing grace` further down rely on.
    for (let song = 0; song < 100; song++) {
      const slides = Array.from({ length: 9 }, (_, index) => ({
        id: `${index}`,
        section: 'verse' as const,
        lines: [`Amazing grace, how sweet the sound ${song}`, `That saved a wretch like me ${index}`],
      }));
      // Each group is awaited before the next, since `song` is also the place where it goes in.
      expandGroup((await createSongGroup({ title: `Hymn ${song}`, slides }, song)) ?? '');
    }
    await __unifiedStore().timeline.saveTempSlides();
  });
}

/**
 * Takes 240 frames while scrolling by `scrollBy` in each; 0 leaves the scrolling to whatever else
 * is going on, such as a drag.
 */
async function measureFrames(page: Page, what: string, scrollBy: number): Promise<void> {
  const { frames, tasks } = await page.evaluate(
    async ([count, scrollBy]) => {
      const scroller = document.querySelector('[data-timeline-scroller]');
      const frames: number[] = [];
      // Starts with a zero, because `Math.max` of an empty list is -Infinity; without a long task
      // the report then says 0.
      const tasks = [0];
      const observer = new PerformanceObserver((list) =>
        tasks.push(...list.getEntries().map(({ duration }) => duration)),
      );
      observer.observe({ type: 'longtask' });

      // The first frame only sets the starting time, so 240 gaps come from 241 frames.
      let last = await new Promise(requestAnimationFrame);
      while (frames.length < count) {
        // Moves along both axes, as the same code serves both layouts.
        scroller?.scrollBy(scrollBy, scrollBy);
        const now = await new Promise(requestAnimationFrame);
        frames.push(now - last);
        last = now;
      }
      observer.disconnect();
      return { frames, tasks };
    },
    [FRAMES, scrollBy] as const,
  );

  report(`${what}, p95 frame`, percentile(frames, 95), 'ms', { atMost: 33 });
  report(`${what}, longest task over 50 ms`, Math.max(...tasks), 'ms', { atMost: 100 });
}

/** React gives an element new props whenever the component that draws it renders. */
async function countCardsRenderedByStep(page: Page): Promise<number> {
  // The handle keeps the cards and their props in the page. Copies sent to the test would lose the
  // identity that the comparison below needs.
  const cards = await page.evaluateHandle(() =>
    [...document.querySelectorAll('[data-slide-card]')].map((card) => {
      // React ends this property's name differently on each load, so it is looked up by its
      // beginning.
      const key = Object.keys(card).find((name) => name.startsWith('__reactProps')) ?? '';
      return { card, key, props: Reflect.get(card, key) };
    }),
  );

  await page.keyboard.press('ArrowRight');
  // The new card has to be live before the props are compared, or the step might not be drawn yet.
  await liveCard(page)
    .and(page.getByRole('button', { name: 'Amazing grace' }))
    .waitFor();
  return cards.evaluate(
    (list) => list.filter(({ card, key, props }) => Reflect.get(card, key) !== props).length,
  );
}

const app = new App();
try {
  skipSampleService(app);
  const page = await app.launch();
  await buildService(page);

  for (const layout of ['Timeline', 'Grid']) {
    await chooseSettings(page, layout);
    // Starts each layout from the same slide, wherever the pass before it ended.
    await page.keyboard.press('Home');
    await liveCard(page)
      .and(page.getByRole('button', { name: 'Hymn 0' }))
      .waitFor();
    report(`${layout}: cards rendered by a step`, await countCardsRenderedByStep(page), 'cards', {
      atMost: 2,
    });

    // Held against the far corner, the drag scrolls at full speed.
    const { x = 0, y = 0, width = 0, height = 0 } = (await timelinePanel(page).boundingBox()) ?? {};
    await pickUp(itemHeader(page, 'Hymn 0'));
    // Four pixels inside the panel, so that the pointer is near both edges without leaving it.
    await page.mouse.move(x + width - 4, y + height - 4, { steps: 10 });
    await measureFrames(page, `${layout}: dragging`, 0);
    // Pressed while the item is still held: the next layout expects `Hymn 0` in first place again,
    // so the drag must not end in a move.
    await page.keyboard.press('Escape');
    await letGo(page);

    await measureFrames(page, `${layout}: scrolling`, SCROLL_PX_PER_FRAME);
  }
} finally {
  await app.dispose();
}
