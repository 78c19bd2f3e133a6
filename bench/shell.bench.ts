import { truncateSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { startProbeShell } from '../e2e/shell/probeShell';
import { median, report, sampleMs } from './harness/measure';

const MIB = 1024 ** 2;

const { shell, home, open } = await startProbeShell();
const { page } = await open();
shell.messaging.handle('size', (_, bytes) => (bytes instanceof Uint8Array ? bytes.length : 0));
shell.messaging.handle('bytes', (_, size) => new Uint8Array(Number(size)).fill(7));

async function measureStreaming(): Promise<void> {
  const file = join(home.path, 'large.bin');
  writeFileSync(file, '');
  truncateSync(file, 1024 * MIB);
  shell.schemes.handle('media', () => shell.network.fetch(pathToFileURL(file).href));

  globalThis.gc?.();
  const before = process.memoryUsage.rss();
  let peak = before;
  const sampler = setInterval(() => {
    peak = Math.max(peak, process.memoryUsage.rss());
  }, 10);

  const received = await page.evaluate(async () => {
    const reader = (await fetch(probe.toLoadableUrl('media://library/large.bin'))).body?.getReader();
    let bytes = 0;
    for (let chunk = await reader?.read(); chunk?.value; chunk = await reader?.read())
      bytes += chunk.value.length;
    return bytes;
  });
  clearInterval(sampler);

  report('served through a scheme', received / MIB, 'MiB', { atLeast: 1024 });
  report('growth of the main process meanwhile', (peak - before) / MIB, 'MiB', { atMost: 64 });
}

async function measureMessaging(): Promise<void> {
  const roundTrips = await page.evaluate(async () => {
    const times: number[] = [];
    for (let run = 0; run < 1000; run++) {
      const startedAt = performance.now();
      await probe.messaging.invoke('size');
      times.push(performance.now() - startedAt);
    }
    return times;
  });
  report('invoke round trip, median', median(roundTrips), 'ms', { atMost: 2 });

  const sent = await sampleMs(5, () =>
    page.evaluate((size) => probe.messaging.invoke('size', new Uint8Array(size).fill(7)), 16 * MIB),
  );
  report('16 MiB to the main process, median', median(sent), 'ms', { atMost: 400 });

  const fetched = await sampleMs(5, () =>
    page.evaluate(async (size) => void (await probe.messaging.invoke('bytes', size)), 16 * MIB),
  );
  report('16 MiB to the page, median', median(fetched), 'ms', { atMost: 400 });
}

await measureStreaming();
await measureMessaging();

home.remove();
process.exit();
