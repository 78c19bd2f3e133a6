/*
 * Checks at which moment the main window is revealed, using fake timers and a small updater whose
 * statuses the test reports by hand. `launchWith` starts each case with start-up already finished
 * and a first status delivered, and the tests then send page signals, skips and passing time in
 * different orders.
 */
import type { UpdateStatus } from '@shared/types/updateStatus';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { LaunchReveal, type LaunchUpdater } from './LaunchReveal';

beforeEach(() => vi.useFakeTimers());
afterEach(() => vi.useRealTimers());

function launchWith(first: UpdateStatus) {
  const listeners = new Set<(status: UpdateStatus) => void>();
  let skipped = false;

  const updater: LaunchUpdater = {
    onStatusChange(listener) {
      listeners.add(listener);
      // Delivers the first status during the subscription itself, so a hold can begin inside
      // `startupFinished`.
      listener(first);
      return () => listeners.delete(listener);
    },
    skipAtLaunch: () => {
      skipped = true;
    },
    isSkippedAtLaunch: () => skipped,
    isInstallingAtLaunch: () => false,
  };

  const seen = { reveal: vi.fn(), showUpdate: vi.fn() };
  const launch = new LaunchReveal(seen);
  launch.startupFinished(updater);

  const report = (status: UpdateStatus) => {
    for (const listener of listeners) listener(status);
  };
  return { launch, report, ...seen };
}

it('is never held by a bare check, and reveals once', () => {
  const { launch, report, reveal } = launchWith({ state: 'checking' });
  launch.pageReady();
  expect(reveal).toHaveBeenCalled();

  // By now the reveal has unsubscribed and cleared its timers, so none of these three may cause a
  // second one.
  report({ state: 'idle' });
  launch.pageReady();
  vi.runAllTimers();
  expect(reveal).toHaveBeenCalledExactlyOnceWith('ready');
});

it('gives up on a silent page after 15 s', () => {
  const { reveal } = launchWith({ state: 'idle' });

  // One millisecond short of `RENDERER_READY_TIMEOUT_MS`, so the next step lands exactly on it.
  vi.advanceTimersByTime(14_999);
  expect(reveal).not.toHaveBeenCalled();
  vi.advanceTimersByTime(1);
  expect(reveal).toHaveBeenCalledExactlyOnceWith('timeout');
});

it.each(['error', 'downloaded'] as const)(
  'holds a download without limit, until it ends as "%s"',
  (state) => {
    const { report, reveal, showUpdate } = launchWith({ state: 'downloading', progress: 37 });
    report({ state: 'checking' });
    // This also fires the 15 s page timer, which marks the page as ready while the hold stays.
    // That is why the final status reveals at once, without any `pageReady`.
    vi.runAllTimers();

    expect(showUpdate).toHaveBeenCalledWith({
      phase: 'downloading',
      percent: 37,
      message: 'Downloading update… 37%',
    });
    expect(reveal).not.toHaveBeenCalled();

    report({ state });
    expect(reveal).toHaveBeenCalledOnce();
  },
);

it('is not held again after a skip', () => {
  const { launch, report, reveal } = launchWith({ state: 'available' });
  // The page is not ready yet, so the skip lifts the hold without opening the window.
  launch.skipUpdate();
  report({ state: 'downloading' });
  expect(reveal).not.toHaveBeenCalled();

  launch.pageReady();
  expect(reveal).toHaveBeenCalledOnce();
});

it('opens 90 s after a download that the system never takes over, however often it is told', () => {
  const { launch, report, reveal } = launchWith({ state: 'downloading', progress: 100 });
  launch.pageReady();

  vi.advanceTimersByTime(89_999);
  // A repeated 100% must not restart the watchdog, or the single millisecond below would not be
  // enough.
  report({ state: 'downloading', progress: 100 });
  expect(reveal).not.toHaveBeenCalled();

  vi.advanceTimersByTime(1);
  expect(reveal).toHaveBeenCalledOnce();
});
