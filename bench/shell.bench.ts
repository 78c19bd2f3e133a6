/*
 * Measures how the shell streams a 1 GiB file to a page through a scheme, and how fast messages
 * and 16 MiB blocks travel between page and main process. All of it shares one probe shell and
 * window. Streaming has to come first, since the messaging part disconnects Playwright halfway and
 * from then on reaches the page only through the shell's own messages.
 */
import { truncateSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { replyOf } from '@shell/common/webResponse';
import { startProbeShell } from '../e2e/shell/probeShell';
import { median, report, sampleMs } from './harness/measure';

const MIB = 1024 ** 2;

const { shell, desktop, home, open } = await startProbeShell();
const { window, page } = await open();
// Answers only a length, so that the bytes travel one way; `bytes` below is the counterpart for
// the other direction. A call without bytes gets 0.
shell.messaging.handle('size', (_, bytes) => (bytes instanceof Uint8Array ? bytes.length : 0));
shell.messaging.handle('bytes', (_, size) => new Uint8Array(Number(size)).fill(7));

async function measureStreaming(): Promise<void> {
  const file = join(home.path, 'large.bin');
  writeFileSync(file, '');
  truncateSync(file, 1024 * MIB);
  shell.schemes.handle('media', async () => replyOf(await shell.network.fetch(pathToFileURL(file).href)));

  globalThis.gc?.();
  const before = process.memoryUsage.rss();
  let peak = before;
  const sampler = setInterval(() => {
    peak = Math.max(peak, process.memoryUsage.rss());
  }, 10);

  const received = await page.evaluate(async () => {
    const reader = (await fetch(probe.toLoadableUrl('media://library/large.bin'))).body?.getReader();
    let bytes = 0;
    // Each chunk is counted and let go, so the page never gathers the whole file. The last read
    // has no value, which ends the loop.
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
      // Sends no bytes and gets a 0 back, so the time is that of the trip alone.
      await probe.messaging.invoke('size');
      times.push(performance.now() - startedAt);
    }
    return times;
  });
  report('invoke round trip, median', median(roundTrips), 'ms', { atMost: 2 });

  await page.evaluate(() => {
    // Has to be registered while the test can still run code in the page. For `size` the page
    // sends the block; for any other channel it sends the number and receives the block.
    probe.messaging.on('transfer', async (_, channel, size) => {
      await probe.messaging.invoke(
        String(channel),
        channel === 'size' ? new Uint8Array(Number(size)).fill(7) : size,
      );
      probe.messaging.send('transferred');
    });
  });
  // Playwright keeps a copy of every response, which no user's run pays for.
  await desktop.disconnect();

  const transfer = (channel: string) =>
    new Promise((resolve) => {
      // Listens before it sends, so the answer cannot be missed. `stop()` takes the listener away
      // again, so that an earlier transfer does not react to a later answer.
      const stop = shell.messaging.on('transferred', () => resolve(stop()));
      window.webContents.send('transfer', channel, 16 * MIB);
    });
  // The elements are awaited in order, so the two directions never share the line.
  const [sent, fetched] = [
    await sampleMs(5, () => transfer('size')),
    await sampleMs(5, () => transfer('bytes')),
  ];
  report('16 MiB to the main process, median', median(sent), 'ms', { atMost: 400 });
  report('16 MiB to the page, median', median(fetched), 'ms', { atMost: 400 });
}

await measureStreaming();
await measureMessaging();

home.remove();
// Ends the process outright, whatever the shell still has open.
process.exit();
