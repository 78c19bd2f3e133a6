/*
 * Tests the update service against a fake updater, with the clock and the program's callbacks in
 * the test's hands. Each case launches the service past its first check, drives it with updater
 * events, operator calls or time, and then looks at the status, the checks made, or the calls to
 * quit and restart. Launches that are given the same data folder stand for successive starts of
 * one installation.
 */
import { tempFolder } from '@backend/testing/tempFolder';
import { createFakeShell } from '@shell/testing/fakeShell';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { AutoUpdateService } from './AutoUpdateService';

const MINUTE_MS = 60_000;

beforeEach(() => vi.useFakeTimers());
afterEach(() => vi.useRealTimers());

/** A launch that has reached its first check. */
function launch({ userData = tempFolder(), isLaunching = true } = {}) {
  const { updater } = createFakeShell();
  // This quit runs the installer at once, like one that nothing holds up. A test replaces it to
  // play a quit that is called off.
  const program = {
    isLaunching: vi.fn(() => isLaunching),
    quit: vi.fn((install: () => void) => install()),
    restart: vi.fn(),
  };
  const service = new AutoUpdateService({
    updater,
    feedUrl: 'https://updates.example',
    version: '1.0.0',
    userData,
    announceInstall: () => {},
    ...program,
  });
  const statuses: string[] = [];
  // The flag is read inside the listener, so an entry shows whether it was already set when the
  // status was announced.
  service.onStatusChange(({ state }) => {
    statuses.push(`${state}${service.isInstallingAtLaunch() ? ', installing' : ''}`);
  });
  service.start();
  // Long enough for the first check to be made, and far too short for the hourly one.
  vi.advanceTimersByTime(250);
  return { updater, service, statuses, ...program };
}

it('installs what is ready before the program opens, but each version only once by itself', () => {
  const userData = tempFolder();
  const first = launch({ userData });
  first.updater.emit('update-downloaded', '2.0.0');
  expect(first.statuses.at(-1)).toBe('downloaded, installing');
  expect(first.updater.quitAndInstall).toHaveBeenCalledOnce();

  // The same folder and the same version again, while the program still reports 1.0.0: the first
  // attempt came to nothing, so it is shown as stalled and not repeated.
  const second = launch({ userData });
  second.updater.emit('update-downloaded', '2.0.0');
  expect(second.quit).not.toHaveBeenCalled();
  expect(second.service.getStatus()).toEqual({ state: 'downloaded', version: '2.0.0', installStalled: true });

  // The operator asks for it later, and then stays.
  vi.advanceTimersByTime(10 * MINUTE_MS);
  // From here on the quit no longer calls the installer, so the request is accepted but nothing is
  // installed.
  second.quit.mockImplementation(() => {});
  expect(second.service.installNow()).toBe(true);

  const third = launch({ userData });
  third.updater.emit('update-downloaded', '2.0.0');
  // The stalled mark is gone, since the last request never reached the installer. Yet 2.0.0 has
  // had its one automatic attempt and is not installed by itself.
  expect(third.service.getStatus()).toEqual({ state: 'downloaded', version: '2.0.0' });
  expect(third.quit).not.toHaveBeenCalled();

  // The limit holds for each version, so a newer one gets an attempt of its own.
  const fourth = launch({ userData });
  fourth.updater.emit('update-downloaded', '3.0.0');
  expect(fourth.quit).toHaveBeenCalled();
});

// Each row is a single event between the launch and the end of the download, and is enough by
// itself to prevent the automatic install.
it.each<[string, (program: ReturnType<typeof launch>) => unknown]>([
  ['the program is open', ({ isLaunching }) => isLaunching.mockReturnValue(false)],
  ['the operator skipped it', ({ service }) => service.skipAtLaunch()],
  ['a service is on', ({ service }) => service.setSuppressed(true)],
  ['the operator has asked since', ({ service }) => service.checkNow()],
])('leaves an update for the next quit when %s', async (_case, happen) => {
  const program = launch();
  // Lets the first check settle, so that the row's event comes after it.
  await vi.advanceTimersByTimeAsync(0);
  await happen(program);
  program.updater.emit('update-downloaded', '2.0.0');

  expect(program.quit).not.toHaveBeenCalled();
  expect(program.service.getStatus()).toEqual({ state: 'downloaded', version: '2.0.0' });
});

// The three ways to fail are an exception, an error event and silence. `expect.unreachable` is
// used here because it throws.
it.each<[string, (updater: ReturnType<typeof launch>['updater']) => void]>([
  ['fails at once', ({ quitAndInstall }) => quitAndInstall.mockImplementation(() => expect.unreachable())],
  [
    'is refused by the system',
    (updater) => updater.quitAndInstall.mockImplementation(() => updater.emit('error', new Error('Refused'))),
  ],
  ['never takes over', () => {}],
])('starts the program anew when the installer %s, and installs nothing on that way out', (_case, spoil) => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  // The program counts as open, so the download installs nothing by itself and `installNow` is the
  // only trigger.
  const { updater, service, restart } = launch({ isLaunching: false });
  updater.emit('update-downloaded', '2.0.0');
  spoil(updater);
  service.installNow();

  // Silence can only be noticed by waiting, and a minute has to be enough for that.
  vi.advanceTimersByTime(MINUTE_MS);
  expect(restart).toHaveBeenCalled();
  // The restart is a way out of the program too, so installing on quit has to be switched off.
  expect(updater.setInstallsOnQuit).toHaveBeenCalledWith(false);
});

it('checks every hour but never during a service, and makes up for that a minute later', () => {
  const { updater, service } = launch();
  const checks = () => updater.checkForUpdates.mock.calls.length;
  expect(checks()).toBe(1);

  service.setSuppressed(true);
  // Three hourly checks fall due in these 180 minutes, and none of them is made.
  vi.advanceTimersByTime(180 * MINUTE_MS);
  expect(checks()).toBe(1);

  service.setSuppressed(false);
  vi.advanceTimersByTime(MINUTE_MS - 1);
  expect(checks()).toBe(1);
  // The minute is complete only now, and a single check makes up for all three.
  vi.advanceTimersByTime(1);
  expect(checks()).toBe(2);
});

it('keeps an update ready whatever later checks come to, and says when there is nothing newer', async () => {
  const { updater, service } = launch({ isLaunching: false });
  await vi.advanceTimersByTimeAsync(0);
  // The fake's own answer leads to a plain idle status; an explicit `isUpdateAvailable: false`
  // adds `upToDate`.
  expect(await service.checkNow()).toEqual({ state: 'idle' });
  updater.checkForUpdates.mockResolvedValue({ isUpdateAvailable: false });
  expect(await service.checkNow()).toEqual({ state: 'idle', upToDate: true });

  // Neither a new check, nor word that there is nothing newer, nor a lost connection may displace
  // the update that is ready to install.
  updater.emit('update-downloaded', '2.0.0');
  updater.emit('checking-for-update');
  updater.emit('update-not-available');
  updater.checkForUpdates.mockRejectedValue(new Error('net::ERR_INTERNET_DISCONNECTED'));
  expect(await service.checkNow()).toEqual({ state: 'downloaded', version: '2.0.0' });
});
