/*
 * Compares the delay from key press to paint in a quiet program with the delay while a library
 * arrives. The cloud is first made to refuse the library's items, so signing in does not start the
 * transfer early. After a warm-up and a quiet round, the refusal is lifted, a pull is asked for,
 * and presses go on until it ends.
 */
import type { DevCloud } from '@devcloud/DevCloud';
import { App } from '../../e2e/harness/App';
import { cutBetweenSlides, signInQuickly } from '../../e2e/support/account';
import { ALL_DISPLAYS, openOutputs } from '../../e2e/support/live';
import { lyricSlide, saveSongPreset, setService, skipSampleService } from '../../e2e/support/liveService';
import { median } from '../harness/measure';
import { stampKeyPresses, timePress } from '../live/timePress';

const PRESSES = 60;
const SLIDES = 10;

/**
 * The median of the time from a key press to the painted outputs, in the real program, before and while the
 * church's whole library comes to it.
 */
export async function timePressesDuringPull(cloud: DevCloud): Promise<{ idle: number; pulling: number }> {
  const app = new App(ALL_DISPLAYS);
  // This has to stand before the app joins the cloud. The function it returns takes the refusal
  // away again.
  const letPull = cloud.faults.add('GET /api/sync/library/items', { instead: { status: 503 } });

  try {
    await app.joinCloud(cloud);
    cutBetweenSlides(cloud, 'hall');
    skipSampleService(app);
    await saveSongPreset(await app.launch(), 'plain', { fill: '#14213D' });
    await signInQuickly(app, cloud);
    const outputs = await openOutputs(app, ['MAIN', 'STREAM', 'CONFIDENCE']);
    await stampKeyPresses(app.page);
    const lines = Array.from({ length: SLIDES }, (_, index) => lyricSlide(`Line ${index + 1}`, 'plain'));
    await setService(app.page, lines);

    // `isOver` is asked before each press with the number of presses so far, so a round can end by
    // count or by an outside event.
    const timePresses = async (isOver: (pressCount: number) => boolean) => {
      await timePress(app.page, outputs, 'Home');
      const latencies: number[] = [];
      while (!isOver(latencies.length)) {
        // Nine presses cross ten slides: presses 0 to 8 go right, 9 to 17 go left, and so on,
        // without running past either end.
        const isForth = Math.floor(latencies.length / (SLIDES - 1)) % 2 === 0;
        const { latency } = await timePress(app.page, outputs, isForth ? 'ArrowRight' : 'ArrowLeft');
        latencies.push(latency);
      }
      return median(latencies);
    };

    // The first round only warms the engine up.
    await timePresses((count) => count === PRESSES);
    const idle = await timePresses((count) => count === PRESSES);

    let isPulling = true;
    letPull();
    // The flag falls on failure too, or the loop would press for ever. Awaiting `pull` afterwards
    // brings the error out.
    const pull = app.page.evaluate(() => window.librarySyncAPI.pullNow()).finally(() => (isPulling = false));
    const pulling = await timePresses(() => !isPulling);
    await pull;
    return { idle, pulling };
  } finally {
    await app.dispose();
  }
}
