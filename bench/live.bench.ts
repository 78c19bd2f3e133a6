/*
 * Times how quickly a key press reaches three output windows, and whether the length of the
 * service matters. One app is launched with its outputs, and measureService replaces the service,
 * returns to the first slide and walks it with the arrow keys. The count of wrong screens relies
 * on the 1,000 slides that the last measurement left in place. walkServices follows with an app of
 * its own.
 */
import type { Page } from '@playwright/test';
import { App } from '../e2e/harness/App';
import { waitFor } from '../e2e/harness/waitFor';
import { ALL_DISPLAYS, openOutputs, shownLayer } from '../e2e/support/live';
import { lyricSlide, saveSongPreset, setService, skipSampleService } from '../e2e/support/liveService';
import { median, percentile, report } from './harness/measure';
import { stampKeyPresses, timePress } from './live/timePress';
import { walkServices } from './live/walkServices';

const PRESSES = 60;

const app = new App(ALL_DISPLAYS);
const lineOf = (index: number) => `Line ${index + 1}\nof a very long service`;

async function measureService(outputs: readonly Page[], slideCount: number) {
  await setService(
    app.page,
    Array.from({ length: slideCount }, (_, index) => lyricSlide(lineOf(index), 'plain')),
  );
  // The walk below assumes that it starts on the first slide. This press is not among the samples.
  await timePress(app.page, outputs, 'Home');

  // Forth and back, so that both services are timed on the same ten slides.
  const samples = [];
  // With nine steps to a direction, presses 0 to 8 lead from slide 1 to slide 10 and presses 9 to
  // 17 lead back, so 1,000 slides are never walked through.
  for (let press = 0; press < PRESSES; press++) {
    samples.push(
      await timePress(app.page, outputs, Math.floor(press / 9) % 2 === 0 ? 'ArrowRight' : 'ArrowLeft'),
    );
  }
  return { latencies: samples.map(({ latency }) => latency), spreads: samples.map(({ spread }) => spread) };
}

async function countWrongScreensAfterFastPresses(outputs: readonly Page[]): Promise<number> {
  await timePress(app.page, outputs, 'Home');
  for (let press = 0; press < 50; press++) await app.page.keyboard.press('ArrowRight');

  const showsIt = (output: Page) =>
    waitFor('the last slide', async () =>
      (await shownLayer(output).textContent())?.includes(lineOf(50)),
    ).catch(() => false);
  // A wait that fails counts as one wrong screen instead of ending the benchmark, so the answer
  // runs from 0 to the number of outputs.
  return (await Promise.all(outputs.map(showsIt))).filter((isRight) => !isRight).length;
}

try {
  skipSampleService(app);
  await saveSongPreset(await app.launch(), 'plain', { fill: '#14213D' });
  const outputs = await openOutputs(app, ['MAIN', 'STREAM', 'CONFIDENCE']);
  await stampKeyPresses(app.page);

  // A first round warms the engine up, which would otherwise count against the short service alone.
  await measureService(outputs, 10);
  const short = await measureService(outputs, 10);
  const long = await measureService(outputs, 1000);
  const [shortP95, longP95] = [percentile(short.latencies, 95), percentile(long.latencies, 95)];

  report('key press to painted on three outputs, median', median(short.latencies), 'ms');
  report('key press to painted on three outputs, p95', shortP95, 'ms', { atMost: 100 });
  report('the same with 1,000 slides, p95', longP95, 'ms');
  // If the short service has a p95 of 50 ms, the long one may take 60 ms.
  report('1,000 slides against 10', longP95 / shortP95, 'times', { atMost: 1.2 });
  report('outputs apart, p95', percentile([...short.spreads, ...long.spreads], 95), 'frames', {
    atMost: 1,
  });
  report(
    'screens on the wrong slide after 50 fast presses',
    await countWrongScreensAfterFastPresses(outputs),
    'screens',
    { atMost: 0 },
  );
} finally {
  await app.dispose();
}

// Runs only once the first app is disposed of, so the two do not compete for the machine.
await walkServices();
