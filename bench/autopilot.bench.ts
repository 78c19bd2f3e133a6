/*
 * Measures what listening costs the live screens: how often the idle panel redraws, how long key
 * presses take with and without listening, how fast a spoken verse is painted, and whether a long
 * run of sound arrives whole. One app and one cloud serve all steps, so their order counts. The
 * service is set and its first slide shown before anything is timed, and the presses made while
 * listening are later the yardstick for the verses.
 */
import { createHash } from 'node:crypto';
import { DevCloud } from '@devcloud/DevCloud';
import type { Page } from '@playwright/test';
import { App } from '../e2e/harness/App';
import { waitFor } from '../e2e/harness/waitFor';
import { cutBetweenSlides, signInQuickly } from '../e2e/support/account';
import { startListening } from '../e2e/support/listening';
import { ALL_DISPLAYS, openOutputs } from '../e2e/support/live';
import { lyricSlide, saveSongPreset, setService } from '../e2e/support/liveService';
import { median, percentile, report } from './harness/measure';
import { stampKeyPresses, timePress, watchForNextPaint } from './live/timePress';

/** What ten minutes of the microphone come to, sent in bursts that a real one never has. */
const CHUNKS = 7032;
const BURST = 10;
/**
 * Together 7032 * 2730 = 19,197,360 bytes, or about 32,000 for each of the 600 seconds.
 */
const CHUNK_BYTES = 2730;

/** For so long no voice takes off the screens what a key has put there. */
const HOLD_MS = 5000;

const ROUNDS = 4;
const PRESSES = 16;
const VERSES = 30;
const WATCHED_SECONDS = 4;

const cloud = await DevCloud.start();
const app = new App(ALL_DISPLAYS);
const { listening } = cloud.services;

try {
  await app.joinCloud(cloud);
  cutBetweenSlides(cloud, 'hall');
  await saveSongPreset(await signInQuickly(app, cloud, { person: 'owner', seat: 'hall' }), 'plain', {
    fill: '#14213D',
  });
  const outputs = await openOutputs(app, ['MAIN', 'STREAM', 'CONFIDENCE']);
  const { page } = app;
  await stampKeyPresses(page);
  const lines = Array.from({ length: 10 }, (_, index) => lyricSlide(`Line ${index + 1}`, 'plain'));
  await setService(page, lines);
  // Puts the first line on all three outputs, where the rounds start. Its latency is dropped.
  await timePress(page, outputs, 'Home');

  report('idle, steps of the microphone', await stepsPerSecond(page), 'a second', { atMost: 4 });
  await page.getByRole('button', { name: 'Collapse panel' }).click();
  report('collapsed, steps of the panel', await stepsPerSecond(page), 'a second', { atMost: 0 });
  await page.getByRole('button', { name: 'Expand panel' }).click();

  // In turns, so that a busy moment of the machine counts for both.
  const quiet: number[] = [];
  const listened: number[] = [];
  for (let round = 0; round < ROUNDS; round++) {
    quiet.push(...(await pressLatencies(page, outputs)));
    await startListening(page, cloud);
    listened.push(...(await pressLatencies(page, outputs)));
    await page.getByRole('button', { name: 'Listening...' }).press('Enter');
  }
  report('key press to painted on three outputs, median', median(quiet), 'ms');
  report('the same while listening', median(listened), 'ms');
  // A ratio holds on fast and slow machines alike: with a quiet median of 20 ms, listening may
  // take 23.
  report('listening against not', median(listened) / median(quiet), 'times', { atMost: 1.15 });

  await startListening(page, cloud);
  // The last arrow key still holds the screens. Without the wait, that hold could delay the first
  // verse and be counted in its latency.
  await page.waitForTimeout(HOLD_MS);
  const verses = await verseLatencies(outputs);
  report('verse on the socket to painted on three outputs, p95', percentile(verses, 95), 'ms');
  report('over a key press, p95', percentile(verses, 95) - percentile(listened, 95), 'ms', { atMost: 40 });
  await page.getByRole('button', { name: 'Listening...' }).press('Enter');

  await sendTenMinutesOfSound(page);
} finally {
  await app.dispose();
  await cloud.close();
}

/** Whatever is drawn anew in the panel: a changed style, or an animation that runs. */
async function stepsPerSecond(page: Page): Promise<number> {
  const steps = await page.locator('[data-panel="autopilot"]').evaluate(async (panel, seconds) => {
    await new Promise((resolve) => setTimeout(resolve, 1000));
    let changes = 0;
    // The observer is called once for a batch of mutations, so this counts batches and not single
    // changes. With 17 of them in four seconds the result is (17 - 1) / 4 = 4.
    const observer = new MutationObserver(() => {
      changes += 1;
    });
    observer.observe(panel, { attributes: true, childList: true, subtree: true });
    await new Promise((resolve) => setTimeout(resolve, seconds * 1000));
    observer.disconnect();

    // A running CSS animation changes no attribute, so the observer misses it. Infinity then
    // breaks every limit.
    const isRunning = panel.getAnimations({ subtree: true }).some(({ playState }) => playState === 'running');
    return isRunning ? Number.POSITIVE_INFINITY : changes;
  }, WATCHED_SECONDS);
  // The stretch may begin and end with one.
  return Math.max(0, steps - 1) / WATCHED_SECONDS;
}

async function pressLatencies(page: Page, outputs: readonly Page[]): Promise<number[]> {
  const latencies: number[] = [];
  for (let press = 0; press < PRESSES; press++) {
    const key = Math.floor(press / 8) % 2 === 0 ? 'ArrowRight' : 'ArrowLeft';
    latencies.push((await timePress(page, outputs, key)).latency);
  }
  return latencies;
}

async function verseLatencies(outputs: readonly Page[]): Promise<number[]> {
  const latencies: number[] = [];
  for (let psalm = 1; psalm <= VERSES; psalm++) {
    // The watch must be set before the words are said, or a quick paint could be missed. Psalms 3,
    // 6, up to 90 differ each time, so each verse changes the screens, and the slowest output
    // gives the latency.
    await Promise.all(outputs.map(watchForNextPaint));
    const saidAt = Date.now();
    listening.say(`Psalm ${psalm * 3} verse 1`);
    const paints = await Promise.all(outputs.map((output) => output.evaluate(() => painted)));
    latencies.push(Math.max(...paints) - saidAt);
  }
  return latencies;
}

async function sendTenMinutesOfSound(page: Page): Promise<void> {
  await page.evaluate(() => window.aiAPI.startListening());
  // Earlier rounds have left streams of their own, so the newest is taken, after listening has
  // started.
  const stream = listening.streams.at(-1);
  if (!stream) throw new Error('The relay has no stream');

  await page.evaluate(
    async ({ CHUNKS, CHUNK_BYTES, BURST }) => {
      for (let chunk = 0; chunk < CHUNKS; chunk++) {
        // A byte keeps only the value modulo 256, so chunk 300 is filled with 44. The expected
        // hash below is built by the same rule.
        window.aiAPI.sendAudioChunk(new Uint8Array(CHUNK_BYTES).fill(chunk));
        if (chunk % BURST === 0) await new Promise((resolve) => setTimeout(resolve, 20));
      }
    },
    { CHUNKS, CHUNK_BYTES, BURST },
  );
  // A timeout is swallowed so that missing chunks are reported as a number instead of ending the
  // run here.
  await waitFor('all of the sound', () => stream.audioChunks === CHUNKS).catch(() => {});
  report('ten minutes of sound, lost', CHUNKS - stream.audioChunks, 'chunks', { atMost: 0 });

  const expected = createHash('sha256');
  for (let chunk = 0; chunk < CHUNKS; chunk++) expected.update(Buffer.alloc(CHUNK_BYTES, chunk % 256));
  const isInOrder = stream.soundHash.digest('hex') === expected.digest('hex');
  report('streams out of order', isInOrder ? 0 : 1, 'streams', { atMost: 0 });
}
