/*
 * Compares two ways to the next slide, a key press in the app and a command from a paired client,
 * by the time until the output has painted it. Both take turns in the same service, so the
 * difference of their medians is what the socket adds.
 */
import { pairedClient } from '../e2e/control/linkPage';
import { App } from '../e2e/harness/App';
import { LAPTOP, PROJECTOR } from '../e2e/harness/displays';
import { openOutputs } from '../e2e/support/live';
import { lyricSlide, saveSongPreset, setService, skipSampleService } from '../e2e/support/liveService';
import { median, report } from './harness/measure';
import { stampKeyPresses, timePress, watchForNextPaint } from './live/timePress';

const ROUNDS = 30;

const app = new App([LAPTOP, PROJECTOR]);

try {
  skipSampleService(app);
  const page = await app.launch();
  await saveSongPreset(page, 'plain', { fill: '#14213D' });

  const [output] = await openOutputs(app, ['MAIN']);
  // Each round moves on twice, so 30 rounds from the first line need 61 lines for every step to
  // paint something new.
  await setService(
    page,
    Array.from({ length: ROUNDS * 2 + 1 }, (_, index) => lyricSlide(`Line ${index}`, 'plain')),
  );
  const { client } = await pairedClient(page);
  await stampKeyPresses(page);
  await timePress(page, [output], 'Home');

  // In turns, so that both meet the same load.
  const [keys, commands]: [number[], number[]] = [[], []];
  for (let round = 0; round < ROUNDS; round++) {
    keys.push((await timePress(page, [output], 'ArrowRight')).latency);

    await watchForNextPaint(output);
    // Time since the epoch, because the paint is stamped in another process with a clock of its
    // own.
    const sentAt = performance.timeOrigin + performance.now();
    await client.run({ kind: 'navigate', direction: 'next' });
    commands.push((await output.evaluate(() => painted)) - sentAt);
  }

  report('key press to painted, median', median(keys), 'ms');
  report('command on the socket to painted, median', median(commands), 'ms');
  report('a command beyond a key press', median(commands) - median(keys), 'ms', { atMost: 15 });
} finally {
  await app.dispose();
}
