/*
 * Times steps through services with pictures, where the next picture may not be ready when the key
 * is pressed. The sample service is walked first, and its steps between slides of the same look
 * give the base that other steps are compared with. An album of large photos then takes its place
 * and serves for the walk, the clicks on far photos and finally the steps around a release of
 * pictures. The parts share one app and its outputs, and their order matters, since each works on
 * the service it finds.
 */
import { setTimeout as delay } from 'node:timers/promises';
import type { Page } from '@playwright/test';
import { App } from '../../e2e/harness/App';
import { ALL_DISPLAYS, openOutputs } from '../../e2e/support/live';
import { photoSlide, setService } from '../../e2e/support/liveService';
import { timelinePanel } from '../../e2e/support/timeline';
import { median, percentile, report } from '../harness/measure';
import { importPhotos } from './photos';
import { timeStepsAtReleases } from './stepsAtReleases';
import { stampKeyPresses, timePress } from './timePress';

const PHOTOS = 30;
/** Each from the one before, and from the photos around it. */
const FAR_PHOTOS = [18, 5, 27, 11, 23, 2];
/**
 * A bound on the search, so that a card that does not come into view cannot keep it scrolling for
 * ever.
 */
const MAX_WHEEL_TURNS = 60;

/** An operator rests on a slide, which is when the next one can be made ready. */
const REST_MS = 1000;

/**
 * `from` and `to` are looks, not slide ids: when they are equal, only the words changed in that
 * step.
 */
interface Step {
  from: string;
  to: string;
  latency: number;
}

/** What a slide looks like behind its words. Two with the same look differ in nothing else. */
const lookOfLiveSlide = (page: Page) =>
  page.evaluate(() => {
    const slide = __unifiedStore().live.current;
    // Lyrics are known by their preset, so two slides of one design count as equal. Other kinds
    // are known by their own id, so two photos differ.
    return slide?.kind === 'songLyrics' ? `lyrics:${slide.presetId}` : (slide?.id ?? '');
  });

async function walk({ page }: App, outputs: readonly Page[]): Promise<Step[]> {
  const slideCount = await page.evaluate(() => __unifiedStore().timeline.slides.size);
  await timePress(page, outputs, 'Home');

  const steps: Step[] = [];
  for (const key of ['ArrowRight', 'ArrowLeft']) {
    // There is one step fewer than slides: 30 photos give 29 steps each way, 58 in all. The way
    // right ends on the last slide, where the way left begins.
    for (let slide = 1; slide < slideCount; slide++) {
      await delay(REST_MS);
      const from = await lookOfLiveSlide(page);
      const { latency } = await timePress(page, outputs, key);
      // timePress has waited for the outputs to paint, so the slide now live is the one stepped
      // to.
      steps.push({ from, to: await lookOfLiveSlide(page), latency });
    }
  }
  return steps;
}

const p95 = (steps: readonly Step[]) =>
  percentile(
    steps.map(({ latency }) => latency),
    95,
  );

/** Scrolls to photos far from the one on the screens, and clicks them. */
async function clickFarPhotos({ page }: App, outputs: readonly Page[]): Promise<number[]> {
  const slideIds = await page.evaluate(() => __unifiedStore().timeline.timelineOrder);
  const latencies = [];

  for (const [click, position] of FAR_PHOTOS.entries()) {
    // Positions count from 0 in the order of the timeline, so 18 is the 19th slide.
    const card = timelinePanel(page).locator(`[data-item-id="${slideIds[position]}"] [data-slide-card]`);
    // The wheel acts on what lies under the pointer, so the pointer must be over the timeline
    // first.
    await timelinePanel(page).hover();
    for (let turn = 0; turn < MAX_WHEEL_TURNS && !(await card.isVisible()); turn++) {
      // The positions swing between far right and far left, starting from the first slide where
      // the walk ended: 18 lies to the right, 5 to the left, 27 to the right again.
      await page.mouse.wheel(click % 2 === 0 ? 500 : -500, 0);
      await delay(50);
    }

    // The pointer rests on the card before the click, as an operator's would, and this rest is not
    // part of the latency.
    await card.hover();
    await delay(REST_MS);
    // The release of the pointer stamps the start, through the same listener that stamps keys.
    latencies.push((await timePress(page, outputs, () => card.click())).latency);
  }
  return latencies;
}

/** The services that churches really have: pictures behind the words, and photos as a camera takes them. */
export async function walkServices(): Promise<void> {
  const app = new App(ALL_DISPLAYS);

  try {
    await app.launch();
    const outputs = await openOutputs(app, ['MAIN', 'STREAM', 'CONFIDENCE']);
    await stampKeyPresses(app.page);
    const sample = await walk(app, outputs);

    const photos = await importPhotos(app, PHOTOS);
    // This replaces the sample service, so the walk above must be finished by now.
    await setService(app.page, [], photos.map(photoSlide));
    const album = await walk(app, outputs);

    // Without any step between equal looks this would be NaN, and the comparisons below would miss
    // their targets.
    const lyrics = p95(sample.filter(({ from, to }) => from === to));
    report('lyric to lyric over a picture, p95', lyrics, 'ms');
    report('any step through the sample service, median', median(sample.map(({ latency }) => latency)), 'ms');
    report('any step through the sample service, p95', p95(sample), 'ms');
    report('that against lyric to lyric', p95(sample) / lyrics, 'times', { atMost: 2 });
    report('photo to photo of 12 megapixels, p95', p95(album), 'ms');
    report('that against lyric to lyric', p95(album) / lyrics, 'times', { atMost: 2 });
    report('a click on a far photo, slowest', Math.max(...(await clickFarPhotos(app, outputs))), 'ms', {
      atMost: 300,
    });

    // Comes last because it sets another service, of lyrics over photos followed by the photos.
    const atReleases = await timeStepsAtReleases(app, photos);
    const slowest = percentile(atReleases, 95);
    report('a step as the browser drops its pictures, p95', slowest, 'ms');
    report('that against lyric to lyric', slowest / lyrics, 'times', { atMost: 2 });
    report('the slowest of them', Math.max(...atReleases), 'ms', { atMost: 300 });
  } finally {
    await app.dispose();
  }
}
