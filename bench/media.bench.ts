/*
 * Measures an import of a 1 GiB video and a listing of 2,000 items, both through services that
 * share the module's `library` and one temporary home. The import comes first and is watched from
 * inside its own process, by a timer for memory and a monitor for the event loop. The listing then
 * works on item folders that are written straight to disk, not through the import service.
 */
import { truncateSync } from 'node:fs';
import { join } from 'node:path';
import { monitorEventLoopDelay } from 'node:perf_hooks';
import { openWalConnection } from '@backend/db/sqliteSafety/connection';
import { MediaImportService } from '@backend/services/media/MediaImportService';
import { MediaListingService } from '@backend/services/media/MediaListingService';
import { MediaIndex } from '@backend/services/media/mediaIndex/MediaIndex';
import { writeFiles } from '@backend/testing/writeFiles';
import { TestHome } from '../e2e/harness/TestHome';
import { median, report, sampleMs, timeMs } from './harness/measure';

const MIB = 1024 ** 2;
const ITEMS = 2000;

const home = new TestHome();
const library = {
  root: join(home.dataFolder, 'media-library'),
  index: new MediaIndex(openWalConnection(join(home.dataFolder, 'library.db'))),
};

async function measureImport(): Promise<void> {
  const video = join(home.path, 'Sermon.mp4');
  writeFiles(home.path, { 'Sermon.mp4': '' });
  // Lengthening the empty file gives it 1024 MiB that read as zeros, without a gigabyte having to
  // be written from here.
  truncateSync(video, 1024 * MIB);

  globalThis.gc?.();
  const before = process.memoryUsage.rss();
  let peak = before;
  // The timer needs the same event loop as the import, so a peak between two ticks or during a
  // block goes unseen.
  const sampler = setInterval(() => {
    peak = Math.max(peak, process.memoryUsage.rss());
  }, 10);
  const loopDelay = monitorEventLoopDelay({ resolution: 1 });
  loopDelay.enable();

  const importMs = await timeMs(() => new MediaImportService(library).importFromPath(video));
  loopDelay.disable();
  clearInterval(sampler);

  report('importing a 1 GiB video', importMs, 'ms');
  report('growth of the process meanwhile', (peak - before) / MIB, 'MiB', { atMost: 100 });
  // The monitor counts in nanoseconds: a `max` of 50,000,000 becomes 50 ms.
  report('longest block of its loop', loopDelay.max / 1e6, 'ms', { atMost: 50 });
}

async function measureListing(): Promise<void> {
  const master = { file: 'original.jpg', bytes: 6, sha256: null };

  for (let number = 0; number < ITEMS; number++) {
    writeFiles(join(library.root, `item${number}`), {
      'original.jpg': 'master',
      'thumb4.webp': 'x'.repeat(100),
      'item.json': JSON.stringify({ schemaVersion: 1, name: `Photo ${number}.jpg`, parts: { master } }),
    });
  }

  const listing = new MediaListingService(library, () => {});
  // This has to stay the first call of `list()`, because the folders were written past the index.
  // The nine sampled calls come after it.
  report('listing 2,000 items that the index has never seen', await timeMs(() => listing.list()), 'ms');
  report('listing 2,000 items, median', median(await sampleMs(9, () => listing.list())), 'ms', {
    atMost: 150,
  });
}

try {
  await measureImport();
  await measureListing();
} finally {
  library.index.close();
  home.remove();
}
