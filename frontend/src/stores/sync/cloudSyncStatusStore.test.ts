/*
 * Checks, on fake timers, that a burst of short transfers reaches subscribers as one start and one
 * end.
 */
import { expect, it, onTestFinished, vi } from 'vitest';
import { noteCloudActivity, useCloudSyncStatusStore } from './cloudSyncStatusStore';

it('tells once of transfers that follow each other closely', () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const told: boolean[] = [];
  onTestFinished(useCloudSyncStatusStore.subscribe(({ cloudActivity }) => told.push(cloudActivity)));

  for (let transfer = 0; transfer < 3; transfer += 1) {
    noteCloudActivity({ active: true });
    noteCloudActivity({ active: false });
    // 100 ms is shorter than the store's rest of 1000 ms, so the next start cancels the pending
    // end.
    vi.advanceTimersByTime(100);
  }
  vi.advanceTimersByTime(5000);
  expect(told).toEqual([true, false]);
});
