import { tempFolder } from '@backend/testing/tempFolder';
import { createFakeShell } from '@shell/testing/fakeShell';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { AutoUpdateService } from './AutoUpdateService';

const MINUTE_MS = 60_000;

beforeEach(() => vi.useFakeTimers());
afterEach(() => vi.useRealTimers());

/** A launch that has reached its first check. */
function launch(userData = tempFolder()) {
  const { updater } = createFakeShell();
  const crashReporter = { markSessionEnd: vi.fn(), reopenSession: vi.fn() };
  const service = new AutoUpdateService({
    updater,
    feedUrl: 'https://updates.example',
    version: '1.0.0',
    userData,
    crashReporter,
    announceInstall: () => {},
  });
  const statuses: string[] = [];
  service.onStatusChange(({ state }) => {
    statuses.push(`${state}${service.isInstallingAtLaunch() ? ', installing' : ''}`);
  });
  service.start();
  vi.advanceTimersByTime(250);
  return { updater, crashReporter, service, statuses };
}

it('installs what is ready before the program opens, but each version only once by itself', () => {
  const userData = tempFolder();
  const first = launch(userData);
  first.updater.emit('update-downloaded', '2.0.0');
  expect(first.statuses.at(-1)).toBe('downloaded, installing');
  expect(first.crashReporter.markSessionEnd).toHaveBeenCalledBefore(first.updater.quitAndInstall);

  const second = launch(userData);
  second.updater.emit('update-downloaded', '2.0.0');
  expect(second.updater.quitAndInstall).not.toHaveBeenCalled();
  expect(second.service.installNow()).toBe(true);

  const third = launch(userData);
  third.updater.emit('update-downloaded', '3.0.0');
  expect(third.updater.quitAndInstall).toHaveBeenCalled();
});

it.each<[string, (service: AutoUpdateService) => unknown]>([
  ['the program is open', (service) => service.markMainWindowRevealed()],
  ['the operator skipped it', (service) => service.skipAtLaunch()],
  ['a service is on', (service) => service.setSuppressed(true)],
  ['the operator has asked since', (service) => service.checkNow()],
])('leaves an update for the next quit when %s', async (_case, happen) => {
  const { updater, service } = launch();
  await vi.advanceTimersByTimeAsync(0);
  await happen(service);
  updater.emit('update-downloaded', '2.0.0');

  expect(updater.quitAndInstall).not.toHaveBeenCalled();
  expect(service.getStatus()).toEqual({ state: 'downloaded', version: '2.0.0' });
});

it('opens the program at once when an install cannot start, as a session that can crash', () => {
  const { updater, crashReporter, service, statuses } = launch();
  updater.quitAndInstall.mockImplementation(() => {
    throw new Error('The installer is gone');
  });
  updater.emit('update-downloaded', '2.0.0');

  expect(statuses.slice(-2)).toEqual(['downloaded, installing', 'downloaded']);
  expect(crashReporter.reopenSession).toHaveBeenCalled();
  expect(service.isQuittingToInstall()).toBe(false);
  expect(() => service.installNow()).toThrow('The installer is gone');
});

it('tells of an install that never quits the program', () => {
  const { updater, service } = launch();
  service.markMainWindowRevealed();
  updater.emit('update-downloaded', '2.0.0');
  service.installNow();
  expect(service.isQuittingToInstall()).toBe(true);

  vi.advanceTimersByTime(1.5 * MINUTE_MS);
  expect(service.isQuittingToInstall()).toBe(false);
  expect(service.getStatus()).toEqual({ state: 'downloaded', version: '2.0.0', installStalled: true });
});

it('checks every hour but never during a service, and makes up for that a minute later', () => {
  const { updater, service } = launch();
  const checks = () => updater.checkForUpdates.mock.calls.length;
  expect(checks()).toBe(1);

  service.setSuppressed(true);
  vi.advanceTimersByTime(180 * MINUTE_MS);
  expect(checks()).toBe(1);

  service.setSuppressed(false);
  vi.advanceTimersByTime(MINUTE_MS - 1);
  expect(checks()).toBe(1);
  vi.advanceTimersByTime(1);
  expect(checks()).toBe(2);
});

it('keeps an update ready whatever later checks come to, and says when there is nothing newer', async () => {
  const { updater, service } = launch();
  await vi.advanceTimersByTimeAsync(0);
  expect(await service.checkNow()).toEqual({ state: 'idle' });
  updater.checkForUpdates.mockResolvedValue({ isUpdateAvailable: false });
  expect(await service.checkNow()).toEqual({ state: 'idle', upToDate: true });

  service.markMainWindowRevealed();
  updater.emit('update-downloaded', '2.0.0');
  updater.emit('checking-for-update');
  updater.emit('update-not-available');
  updater.checkForUpdates.mockRejectedValue(new Error('net::ERR_INTERNET_DISCONNECTED'));
  expect(await service.checkNow()).toEqual({ state: 'downloaded', version: '2.0.0' });
});
