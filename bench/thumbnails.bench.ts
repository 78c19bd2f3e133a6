/*
 * Times the making of stills, and then checks that a queue of them doesn't hold up the live
 * outputs. The first still is timed apart from the later ones, which find everything warm. For the
 * second part, slides go live on three outputs and keys are pressed for as long as the queue
 * lasts.
 */
import { App } from '../e2e/harness/App';
import { ALL_DISPLAYS, openOutputs } from '../e2e/support/live';
import { lyricSlide, saveSongPreset, setService, skipSampleService } from '../e2e/support/liveService';
import { captureStill, designOver } from '../e2e/support/thumbnails';
import { median, percentile, report, sampleMs, timeMs } from './harness/measure';
import { stampKeyPresses, timePress } from './live/timePress';

const QUEUED_STILLS = 50;

const app = new App(ALL_DISPLAYS);

/**
 * Each index gives its own hue, up to 49 × 7 = 343 degrees in the queue, so no two queued designs
 * are alike. A failed still throws, or it would count as a quick one.
 */
async function takeStill(index: number): Promise<void> {
  const answer = await captureStill(
    app.page,
    `still-${index}`,
    designOver({ fill: `hsl(${index * 7} 60% 30%)` }),
  );
  if (!answer.success) throw new Error(answer.error);
}

try {
  skipSampleService(app);
  await saveSongPreset(await app.launch(), 'plain', { fill: '#14213D' });

  report('the first still', await timeMs(() => takeStill(0)), 'ms');
  report('a still from a warm oven, median', median(await sampleMs(15, takeStill)), 'ms', { atMost: 400 });

  const outputs = await openOutputs(app, ['MAIN', 'STREAM', 'CONFIDENCE']);
  await setService(app.page, [lyricSlide('One line', 'plain'), lyricSlide('And another', 'plain')]);
  await stampKeyPresses(app.page);
  // Not counted: it puts the first slide live, from where the arrows can go back and forth.
  await timePress(app.page, outputs, 'Home');

  let isBaking = true;
  // All are asked for at once. The flag falls on failure too, so the loop below ends and `await
  // baking` then raises the error.
  const baking = Promise.all(Array.from({ length: QUEUED_STILLS }, (_, index) => takeStill(index))).finally(
    () => {
      isBaking = false;
    },
  );

  const presses: Awaited<ReturnType<typeof timePress>>[] = [];
  // Right and left by turns, so that two slides are enough for every press to change the picture.
  while (isBaking)
    presses.push(await timePress(app.page, outputs, presses.length % 2 === 0 ? 'ArrowRight' : 'ArrowLeft'));
  await baking;

  const latencies = presses.map(({ latency }) => latency);
  const spreads = presses.map(({ spread }) => spread);
  report(`key press to painted with ${QUEUED_STILLS} stills queued, p95`, percentile(latencies, 95), 'ms', {
    atMost: 100,
  });
  report('outputs apart meanwhile, p95', percentile(spreads, 95), 'frames', { atMost: 1 });
} finally {
  await app.dispose();
}
