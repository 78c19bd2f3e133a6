/*
 * Compares how fast a key press reaches three outputs in two copies of the app: a guest, and a
 * signed-in member whose cloud keeps failing. Both show the same slides and take turns while the
 * storm blows, so a slow spell of the computer weighs on both series. The verdict is the ratio of
 * their 95th percentiles, together with blank frames and uncaught errors on the member's side.
 */
import { DevCloud } from '@devcloud/DevCloud';
import type { Page } from '@playwright/test';
import { App } from '../e2e/harness/App';
import { cutBetweenSlides, signInQuickly } from '../e2e/support/account';
import { startListening } from '../e2e/support/listening';
import { ALL_DISPLAYS, openOutputs, watchForBlanks } from '../e2e/support/live';
import { lyricSlide, saveSongPreset, setService, skipSampleService } from '../e2e/support/liveService';
import { percentile, report } from './harness/measure';
import { reportProgress } from './harness/progress';
import { reportFaults } from './harness/reportFaults';
import { stampKeyPresses, timePress } from './live/timePress';
import { startStorm } from './weather/storm';

/**
 * Turns are played whole, so the count is rounded up to the next fifty: 120 gives 150 changes.
 */
const CHANGES = Number(process.env.WEATHER_CHANGES ?? 1000);
const SLIDES = 10;
const CHANGES_IN_TURN = 50;

const cloud = await DevCloud.start();
const [guest, member] = [new App(ALL_DISPLAYS), new App(ALL_DISPLAYS)];

async function openService({ page }: App): Promise<void> {
  const lines = Array.from({ length: SLIDES }, (_, index) => lyricSlide(`Line ${index + 1}`, 'plain'));
  await setService(page, lines);
}

async function openScreens(app: App) {
  const outputs = await openOutputs(app, ['MAIN', 'STREAM', 'CONFIDENCE']);
  await stampKeyPresses(app.page);
  await openService(app);
  await timePress(app.page, outputs, 'Home');
  // The watch for blanks begins after the first press, so screens that were still empty before it
  // do not count.
  return { app, outputs, countBlanks: await Promise.all(outputs.map(watchForBlanks)) };
}

/** The storm may have ended it. */
async function keepListening(page: Page): Promise<void> {
  const start = page.getByRole('button', { name: 'Click to start' });
  if (await start.isVisible()) await start.press('Enter');
}

async function present({ app, outputs }: Awaited<ReturnType<typeof openScreens>>): Promise<number[]> {
  const latencies = [];
  for (let change = 0; change < CHANGES_IN_TURN; change++) {
    // Walks to the last slide and back, so that no press runs past an end: changes 0 to 8 go
    // right, 9 to 17 left, 18 to 26 right again. Change 49 ends on the fifth slide, hence the
    // untimed return to the first below.
    const key = Math.floor(change / (SLIDES - 1)) % 2 === 0 ? 'ArrowRight' : 'ArrowLeft';
    latencies.push((await timePress(app.page, outputs, key)).latency);
  }
  await timePress(app.page, outputs, 'Home');
  return latencies;
}

try {
  skipSampleService(guest);
  await saveSongPreset(await guest.launch(), 'plain', { fill: '#14213D' });
  await member.joinCloud(cloud);
  cutBetweenSlides(cloud, 'hall');
  await saveSongPreset(await signInQuickly(member, cloud, { person: 'owner', seat: 'hall' }), 'plain', {
    fill: '#14213D',
  });
  const inCalm = await openScreens(guest);
  const inStorm = await openScreens(member);
  await startListening(member.page, cloud);
  // Begins only now, because signing in, opening the screens and starting to listen need a cloud
  // that answers.
  const endStorm = startStorm(cloud);

  const calm: number[] = [];
  const stormy: number[] = [];
  let turnsListened = 0;
  while (stormy.length < CHANGES) {
    calm.push(...(await present(inCalm)));
    await keepListening(member.page);
    stormy.push(...(await present(inStorm)));
    if (cloud.services.listening.streams.some(({ computer }) => computer.isOpen)) turnsListened += 1;
    reportProgress(stormy.length, CHANGES, 'changes');
  }
  endStorm();

  const blanks = await Promise.all(inStorm.countBlanks.map((count) => count()));
  report('slide changes in the storm', stormy.length, 'changes', { atLeast: CHANGES });
  // With 1000 changes there are 20 turns, so 18 that ended with an open stream give 90%.
  report('listening at the end of a turn', (turnsListened * CHANGES_IN_TURN * 100) / CHANGES, '%');
  report('requests that met it', cloud.requests.length, 'requests');
  report('key press to painted on three outputs, a guest, p95', percentile(calm, 95), 'ms');
  report('the same in the storm, signed in and listening', percentile(stormy, 95), 'ms');
  report('the storm against a guest', percentile(stormy, 95) / percentile(calm, 95), 'times', {
    atMost: 1.2,
  });
  report('blank frames', Math.max(...blanks), 'frames', { atMost: 0 });
  reportFaults('uncaught errors', member.problems.unexpected());
} finally {
  await Promise.all([guest.dispose(), member.dispose()]);
  await cloud.close();
}
