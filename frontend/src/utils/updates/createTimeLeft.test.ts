/*
 * Feeds one estimator a run of statuses in which each answer depends on those before it.
 */
import { expect, it } from 'vitest';
import { createTimeLeft } from './createTimeLeft';

it('tells the time left from the third sample on, and never a longer one', () => {
  const timeLeft = createTimeLeft();
  const download = (transferred: number, bytesPerSecond: number) =>
    timeLeft({ state: 'downloading', transferred, bytesPerSecond, total: 1000 });

  expect([download(100, 100), download(200, 100), download(300, 100)]).toEqual([null, null, 7]);
  // The smoothed speed falls to 100 + 0.25 * (10 - 100) = 77.5, which would make about 8.9 seconds
  // for 690 bytes, so the earlier 7 stays.
  expect(download(310, 10)).toBe(7);
  expect(download(700, 100)).toBeLessThan(7);

  expect(download(50, 100)).toBeNull();
  expect(timeLeft({ state: 'downloaded' })).toBeNull();
  expect(download(60, 100)).toBeNull();
});
