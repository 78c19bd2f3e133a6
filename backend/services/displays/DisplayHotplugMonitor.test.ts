/*
 * Drives the monitor and its identity probe on a fake desk, and judges them by the messages sent
 * to the main window and by how often the tool ran. Time moves only through advance, so the waits
 * can be added up: 1200 ms of settling, 5000 ms between polls, and whatever delay answerAfter
 * gives the tool.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { DisplayHotplugMonitor } from './DisplayHotplugMonitor';
import { findVanishedDisplays } from './displayDiff';
import { fakeDesk, screenAt } from './testing/fakeDesk';

const TV = screenAt(2, 1920, { label: 'QN65Q80B' });
const TWIN = screenAt(3, 3840);
/**
 * The expected id SAM:f9e:7 is made of values from this report, with F9E put in lower case.
 */
const TV_REPORT = JSON.stringify({ a: true, m: 'SAM', n: 'QN65Q80B', p: 'F9E', s: '7' });

const advance = vi.advanceTimersByTimeAsync;
const answerAfter = (ms: number) => () =>
  new Promise<string>((resolve) => setTimeout(resolve, ms, TV_REPORT));

function monitorOn(platform: NodeJS.Platform, screens = [TV], tool = answerAfter(0)) {
  const desk = fakeDesk(...screens);
  const run = vi.fn(tool);
  const monitor = new DisplayHotplugMonitor({
    shell: desk.shell,
    system: { platform, run },
    overlays: { prewarmOverlays: vi.fn(), destroyOverlayEntry: vi.fn() },
    getMainWindow: () => desk.mainWindow,
  });
  monitor.start();

  // The list of calls is live, so pushes keeps filling after this return.
  return { ...desk, monitor, run, pushes: desk.mainWindow.webContents.send.mock.calls };
}

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

test('a burst is announced once for each display and kind, after it has settled', async () => {
  const { connect, pushes, run } = monitorOn('linux');

  connect(TWIN);
  await advance(5);
  connect({ ...TWIN, scaleFactor: 2 });
  await advance(1000);
  // Restarts the wait of the metrics change at 1005 ms, so it is announced once, at 2205 ms, with
  // scale factor 3.
  connect({ ...TWIN, scaleFactor: 3 });
  expect(pushes).toEqual([]);

  await advance(20_000);
  expect(pushes).toMatchObject([
    ['screens:displayRemoved', { displayId: 2 }],
    ['screens:newDisplayDetected', { display: { id: 3 } }],
    ['screens:displayRestored', { display: { id: 3, scaleFactor: 3 } }],
  ]);
  expect(run).not.toHaveBeenCalled();
});

test('the poll finds the silent loss of one of two like screens', async () => {
  const { shell, pushes } = monitorOn('linux', [TV, TWIN]);

  // Drops display 2 from the list without an event. The first poll, at 5000 ms, notices; later
  // ones compare with the shorter list and stay quiet.
  vi.spyOn(shell.displays, 'getAllDisplays').mockReturnValue([shell.displays.getPrimaryDisplay(), TWIN]);
  await advance(20_000);

  expect(pushes).toEqual([['screens:displayRemoved', { displayId: 2 }]]);
});

test('a screen that is reported as removed but is still there has only changed its mode', async () => {
  const { connect, shell, pushes } = monitorOn('linux');

  // The argument is read through the spy while it still passes calls on, which freezes the list
  // with the screen in it.
  vi.spyOn(shell.displays, 'getAllDisplays').mockReturnValue(shell.displays.getAllDisplays());
  connect();
  await advance(20_000);

  expect(pushes).toMatchObject([['screens:displayRestored', { display: { id: 2 } }]]);
});

test('neither another port nor another mode is a loss', () => {
  const before = new Map([
    [2, 'hd'],
    [3, 'uhd-60'],
  ]);
  const after = new Map([
    [3, 'uhd-30'],
    [4, 'hd'],
  ]);

  // The fingerprint of the missing 2 turns up under the new id 4, and 3 is still there.
  expect(findVanishedDisplays(before, after)).toEqual([]);
});

test('an added screen waits for its identity, unless it goes again or the monitor stops', async () => {
  const { connect, monitor, pushes } = monitorOn('win32', [], answerAfter(1000));
  const additions = () => pushes.filter(([channel]) => channel === 'screens:newDisplayDetected');

  connect(TV);
  // Covers the 1200 ms of settling and a tool run of 1000 ms after it.
  await advance(2200);
  expect(additions()).toMatchObject([
    [expect.anything(), { display: { label: 'Samsung TV', hardwareId: 'SAM:f9e:7' } }],
  ]);

  for (const interrupt of [() => connect(TV), () => monitor.stop()]) {
    connect(TV, TWIN);
    // At 1500 ms the settling is over and the announcement is waiting for the tool, so the
    // interruption strikes during that wait.
    await advance(1500);
    interrupt();
    await advance(5000);
  }
  expect(additions()).toHaveLength(1);
});

test('a slow tool holds nothing up, its late answer is announced, and an unplug costs no new run', async () => {
  const { connect, monitor, pushes, run } = monitorOn('win32', [TV, TWIN], answerAfter(6000));

  const early = monitor.identity.getHardwareIds(4000);
  await advance(4000);
  expect((await early).size).toBe(0);

  // At 6000 ms the tool answers, 2000 ms after the caller was given an empty map.
  await advance(2000);
  expect(pushes).toEqual([['screens:namesChanged']]);

  connect(TV);
  expect([...(await monitor.identity.getHardwareIds(4000))]).toEqual([[2, 'SAM:f9e:7']]);
  expect(run).toHaveBeenCalledTimes(1);
});

test('an answer that was read before an id changed hands is not kept', async () => {
  const { connect, monitor, run } = monitorOn('win32', [TV], answerAfter(3000));

  connect();
  // Id 2 now belongs to a screen with another label.
  connect({ ...TV, label: 'Another screen' });
  await advance(3000);
  expect(monitor.identity.cachedHardwareIds()).toBeNull();

  await advance(3000);
  // The second answer is kept, but it names only the old screen, so the map is empty instead of
  // null.
  expect(monitor.identity.cachedHardwareIds()).toEqual(new Map());
  expect(run).toHaveBeenCalledTimes(2);
});

test('a broken tool is left alone for half a minute', async () => {
  const { monitor, run } = monitorOn('darwin', [TV], async () => 'not JSON');

  await monitor.identity.getHardwareIds(4000);
  await advance(29_000);
  await monitor.identity.getHardwareIds(4000);
  expect(await monitor.identity.getMirroring(4000)).toBe(false);
  expect(run).toHaveBeenCalledTimes(1);

  // Together with the 29 s above this makes the full half minute, after which the tool may run
  // again.
  await advance(1000);
  await monitor.identity.getHardwareIds(4000);
  expect(run).toHaveBeenCalledTimes(2);
});

test('a laptop mirrored onto a television is found out once the launch is over', async () => {
  // The tool gives two entries while the desk has only its built-in screen. The early question
  // gets false; within 10 s the page is told once, and the same question then gets true.
  const { monitor, pushes } = monitorOn('win32', [], async () => '[{"a":true},{"a":true}]');
  expect(await monitor.identity.getMirroring(4000)).toBe(false);

  await advance(10_000);
  expect(pushes).toEqual([['screens:namesChanged']]);
  expect(await monitor.identity.getMirroring(4000)).toBe(true);
});
