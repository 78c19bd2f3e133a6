/*
 * Checks with fake timers that a quit ends the open service and waits for its finalize to settle,
 * but no longer than the budget.
 */
import { expect, test, vi } from 'vitest';
import { createServiceRecordBridge } from './createServiceRecordBridge';
import { createServiceTracker } from './createServiceTracker';

test.each([
  ['an answer', () => Promise.resolve(), 0],
  ['a failure', () => Promise.reject(new Error('gone')), 0],
  ['no answer at all', () => new Promise(() => {}), 1500],
])('a quit ends the service, and waits at most 1.5 s for %s', async (_case, finalize, waitMs) => {
  vi.useFakeTimers();
  const tracker = createServiceTracker();
  const end = vi.fn(finalize);
  const bridge = createServiceRecordBridge(tracker, end);
  // Must come before the quit, since the bridge waits only for the finalizes that this
  // subscription starts.
  bridge.sendEndedServicesToRecord();
  tracker.slidePresented('a', 'grace');

  const hasQuit = vi.fn();
  const quitting = bridge.endServiceOnQuit().then(hasQuit);
  // Stops at 1499 ms when no answer comes, where the quit must still be waiting. The next
  // millisecond releases it.
  await vi.advanceTimersByTimeAsync(Math.max(0, waitMs - 1));
  expect(hasQuit).toHaveBeenCalledTimes(waitMs ? 0 : 1);

  await vi.advanceTimersByTimeAsync(1);
  await quitting;
  expect(end).toHaveBeenCalledWith(expect.objectContaining({ endReason: 'app-quit' }));
  vi.useRealTimers();
});
