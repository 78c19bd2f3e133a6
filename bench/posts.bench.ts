/*
 * Measures a transcript job over an eight-hour session, the drawing of a post's picture, and what
 * idle work adds to a key press. The job runs in the app's home folder before the app is launched,
 * so the two do not compete. Pictures and key presses then share one launched app. The posts'
 * screens are measured last, with an app of their own.
 */
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { monitorEventLoopDelay } from 'node:perf_hooks';
import { SongLibrary } from '@backend/services/library/SongLibrary';
import { at, interim, said, writeSession } from '@backend/services/sessionTranscripts/testing/writeSession';
import { runTranscriptJob } from '@backend/services/sundayPosts/runTranscriptJob';
import type { Page } from '@playwright/test';
import { buildPostTemplateAndLift } from '@/utils/sundayPosts/picture/buildPostTemplate';
import { POST_SIZES } from '@/utils/sundayPosts/picture/postPicture';
import { fillPostTemplate } from '@/utils/sundayPosts/picture/postTemplate';
import { App } from '../e2e/harness/App';
import { ALL_DISPLAYS, openOutputs } from '../e2e/support/live';
import { lyricSlide, saveSongPreset, setService, skipSampleService } from '../e2e/support/liveService';
import { DIST, ROOT } from '../scripts/build/project';
import { median, report, sampleMs } from './harness/measure';
import { madeUpSong } from './harness/songs';
import { stampKeyPresses, timePress } from './live/timePress';
import { measureScreens } from './posts/measureScreens';

/** Nine slides forth and back, twice, which ends where it began. */
const PRESSES = 36;
const HOURS = 8;

/** Presses through a song while its record is kept, or while that work is held back. */
async function timePresses(app: App, outputs: readonly Page[], isRecording: boolean): Promise<number[]> {
  await app.page.evaluate((isRecording) => {
    // The first call keeps the real function on the window, so that a later call can put it back
    // after the stub has taken its place. The stub answers 0 and never runs its callback, so work
    // requested meanwhile is dropped, not postponed.
    const real = Reflect.get(window, 'realIdleCallback') ?? window.requestIdleCallback;
    Object.assign(window, {
      realIdleCallback: real,
      requestIdleCallback: isRecording ? real : () => 0,
    });
  }, isRecording);

  const latencies: number[] = [];
  for (let press = 0; press < PRESSES; press++) {
    // Presses 0 to 8 go right, 9 to 17 left, 18 to 26 right and 27 to 35 left. Press 13, for
    // instance, gives floor(13 / 9) = 1, which is odd, so it goes left.
    const key = Math.floor(press / 9) % 2 === 0 ? 'ArrowRight' : 'ArrowLeft';
    latencies.push((await timePress(app.page, outputs, key)).latency);
  }
  return latencies;
}

/** A listening session as long as the longest request, with as many interim results as a real one has. */
function writeLongSession(transcriptsDir: string): void {
  const words = 'we thank you for this day and for the people who came to hear of hope that holds'.split(' ');
  const events: object[] = [];
  // Runs from 6 to 28,794 in steps of six, which makes 4,799 final results, each after 30 interim
  // ones.
  for (let second = 6; second < HOURS * 3600; second += 6) {
    // Arithmetic picks the words, so each run writes the same session. At second 6 the first three
    // products are 18, 24 and 30, which modulo the 18 words gives "we", "and" and "to".
    const text = Array.from({ length: 15 }, (_, word) => words[(second * (word + 3)) % words.length]).join(
      ' ',
    );
    // The interim results lead up to their final one: for second 6 they run from 1 to about 5.83.
    // `text` comes after the spread, so it replaces any text that `interim` sets.
    events.push(...Array.from({ length: 30 }, (_, part) => ({ ...interim(second - 5 + part / 6), text })));
    events.push(said(second, text));
  }
  writeSession(transcriptsDir, 0, events);
}

/** The largest request, as the main process makes it, and how long that keeps the main process from its other work. */
async function measureSpeech(folder: string): Promise<void> {
  const sources = { transcriptsDir: join(folder, 'transcripts'), libraryPath: join(folder, 'library.db') };
  writeLongSession(sources.transcriptsDir);
  const library = new SongLibrary(sources.libraryPath);
  library.bulkUpsert(Array.from({ length: 5000 }, (_, index) => madeUpSong(index)));
  // The job is given the library's path, not this connection, which is closed before the job
  // starts.
  library.close();

  const request = { fromMs: at(0), toMs: at(HOURS * 3600), screenSpans: [] };
  // What writing the session has left behind must not be cleared away during the measurement.
  globalThis.gc?.();
  // One monitor covers all five runs, so its maximum is the worst block in any of them, while the
  // time reported is their median.
  const delays = monitorEventLoopDelay({ resolution: 5 });
  delays.enable();
  const times = await sampleMs(5, () => runTranscriptJob(DIST, 'readServiceSpeech', request, sources));
  delays.disable();

  report(`speech of ${HOURS} hours against 5,000 songs, median`, median(times), 'ms', { atMost: 2000 });
  report('the longest that the main process was held up', delays.max / 1e6, 'ms', { atMost: 50 });
}

/** A post's picture, words over a photo, from its design to the bytes that are uploaded. */
async function measurePictures(page: Page): Promise<void> {
  const photo = readFileSync(join(ROOT, 'resources/sample-service/night-sky.jpg'), 'base64');
  // The index becomes part of the words, so pictures with different indices differ in their text.
  const takePicture = async (index: number) => {
    const texts = {
      words: `The week has ${index} long days, and none of them is lonely.`,
      reference: 'Grace Chapel',
    };
    const { template } = buildPostTemplateAndLift({
      type: 'quote',
      size: 'tall',
      background: { src: `data:image/jpeg;base64,${photo}`, light: 'dark' },
      ...texts,
    });
    const presetData = fillPostTemplate(template, texts);
    // Only the success flag leaves the page, so the time does not include carrying the picture's
    // bytes over to this process.
    const answer = await page.evaluate(
      async (request) => (await window.appAPI.captureThumbnailBuffer(request)).success,
      { presetData, ...POST_SIZES.tall },
    );
    // Without this, a capture that fails quickly would count as a fast picture.
    if (!answer) throw new Error('The picture was not drawn');
  };

  // One picture is drawn outside the samples, so that the cost of the first does not fall on the
  // median.
  await takePicture(0);
  report("a post's picture from a warm oven, median", median(await sampleMs(15, takePicture)), 'ms', {
    atMost: 500,
  });
}

const app = new App(ALL_DISPLAYS);
try {
  await measureSpeech(app.home.path);

  skipSampleService(app);
  await saveSongPreset(await app.launch(), 'plain', { fill: '#14213D' });
  await measurePictures(app.page);
  const outputs = await openOutputs(app, ['MAIN', 'STREAM', 'CONFIDENCE']);
  await stampKeyPresses(app.page);
  // Ten slides allow nine steps each way, which is what `timePresses` counts on.
  await setService(
    app.page,
    Array.from({ length: 10 }, (_, index) =>
      lyricSlide(`Line ${index + 1}\nof a song that is recorded`, 'plain'),
    ),
  );
  // Starts from the first slide, so that nine presses to the right end on the tenth. The round
  // after it only warms up, and its times are thrown away.
  await timePress(app.page, outputs, 'Home');
  await timePresses(app, outputs, true);

  const recorded: number[] = [];
  const heldBack: number[] = [];
  // The two kinds of round alternate, so that a machine that slowly gets faster or slower affects
  // both alike. Each ends up with 3 × 36 = 108 times.
  for (let round = 0; round < 3; round++) {
    recorded.push(...(await timePresses(app, outputs, true)));
    heldBack.push(...(await timePresses(app, outputs, false)));
  }
  report('key press to painted, recorded', median(recorded), 'ms');
  // Medians of 21 ms and 19 ms, for example, give 2, which is within the limit of 3.
  report('recorded, against its work held back', median(recorded) - median(heldBack), 'ms', { atMost: 3 });
} finally {
  await app.dispose();
}

// Stands outside the `try`, so it starts after the first app is disposed of, and not at all if a
// step above has thrown.
await measureScreens();
