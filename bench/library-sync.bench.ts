/*
 * Measures how a song library travels through a local cloud to a computer that has none of it. A
 * first computer uploads songs in two halves, and after each half a new, empty computer pulls all
 * that is there, which gives times for 2,500 and for 5,000. The cloud, by then full, is passed on
 * to time key presses while the real program pulls from it. All computers share the process-wide
 * certificate, paths and token, so these are set before the first one starts.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { monitorEventLoopDelay } from 'node:perf_hooks';
import { setDefaultCACertificates } from 'node:tls';
import { createApiClient } from '@backend/services/cloud/apiClient';
import { setTokenProvider } from '@backend/services/cloud/tokenSource';
import { TestComputer } from '@backend/services/sync/library/testing/TestComputer';
import { createSyncTransport } from '@backend/services/sync/transport/SyncTransport';
import { setAppPaths } from '@backend/utils/appPaths';
import { CHURCHES } from '@devcloud/churches';
import { DevCloud } from '@devcloud/DevCloud';
import { report, timeMs } from './harness/measure';
import { madeUpSong } from './harness/songs';
import { timePressesDuringPull } from './library-sync/timePressesDuringPull';

const { teamId, people } = CHURCHES.grace;

const folder = mkdtempSync(join(tmpdir(), 'orvane-bench-'));
const cloud = await DevCloud.start();

/**
 * The name also chooses the folder, so a computer is empty only if its name was not used before in
 * this run.
 */
async function startComputer(name: string): Promise<TestComputer> {
  const transport = createSyncTransport(createApiClient((await cloud.openLine()).address));
  return TestComputer.start({ name, folder: join(folder, name), transport, teamId });
}

/** How long an empty computer takes to have this many songs, and the longest that the main process was busy. */
async function pull(count: number): Promise<{ seconds: number; stallMs: number }> {
  // The delay is watched from before the computer starts, whereas `seconds` begins once
  // startComputer has resolved. Its work runs in this same process, so it shows up as event loop
  // delay here.
  const stalls = monitorEventLoopDelay({ resolution: 5 });
  stalls.enable();
  const computer = await startComputer(`empty-${count}`);
  const seconds = (await timeMs(() => computer.engine.whenIdle())) / 1000;
  stalls.disable();

  // An engine can also come to rest without having everything, and such a short run must not count
  // as a quick one.
  if (computer.songs.count() !== count) throw new Error(`Only ${computer.songs.count()} songs arrived`);
  await computer.quit();
  // The histogram holds nanoseconds, so a maximum of 12,000,000 becomes 12 ms.
  return { seconds, stallMs: stalls.max / 1e6 };
}

try {
  setDefaultCACertificates([cloud.certificate.cert]);
  setAppPaths({ appRoot: folder, userData: folder, isPackaged: false });
  const account = cloud.state.accounts.find(people.owner.uid);
  const token = account ? cloud.state.accounts.issue('id', account) : null;
  setTokenProvider(async () => token);

  const first = await startComputer('first');
  // `to` is not included: 2500 to 5000 adds songs 2500 to 4999, on top of those from the first
  // call. The wait for syncNow comes before any pull that counts on them.
  const fill = async (from: number, to: number) => {
    first.songs.bulkUpsert(Array.from({ length: to - from }, (_, index) => madeUpSong(from + index)));
    await first.engine.syncNow();
  };

  await fill(0, 2500);
  const half = await pull(2500);
  await fill(2500, 5000);
  const whole = await pull(5000);

  report('5,000 songs to an empty computer', whole.seconds, 's', { atMost: 60 });
  report('twice the songs, compared in time', whole.seconds / half.seconds, 'times', { atMost: 2.5 });
  report('the longest that the main process was busy meanwhile', whole.stallMs, 'ms');
  await first.quit();

  const { idle, pulling } = await timePressesDuringPull(cloud);
  report('key press to painted on three outputs, median', idle, 'ms');
  report('the same while 5,000 songs arrive', pulling, 'ms');
  report('one against the other', pulling / idle, 'times', { atMost: 1.2 });
} finally {
  // The folder goes last, after the cloud has closed, and this also happens when a step above
  // throws.
  await cloud.close();
  rmSync(folder, { recursive: true, force: true });
}
