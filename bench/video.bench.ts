import { execFile } from 'node:child_process';
import { existsSync, statSync } from 'node:fs';
import { join } from 'node:path';
import { promisify } from 'node:util';
import { sleep } from '@shared/utils/sleep';
import { App } from '../e2e/harness/App';
import { TestHome } from '../e2e/harness/TestHome';
import { TestMedia } from '../e2e/harness/testMedia';
import { skipSampleService } from '../e2e/support/liveService';
import { addToLibrary, fastClip } from '../e2e/video/videoLibrary';
import { median, report, timeMs } from './harness/measure';
import { largestMib, pageProcessIds } from './harness/pageMemory';

const MIB = 1024 ** 2;

const run = promisify(execFile);

/** From the moment the job opens its output until the new master is recorded. */
async function normalize(path: string) {
  const app = new App();

  try {
    skipSampleService(app);
    await app.launch();

    const item = await addToLibrary(app, path, 'Convert to 30');
    const pages = await pageProcessIds(app);
    // While a test is attached, the page keeps a copy of what it fetches for it, which is the whole source.
    await app.desktop.disconnect();

    const isPending = () => item.normalize()?.state === 'pending';
    while (isPending() && !existsSync(item.path('.normalize-master.mp4'))) await sleep(20);

    const samplesMib: number[] = [];
    const elapsedMs = await timeMs(async () => {
      while (isPending()) {
        samplesMib.push(await largestMib(pages));
        await sleep(200);
      }
    });

    if (item.normalize()?.state !== 'done') throw new Error(`Not converted: ${item.normalize()?.failReason}`);
    return {
      elapsedMs,
      samplesMib,
      peakMib: Math.max(...samplesMib),
      movedMib: (statSync(path).size + statSync(item.master()).size) / MIB,
    };
  } finally {
    await app.dispose();
  }
}

/** The median of one quarter of the samples, counted from 0. */
function quarterMedian(samples: number[], quarter: number): number {
  return median(samples.slice((quarter * samples.length) / 4, ((quarter + 1) * samples.length) / 4));
}

const home = new TestHome();

try {
  const media = new TestMedia(join(home.path, 'Documents'));

  // As heavy as a camera's file, so that keeping it in memory would stand out from the collector's slack.
  const clip = await fastClip(media, 'short.mp4', { size: '1920x1080', seconds: 20, crf: 8 });
  const longClip = await media.ffmpeg('long.mp4', ['-stream_loop', '5', '-i', clip, '-c', 'copy']);

  const sameJob = ['-i', clip, '-r', '30', '-c:v', 'libx264', '-preset', 'veryfast', '-c:a', 'copy'];
  const ffmpegMs = await timeMs(() =>
    run('ffmpeg', ['-v', 'error', ...sameJob, join(home.path, 'reference.mp4')]),
  );
  const short = await normalize(clip);
  const long = await normalize(longClip);
  const moreMovedMib = long.movedMib - short.movedMib;

  report('20 s of 1080p60 to 30 frames a second', short.elapsedMs / 1000, 's');
  report('against ffmpeg (libx264, veryfast)', short.elapsedMs / ffmpegMs, 'times', { atMost: 4 });
  report("the page's peak memory", short.peakMib, 'MiB');
  report('the same for six times the length', long.peakMib, 'MiB');
  report('more read and written for that length', moreMovedMib, 'MiB');
  report('share of it that stayed in memory', (100 * (long.peakMib - short.peakMib)) / moreMovedMib, '%', {
    atMost: 20,
  });

  // In the first quarter, the codecs and the collector are still reaching their working size.
  const [earlyMib, lateMib] = [quarterMedian(long.samplesMib, 1), quarterMedian(long.samplesMib, 3)];
  report('memory in the second quarter of the long job, median', earlyMib, 'MiB');
  report('growth by its last quarter', 100 * (lateMib / earlyMib - 1), '%', { atMost: 5 });
} finally {
  home.remove();
}
